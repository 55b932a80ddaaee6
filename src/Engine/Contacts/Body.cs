using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Moves an object by its velocity and gravity, and stops it at the ground of the navigation mesh, not at
/// walls or other bodies. A kinematic body doesn't move by itself; it only lets the colliders of its object raise
/// contacts.</summary>
public sealed class Body : Component
{
    const float Gravity = 9.81f;
    // The factors by which a hit on the ground leaves upward and sideways speed.
    const float Bounce = 0.35f, Slide = 0.6f;
    // The speed in metres a second below which a body that bounces comes to rest.
    const float Rest = 0.5f;
    // Metres within which the nearest ground counts where there is none below.
    const float Reach = 10;

    public bool isKinematic;
    public bool useGravity = true;

    /// <summary>Metres a second.</summary>
    [State] public Vector3 velocity;
    /// <summary>About the world's axes, radians a second.</summary>
    [State] public Vector3 angularVelocity;

    protected override void OnEnabled() => Contacts.Add(this);
    protected override void OnDisabled() => Contacts.Remove(this);

    internal void Fall()
    {
        var time = Clock.GameDelta;
        if (isKinematic || time <= 0)
            return;
        if (useGravity)
            velocity.Y -= Gravity * time;
        if (angularVelocity.LengthSquared() is > 0 and var turn)
            Transform.Rotation = Quaternion.Normalize(Quaternion.CreateFromAxisAngle(angularVelocity / MathF.Sqrt(turn),
                MathF.Sqrt(turn) * time) * Transform.Rotation);
        if (velocity == default)
            return;
        var before = Transform.Position;
        var after = before + velocity * time;
        if (velocity.Y < 0 && FindFloor(before, after, out var floor) && after.Y < floor)
        {
            after.Y = floor;
            velocity = new(velocity.X * Slide, -velocity.Y * Bounce, velocity.Z * Slide);
            if (velocity.Y < Rest)
                velocity = angularVelocity = default;
        }
        Transform.Position = after;
    }

    // The lowest height of the object at which its collider doesn't sink into the ground.
    bool FindFloor(Vector3 before, Vector3 after, out float floor)
    {
        if (!Navigation.FindGround(after with { Y = before.Y }, Reach, out floor))
            return false;
        if (GetComponent<Collider>() is { } own)
            floor += MathF.Max(0, before.Y - own.Shape.Min.Y);
        return true;
    }
}
