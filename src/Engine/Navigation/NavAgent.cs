using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Somebody on the navigation mesh who is moved by hand. Being enabled puts the object onto the mesh;
/// after `Move` its transform already has the new place. It never turns the object.</summary>
public sealed class NavAgent : Component
{
    // How far off the mesh it may be and still finds back.
    const float Reach = 2;

    /// <summary>How wide it is. The mesh itself keeps its own radius from walls.</summary>
    public float Radius = 0.5f;

    public Vector3 Position => Transform.Position;

    /// <summary>Goes to the nearest place on the mesh; false, and nothing moves, when none is near.</summary>
    public bool Warp(Vector3 to)
    {
        if (!Navigation.Sample(to, Reach, out var place))
            return false;
        Transform.Position = place;
        return true;
    }

    /// <summary>Walks by an offset, along borders where they are in the way. Its height follows the ground.
    /// Off the mesh it stays where it is.</summary>
    public void Move(Vector3 offset)
    {
        var place = Transform.Position;
        if (IsActiveAndEnabled && Navigation.Slide(ref place, offset, Reach))
            Transform.Position = place;
    }

    protected override void OnEnabled() => Warp(Transform.Position);
}
