using System.Numerics;

namespace Larkfield.Engine;

public enum Clipping
{
    None,
    Hard,
    /// <summary>Fades out over the panel's clipSoftness.</summary>
    Soft,
}

/// <summary>
/// Draws the widgets below it, up to the next panel, and can cut them to a rectangle. Panels lie on each other by sorting
/// layer, then by depth, then in the order of the tree. What lies within another clipping panel is cut by that one, too.
///
/// A view is scrolled by moving the panel's object and shifting `clipOffset` the other way: the rectangle stands still.
/// </summary>
public sealed partial class Panel : Component, ILayoutSize
{
    static readonly List<Panel> all = [];
    static bool isOrderKnown;

    /// <summary>How many panels each sorting layer has, and whether that changed since somebody last cleared the
    /// flag.</summary>
    public static readonly int[] panelCountBySortingLayer = new int[32];
    public static bool panelCountChanged;

    [Kept] int ownDepth;
    [Kept] string layerName = "Default";
    [Kept] Vector4 region = new(0, 0, 300, 200);
    [Kept] Vector2 offset;
    int countedLayer = -1;
    internal int sortIndex;
    internal int shownIn;   // the frame in which it was last shown

    public float alpha = 1;
    public Clipping clipping;

    /// <summary>The width of the soft edges, across and up.</summary>
    public Vector2 clipSoftness = new(8, 8);

    /// <summary>Whether the box around this panel holds all its content, not only what shows. For a panel that clips the
    /// content of a scroll view, which could no longer be scrolled otherwise.</summary>
    public bool isMeasuredWhole;

    /// <summary>Called with the panel whenever its rectangle moved over the content.</summary>
    public Action<Panel>? onClipMove;

    /// <summary>All panels, from the lowest to the highest.</summary>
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

    /// <summary>The clipping rectangle before any scrolling: centre x and y, width and height.</summary>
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

    /// <summary>The rectangle that shows, in the panel's space: centre x and y, width and height. Without clipping, the
    /// screen's size.</summary>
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

    /// <summary>Corners of the rectangle that shows: lower left, upper left, upper right, lower right.</summary>
    public Vector3[] WorldCorners
    {
        get
        {
            var (min, max) = (ClipMin, ClipMax);
            return [Transform.ToWorld(new(min, 0)), Transform.ToWorld(new(min.X, max.Y, 0)), Transform.ToWorld(new(max, 0)),
                Transform.ToWorld(new(max.X, min.Y, 0))];
        }
    }

    /// <summary>The middles of the sides in the panel's space: left, top, right, bottom.</summary>
    public Vector3[] Sides
    {
        get
        {
            var (min, max, center) = (ClipMin, ClipMax, (ClipMin + ClipMax) * 0.5f);
            return [new(min.X, center.Y, 0), new(center.X, max.Y, 0), new(max.X, center.Y, 0), new(center.X, min.Y, 0)];
        }
    }

    public void SetSize(float width, float height) => baseClipRegion = region with { Z = width, W = height };

    /// <summary>Whether a world position lies within the clipping of this panel and those around it.</summary>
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

    /// <summary>How far content must move so that it lies in the rectangle; a side it can't fill stays at the
    /// start.</summary>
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

    /// <summary>Moves an object at once so that its widgets lie in the rectangle. True when it had to move.</summary>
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

    /// <summary>The panel that draws what stands on this object; one is made on top of the tree when there is
    /// none.</summary>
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
        ForgetOrder();   // widgets below it now belong to this panel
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
