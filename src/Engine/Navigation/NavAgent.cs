using System.Numerics;

namespace Larkfield.Engine;

/// <summary>An object that stays on the navigation mesh while code moves it. Enabling it puts the object onto the mesh.
/// `Move` sets the transform at once, and never rotates it.</summary>
public sealed class NavAgent : Component
{
    // Metres from which the object is put back onto the mesh.
    const float Reach = 2;

    /// <summary>Its radius in metres. The mesh itself already keeps a distance from walls.</summary>
    public float Radius = 0.5f;

    public Vector3 Position => Transform.Position;

    /// <summary>Moves to the nearest point on the mesh; does nothing and returns false when none is near.</summary>
    public bool Warp(Vector3 to)
    {
        if (!Navigation.Sample(to, Reach, out var position))
            return false;
        Transform.Position = position;
        return true;
    }

    /// <summary>Moves by an offset, sliding along borders; the height follows the ground. Off the mesh it doesn't
    /// move.</summary>
    public void Move(Vector3 offset)
    {
        var position = Transform.Position;
        if (IsActiveAndEnabled && Navigation.Slide(ref position, offset, Reach))
            Transform.Position = position;
    }

    protected override void OnEnabled() => Warp(Transform.Position);
}
