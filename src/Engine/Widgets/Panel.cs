using System.Numerics;

namespace Larkfield.Engine;

public enum Clipping
{
    None,
    Hard,
    /// <summary>Clips the content, and fades it out towards the edges over `clipSoftness`.</summary>
    Soft,
}

/// <summary>Draws the widgets below it in the object tree, down to the next panel, and can clip them to a rectangle.
/// Panels are ordered by sorting layer, then by depth, then by their position in the tree. Nested clipping panels both
/// apply.
///
/// To scroll a view, move the panel's object and shift `clipOffset` in the opposite direction. The visible rectangle
/// then stays in place.</summary>
public sealed partial class Panel : Component, ILayoutSize
{
    static readonly List<Panel> all = [];
    static bool isOrderKnown;

    /// <summary>The number of panels in each sorting layer. A change of these numbers sets
    /// `panelCountChanged`.</summary>
    public static readonly int[] panelCountBySortingLayer = new int[32];
    public static bool panelCountChanged;

    [Kept] int ownDepth;
    [Kept] string layerName = "Default";
    [Kept] Vector4 region = new(0, 0, 300, 200);
    [Kept] Vector2 offset;
    int countedLayer = -1;
    internal int sortIndex;
    internal int shownIn;   // The frame in which the panel was last enabled.

    public float alpha = 1;
    public Clipping clipping;

    /// <summary>The distance over which the content fades out, in layout units: `X` at the left and right edges, `Y` at
    /// the top and bottom.</summary>
    public Vector2 clipSoftness = new(8, 8);

    /// <summary>Whether bounds calculations include the panel's whole content instead of only the visible part. Needed
    /// for a clipping panel inside a scroll view, which otherwise couldn't scroll to the hidden part.</summary>
    public bool isMeasuredWhole;

    /// <summary>Called when the panel's content has been scrolled.</summary>
    public Action<Panel>? onClipMove;

    /// <summary>All panels, from bottom to top.</summary>
    public static IReadOnlyList<Panel> All
    {
        get
        {
            if (!isOrderKnown)
                Sort();
            return all;
        }
    }

    public int depth
    {
        get => ownDepth;
        set
        {
            ownDepth = value;
            isOrderKnown = false;
        }
    }

    public string sortingLayer
    {
        get => layerName;
        set
        {
            layerName = value;
            if (countedLayer < 0)
                return;
            Uncount();
            Count();
        }
    }

    /// <summary>The clipping rectangle without scrolling: centre x, centre y, width, height.</summary>
    public Vector4 baseClipRegion
    {
        get => region;
        set
        {
            if (region == value)
                return;
            region = value;
            Anchor.UpdateChildren(Object);
            onClipMove?.Invoke(this);
        }
    }

    public Vector2 clipOffset
    {
        get => offset;
        set
        {
            if (offset == value)
                return;
            offset = value;
            onClipMove?.Invoke(this);
        }
    }

    /// <summary>The visible rectangle in the panel's local space: centre x, centre y, width, height. Without clipping,
    /// it has the size of the screen.</summary>
    public Vector4 FinalClipRegion
    {
        get
        {
            if (clipping != Clipping.None)
                return new(region.X + offset.X, region.Y + offset.Y, region.Z, region.W);
            var size = UIRoot.ScreenSize;
            return new(offset, size.X, size.Y);
        }
    }

    public float ViewWidth => FinalClipRegion.Z;
    public float ViewHeight => FinalClipRegion.W;

    public Vector2 ClipMin => new Vector2(FinalClipRegion.X, FinalClipRegion.Y) - new Vector2(ViewWidth, ViewHeight) * 0.5f;
    public Vector2 ClipMax => new Vector2(FinalClipRegion.X, FinalClipRegion.Y) + new Vector2(ViewWidth, ViewHeight) * 0.5f;

    /// <summary>The corners of the visible rectangle in world space: lower left, upper left, upper right, lower
    /// right.</summary>
    public Vector3[] WorldCorners
    {
        get
        {
            var (min, max) = (ClipMin, ClipMax);
            return [Transform.ToWorld(new(min, 0)), Transform.ToWorld(new(min.X, max.Y, 0)), Transform.ToWorld(new(max, 0)),
                Transform.ToWorld(new(max.X, min.Y, 0))];
        }
    }

