using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Keeps an object on the navigation mesh while code moves it. Enabling the component moves the object onto
/// the mesh. `Move` changes the position at once, and never rotates the object.</summary>
public sealed class NavAgent : Component
{
    // The maximum distance in metres from which the object is moved back onto the mesh.
    const float Reach = 2;

    /// <summary>The agent's radius in metres. It has no effect, because the navigation mesh already keeps its distance
    /// from walls.</summary>
    public float Radius = 0.5f;

    public Vector3 Position => Transform.Position;

    /// <summary>Moves to the nearest point on the navigation mesh. If none is near, does nothing and returns
    /// false.</summary>
    public bool Warp(Vector3 to)
    {
        if (!Navigation.Sample(to, Reach, out var position))
            return false;
        Transform.Position = position;
        return true;
    }

    /// <summary>Moves by an offset and slides along the mesh's borders. The height follows the ground. Does nothing if
    /// the object isn't on the mesh.</summary>
    public void Move(Vector3 offset)
    {
        var position = Transform.Position;
        if (IsActiveAndEnabled && Navigation.Slide(ref position, offset, Reach))
            Transform.Position = position;
    }

    protected override void OnEnabled() => Warp(Transform.Position);
}
