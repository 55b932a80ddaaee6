using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A shape that rays can hit and that can touch other colliders. It moves with its object.</summary>
public abstract class Collider : Component
{
    ContactShape shape;
    int seen = -1;

    /// <summary>Whether other objects can pass through this collider. Such contacts are reported to
    /// `IContactListener`s.</summary>
    public bool isTrigger;

    /// <summary>Increases each time the collider is enabled. All of its contacts are then reported as new.</summary>
    internal int Appearance { get; private set; }

    /// <summary>The shape in world space. Only computed again after the object has moved.</summary>
    internal ref readonly ContactShape Shape
    {
        get
        {
            if (seen != Transform.Revision || !IsSettled)
            {
                shape = MakeShape();
                // A transform increases its revision only if it has been read since its last movement. `MakeShape` has
                // just read it.
                seen = Transform.Revision;
            }
            return ref shape;
        }
    }

    private protected abstract ContactShape MakeShape();

    /// <summary>Whether a collider that doesn't move also keeps its shape, so that the shape needn't be computed
    /// again.</summary>
    private protected virtual bool IsSettled => true;

    /// <summary>Whether the collider can touch others. False for flat colliders, such as those of the UI, which can
    /// only be hit by rays.</summary>
    internal virtual bool HasVolume => true;

    internal int slot;

    protected void ForgetShape() => seen = -1;

    /// <summary>Tests a ray against this collider only. A ray that starts inside it doesn't hit.</summary>
    public bool Raycast(in Ray ray, float reach, out RayHit hit)
    {
        hit = default;
        if (!Shape.Hit(ray, reach, out var distance, out var normal))
            return false;
        hit = new(this, ray.At(distance), normal, distance);
        return true;
    }

    protected override void OnEnabled()
    {
        Appearance++;
        Contacts.Add(this);
    }

    protected override void OnDisabled() => Contacts.Remove(this);
}

public sealed class SphereCollider : Collider
{
    [field: Kept] public Vector3 center { get; set { field = value; ForgetShape(); } }
    [field: Kept] public float radius { get; set { field = value; ForgetShape(); } } = 0.5f;

    private protected override ContactShape MakeShape()
    {
        var middle = Transform.ToWorld(center);
        var scale = Vector3.Abs(Transform.WorldScale);
        return ContactShape.Capsule(middle, middle, radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z)));
    }
}

/// <summary>A capsule along the object's y axis. `height` includes the round ends.</summary>
public sealed class CapsuleCollider : Collider
{
    [field: Kept] public Vector3 center { get; set { field = value; ForgetShape(); } }
    [field: Kept] public float radius { get; set { field = value; ForgetShape(); } } = 0.5f;
    [field: Kept] public float height { get; set { field = value; ForgetShape(); } } = 2;

    private protected override ContactShape MakeShape()
    {
        var middle = Transform.ToWorld(center);
        var scale = Vector3.Abs(Transform.WorldScale);
        var round = radius * MathF.Max(scale.X, scale.Z);
        var half = Transform.Up * MathF.Max(0, height * scale.Y / 2 - round);
        return ContactShape.Capsule(middle - half, middle + half, round);
    }
}

/// <summary>The point where a ray hits a collider. The normal points outwards.</summary>
public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);

/// <summary>A component that is notified when another collider touches its object. One of the two colliders must be a
/// trigger, and one of the two objects, or an ancestor, must have a `Body`.</summary>
public interface IContactListener
{
    void OnContact(Collider other);

    /// <summary>Called when a contact ends, or when one of the colliders is disabled. Not called if the other one was
    /// destroyed.</summary>
    void OnContactEnd(Collider other);
}
