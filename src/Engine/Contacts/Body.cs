using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Moves an object by velocity and gravity. The ground of the navigation mesh stops it, but walls and other
/// bodies don't. A kinematic body doesn't move by itself. It only makes the object's colliders report
/// contacts.</summary>
public sealed class Body : Component
{
    const float Gravity = 9.81f;
    // The fractions of vertical and horizontal speed that remain after a bounce.
    const float Bounce = 0.35f, Slide = 0.6f;
    // If the upward speed after a bounce is below this, in metres per second, the body comes to rest.
    const float Rest = 0.5f;
    // If there is no ground directly below the body, it lands at the height of the nearest ground within this distance,
    // in metres.
    const float Reach = 10;

    public bool isKinematic;
    public bool useGravity = true;

    /// <summary>The velocity in metres per second.</summary>
    [State] public Vector3 velocity;
    /// <summary>The rotation speed around the world's axes in radians per second.</summary>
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

    // Finds the lowest height at which the object's collider doesn't sink into the ground.
    bool FindFloor(Vector3 before, Vector3 after, out float floor)
    {
        if (!Navigation.FindGround(after with { Y = before.Y }, Reach, out floor))
            return false;
        if (GetComponent<Collider>() is { } own)
            floor += MathF.Max(0, before.Y - own.Shape.Min.Y);
        return true;
    }
}
