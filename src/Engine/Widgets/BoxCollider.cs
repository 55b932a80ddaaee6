using System.Numerics;

namespace Larkfield.Engine;

/// What a pointer can hit. Without a size of its own it is as large as the widget on its object, or as what its panel shows.
/// Switched off, it lets through what lies behind.
public sealed class BoxCollider : Component, ILayoutSize
{
    internal static readonly List<BoxCollider> All = [];

    [Kept] Vector3 ownCenter, ownSize;
    [Kept] bool hasOwnSize;

    public Vector3 center
    {
        get => hasOwnSize ? ownCenter : Natural.Center;
        set
        {
            if (!hasOwnSize)
                size = size;
            ownCenter = value;
        }
    }

    public Vector3 size
    {
        get => hasOwnSize ? ownSize : Natural.Size;
        set
        {
            if (!hasOwnSize)
                ownCenter = Natural.Center;
            (ownSize, hasOwnSize) = (value, true);
        }
    }

    Bounds Natural
    {
        get
        {
            if (Object.GetComponent<Widget>() is { } widget)
                return widget.LocalBounds;
            return Object.GetComponent<Panel>() is { } panel ? new() { Min = new(panel.ClipMin, 0), Max = new(panel.ClipMax, 0) } : default;
        }
    }

    /// A widget on the same object takes the size, and this follows it.
    public void SetSize(float width, float height)
    {
        if (hasOwnSize || ReferenceEquals(Object.GetComponent<ILayoutSize>(), this))
            size = new(width, height, 0);
    }

    /// Where a ray meets the box's plane, when that is within the box.
    internal bool IsHit(in Ray ray, out Vector3 worldPoint)
    {
        worldPoint = default;
        ref readonly var toLocal = ref Transform.WorldToLocal;
        var direction = Vector3.TransformNormal(ray.Direction, toLocal);
        if (direction.Z == 0)
            return false;   // seen from the side, or scaled to nothing
        var from = Vector3.Transform(ray.Origin, toLocal);
        var (middle, half) = (center, size * 0.5f);
        var point = from + direction * ((middle.Z - from.Z) / direction.Z);
        if (MathF.Abs(point.X - middle.X) > half.X || MathF.Abs(point.Y - middle.Y) > half.Y)
            return false;
        worldPoint = Transform.ToWorld(point);
        return true;
    }

    protected override void OnEnabled() => All.Add(this);
    protected override void OnDisabled() => All.Remove(this);
}
