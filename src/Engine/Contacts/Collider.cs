using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A shape that rays hit and that touches others. It follows its object.</summary>
public abstract class Collider : Component
{
    ContactShape shape;
    int seen = -1;

    /// <summary>Whether others pass through it. `IContactListener`s are told of them.</summary>
    public bool isTrigger;

    /// <summary>Counts how often it was switched on: what is inside it then enters anew.</summary>
    internal int Appearance { get; private set; }

    /// <summary>Its shape in the world, worked out again only after the object moved.</summary>
    internal ref readonly ContactShape Shape
    {
        get
        {
            if (seen != Transform.Revision || !IsSettled)
            {
                shape = MakeShape();
                seen = Transform.Revision;   // the revision increases only after a read, and MakeShape has just read the transform
            }
            return ref shape;
        }
    }

    private protected abstract ContactShape MakeShape();

    /// <summary>False when something else than the object's place changed the shape.</summary>
    private protected virtual bool IsSettled => true;

    /// <summary>False for flat colliders, such as those of the interface: rays hit them, but they touch
    /// nothing.</summary>
    internal virtual bool HasVolume => true;

    internal int slot;

    protected void ForgetShape() => seen = -1;

    /// <summary>Tests a ray against this collider alone. It hits from outside only.</summary>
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

/// <summary>Stands along the object's own y axis. The height includes the round ends.</summary>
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

/// <summary>Where a ray met a collider. The normal points out of it.</summary>
public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);

/// <summary>A component that is told what comes into touch with its object, when one of the two colliders is a trigger
/// and one of the two objects, or one above it, has a `Body`. Told in the frame's contact step.</summary>
public interface IContactListener
{
    void OnContact(Collider other);

    /// <summary>Also called when one of the two was switched off; not when the other was destroyed.</summary>
    void OnContactEnd(Collider other);
}
