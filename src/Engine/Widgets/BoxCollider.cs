using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A box that can be hit by pointers and rays. If it has a depth, other colliders can touch it too. If no size
/// is set, it uses the size of the widget or panel on the same object. While it is disabled, pointers reach the objects
/// behind it.</summary>
public sealed class BoxCollider : Collider, ILayoutSize
{
    internal static readonly List<BoxCollider> All = [];

    [Kept] Vector3 ownCenter, ownSize;
    [Kept] bool hasOwnSize;
    Bounds shaped;

    public Vector3 center
    {
        get => Box.Center;
        set
        {
            if (!hasOwnSize)
                size = size;
            ownCenter = value;
            ForgetShape();
        }
    }

    public Vector3 size
    {
        get => Box.Size;
        set
        {
            if (!hasOwnSize)
                ownCenter = Box.Center;
            (ownSize, hasOwnSize) = (value, true);
            ForgetShape();
        }
    }

    Bounds Box
    {
        get
        {
            if (hasOwnSize)
                return new(ownCenter, ownSize);
            if (Object.GetComponent<Widget>() is { } widget)
                return widget.LocalBounds;
            return Object.GetComponent<Panel>() is { } panel
                ? new() { Min = new(panel.ClipMin, 0), Max = new(panel.ClipMax, 0) } : default;
        }
    }

    /// <summary>Sets the size. Ignored if a widget on the same object determines it.</summary>
    public void SetSize(float width, float height)
    {
        if (hasOwnSize || ReferenceEquals(Object.GetComponent<ILayoutSize>(), this))
            size = new(width, height, 0);
    }

    /// <summary>Whether a ray hits the box, which is treated as a flat rectangle. `worldPoint` receives the hit
    /// position.</summary>
    internal bool IsHit(in Ray ray, out Vector3 worldPoint)
    {
        worldPoint = default;
        ref readonly var toLocal = ref Transform.WorldToLocal;
        var direction = Vector3.TransformNormal(ray.Direction, toLocal);
        if (direction.Z == 0)
            return false;   // The box is seen edge-on, or its scale is 0.
        var from = Vector3.Transform(ray.Origin, toLocal);
        var box = Box;
        var point = from + direction * (((box.Min.Z + box.Max.Z) * 0.5f - from.Z) / direction.Z);
        if (point.X < box.Min.X || point.Y < box.Min.Y || point.X > box.Max.X || point.Y > box.Max.Y)
            return false;
        worldPoint = Transform.ToWorld(point);
        return true;
    }

    /// <summary>Returns all objects whose box lies under a screen position, even if other objects cover them.</summary>
    public static List<SceneObject> AllHit(Camera camera, Vector2 position)
    {
        var ray = camera.ScreenRay(position);
        return [.. All.Where(c => c.IsHit(ray, out _)).Select(c => c.Object)];
    }

    internal override bool HasVolume => hasOwnSize && ownSize.Z != 0;

    private protected override ContactShape MakeShape() => ContactShape.Box(shaped = Box, Transform);

    private protected override bool IsSettled => hasOwnSize || Box is var now && now.Min == shaped.Min && now.Max == shaped.Max;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        All.Add(this);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        All.Remove(this);
    }
}
