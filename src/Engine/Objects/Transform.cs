using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The position, rotation and scale of an object relative to its parent. Coordinates are left-handed, in
/// metres, with y up and z forward. World values are computed when read, and cached until this object or an ancestor
/// moves.</summary>
public sealed class Transform : Component
{
    Vector3 localPosition, localScale = Vector3.One;
    Quaternion localRotation = Quaternion.Identity;
    Matrix4x4 localToWorld = Matrix4x4.Identity, worldToLocal = Matrix4x4.Identity;
    bool worldKnown, inverseKnown;

    /// <summary>Changes when the object's position, rotation or scale in the world has changed. Code that caches values
    /// derived from them compares this number.</summary>
    public int Revision { get; private set; }

    Transform? ParentTransform => ReferenceEquals(Object.Parent, null) ? null : Object.Parent.Transform;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set { if (localPosition != value) { localPosition = value; MarkMoved(); } }
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set { if (localRotation != value) { localRotation = value; MarkMoved(); } }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set { if (localScale != value) { localScale = value; MarkMoved(); } }
    }

    /// <summary>The rotation in degrees, applied about z, then x, then y. If x is ±90, z is always read as 0.</summary>
    public Vector3 LocalEuler
    {
        get => Angles.FromRotation(localRotation);
        set => LocalRotation = Angles.ToRotation(value);
    }

    public Vector3 Position
    {
        get => LocalToWorld.Translation;
        set => LocalPosition = ParentTransform is { } parent ? Vector3.Transform(value, parent.WorldToLocal) : value;
    }

    public Quaternion Rotation
    {
        get => ParentTransform is { } parent ? Quaternion.Normalize(parent.Rotation * localRotation) : localRotation;
        set => LocalRotation = ParentTransform is { } parent
            ? Quaternion.Normalize(Quaternion.Inverse(parent.Rotation) * value) : value;
    }

    public Vector3 Euler
    {
        get => Angles.FromRotation(Rotation);
        set => Rotation = Angles.ToRotation(value);
    }

    /// <summary>The scale in world space. It is exact only if no ancestor combines a rotation with a non-uniform
    /// scale.</summary>
    public Vector3 WorldScale => ParentTransform is { } parent ? parent.WorldScale * localScale : localScale;

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);
    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);

    public Matrix4x4 LocalMatrix
        => Matrix4x4.CreateScale(localScale) * Matrix4x4.CreateFromQuaternion(localRotation) * Matrix4x4.CreateTranslation(
            localPosition);

    public ref readonly Matrix4x4 LocalToWorld
    {
        get
        {
            if (!worldKnown)
            {
                localToWorld = ParentTransform is { } parent ? LocalMatrix * parent.LocalToWorld : LocalMatrix;
                worldKnown = true;
            }
            return ref localToWorld;
        }
    }

    public ref readonly Matrix4x4 WorldToLocal
    {
        get
        {
            if (!inverseKnown || !worldKnown)
            {
                if (!Matrix4x4.Invert(LocalToWorld, out worldToLocal))
                    // The matrix can't be inverted, because this object or an ancestor has a scale of 0.
                    worldToLocal = default;
                inverseKnown = true;
            }
            return ref worldToLocal;
        }
    }

    public Vector3 ToWorld(Vector3 localPoint) => Vector3.Transform(localPoint, LocalToWorld);
    public Vector3 ToLocal(Vector3 worldPoint) => Vector3.Transform(worldPoint, WorldToLocal);
    public Vector3 DirectionToWorld(Vector3 local) => Vector3.Transform(local, Rotation);

    /// <summary>Rotates the object by angles in degrees, about its own axes or those of the world.</summary>
    public void Rotate(Vector3 euler, bool aboutWorldAxes = false)
    {
        var turn = Angles.ToRotation(euler);
        if (aboutWorldAxes)
            Rotation = Quaternion.Normalize(turn * Rotation);
        else
            LocalRotation = Quaternion.Normalize(localRotation * turn);
    }

    public void LookAt(Vector3 worldPoint)
    {
        var direction = worldPoint - Position;
        if (direction.LengthSquared() > 1e-12f)
            Rotation = Angles.LookRotation(direction);
    }

    /// <summary>Sets position and rotation to 0 and the scale to 1.</summary>
    public void ResetLocal()
    {
        LocalPosition = Vector3.Zero;
        LocalRotation = Quaternion.Identity;
        LocalScale = Vector3.One;
    }

    /// <summary>Sets position, rotation and scale together, so that the descendants are marked as moved only
    /// once.</summary>
    internal void SetLocal(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        (localPosition, localRotation, localScale) = (position, rotation, scale);
        MarkMoved();
    }

    internal void CopyLocalFrom(Transform other) => SetLocal(other.localPosition, other.localRotation, other.localScale);

    internal void MarkMoved()
    {
        if (!worldKnown && Revision != 0)
            // Nothing has read the world position since the last change, so no cached values need clearing.
            return;
        Revision++;
        worldKnown = inverseKnown = false;
        foreach (var child in Object.ChildList)
            child.Transform.MarkMoved();
    }
}
