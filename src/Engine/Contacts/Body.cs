using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Lets an object fall, fly and turn by itself, down to the ground that one walks on. It doesn't push others
/// or stop at walls. A kinematic one stays where its transform is put, and makes its colliders heard by what they
/// touch.</summary>
public sealed class Body : Component
{
    const float Gravity = 9.81f;
    // What is left of the speed after the ground was hit.
    const float Bounce = 0.35f, Slide = 0.6f;
    // Slower than this it lies still.
    const float Rest = 0.5f;
    // Where there is no ground below, the nearest within this reach counts.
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
        var place = before + velocity * time;
        if (velocity.Y < 0 && FindFloor(before, place, out var floor) && place.Y < floor)
        {
            place.Y = floor;
            velocity = new(velocity.X * Slide, -velocity.Y * Bounce, velocity.Z * Slide);
            if (velocity.Y < Rest)
                velocity = angularVelocity = default;
        }
        Transform.Position = place;
    }

    // How low the object's own place may sink: then its collider lies on the ground.
    bool FindFloor(Vector3 before, Vector3 place, out float floor)
    {
        if (!Navigation.FindGround(place with { Y = before.Y }, Reach, out floor))
            return false;
        if (GetComponent<Collider>() is { } own)
            floor += MathF.Max(0, before.Y - own.Shape.Min.Y);
        return true;
    }
}