    /// <summary>The midpoints of the visible rectangle's sides in local space: left, top, right, bottom.</summary>
    public Vector3[] Sides
    {
        get
        {
            var (min, max, center) = (ClipMin, ClipMax, (ClipMin + ClipMax) * 0.5f);
            return [new(min.X, center.Y, 0), new(center.X, max.Y, 0), new(max.X, center.Y, 0), new(center.X, min.Y, 0)];
        }
    }

    public void SetSize(float width, float height) => baseClipRegion = region with { Z = width, W = height };

    /// <summary>Whether a world position is inside the clipping rectangles of this panel and its outer
    /// panels.</summary>
    public bool IsVisible(Vector3 worldPoint)
    {
        for (var panel = this; !ReferenceEquals(panel, null); panel = panel.outer)
        {
            if (panel.clipping == Clipping.None)
                continue;
            var p = panel.Transform.ToLocal(worldPoint);
            var (min, max) = (panel.ClipMin, panel.ClipMax);
            if (p.X < min.X || p.Y < min.Y || p.X > max.X || p.Y > max.Y)
                return false;
        }
        return true;
    }

    /// <summary>Returns how far content must move to fill the visible rectangle. Along an axis where the content is too
    /// small, it is aligned to `start`.</summary>
    public Vector2 CalculateConstrainOffset(Vector2 contentMin, Vector2 contentMax, Pivot start = Pivot.TopLeft)
    {
        var fraction = start.Fraction();
        return new(
            Constrain(contentMin.X, contentMax.X, ClipMin.X, ClipMax.X, fraction.X),
            Constrain(contentMin.Y, contentMax.Y, ClipMin.Y, ClipMax.Y, fraction.Y));

        static float Constrain(float from, float to, float min, float max, float start)
        {
            if (to - from <= max - min)
                return float.Lerp(min - from, max - to, start);
            return from > min ? min - from : to < max ? max - to : 0;
        }
    }

    /// <summary>Moves an object at once so that its widgets are inside the visible rectangle. Returns whether it had to
    /// move.</summary>
    public bool ConstrainToBounds(SceneObject target)
    {
        var bounds = Bounds.OfWidgets(target, Transform);
        if (clipping == Clipping.None || bounds.IsNothing)
            return false;
        var shift = CalculateConstrainOffset(new(bounds.Min.X, bounds.Min.Y), new(bounds.Max.X, bounds.Max.Y));
        if (shift.LengthSquared() < 1e-4f)
            return false;
        var at = Transform.ToLocal(target.Transform.Position) + new Vector3(shift, 0);
        target.Transform.Position = Transform.ToWorld(at);
        if (target.GetComponent<SpringPosition>() is { } spring)
            spring.Stop();
        return true;
    }

    /// <summary>Returns the panel that draws the widgets of this object. If there is none, adds one to the root of the
    /// object tree.</summary>
    public static Panel Above(SceneObject o)
    {
        for (var at = o; ; at = at.Parent)
        {
            foreach (var component in at.ComponentList)
                if (component is Panel { Enabled: true } panel)
                    return panel;
            if (ReferenceEquals(at.Parent, null))
                return at.AddComponent<Panel>();
        }
    }

    internal static void Join(Widget widget)
    {
        widget.panel = Above(widget.Object);
        widget.panel.MarkOrderChanged();
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        shownIn = Clock.Frame;
        Count();
        // The widgets below this object have belonged to another panel so far, so let them be assigned anew.
        ForgetOrder();
    }

    protected override void OnDisabled()
    {
        all.Remove(this);
        Uncount();
        ForgetOrder();
    }

    void Count()
    {
        countedLayer = SortingLayers.Find(layerName);
        panelCountBySortingLayer[countedLayer]++;
        panelCountChanged = true;
        isOrderKnown = false;
    }

    void Uncount()
    {
        panelCountBySortingLayer[countedLayer]--;
        panelCountChanged = true;
        countedLayer = -1;
    }

    static void Sort()
    {
        isOrderKnown = true;
        all.Sort(static (a, b) =>
        {
            var byLayer = a.countedLayer.CompareTo(b.countedLayer);
            if (byLayer != 0)
                return byLayer;
            var byDepth = a.ownDepth.CompareTo(b.ownDepth);
            return byDepth != 0 ? byDepth : TreeOrder.Compare(a.Object, b.Object);
        });
        for (var i = 0; i < all.Count; i++)
            all[i].sortIndex = i;
    }
}
