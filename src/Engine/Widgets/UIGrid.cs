using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A component that positions its children.</summary>
public abstract class WidgetContainer : Component;

/// <summary>Places the slots of a list on cells of equal size. The slots are its children, or a sorted list set by
/// `SetCustomSortedList`. With empty cells before and after them (`fillBefore`, `fillAfter`), a few slots can represent
/// a long list: see `RepositionForRollingGrid`. The layout runs before the first frame, and then the component disables
/// itself. Enabling it runs the layout again.</summary>
public partial class UIGrid : WidgetContainer, ILaidOut
{
    public enum Arrangement { Horizontal, Vertical, CellSnap }
    public enum Sorting { None, Alphabetic, Horizontal, Vertical, Custom }
    public delegate void OnReposition();

    static readonly Comparison<Transform> byName = static (a, b) =>
        string.Compare(a.Name, b.Name, CultureInfo.CurrentCulture, CompareOptions.None);
    static readonly Comparison<Transform> byX = static (a, b) => a.LocalPosition.X.CompareTo(b.LocalPosition.X);
    static readonly Comparison<Transform> byY = static (a, b) => b.LocalPosition.Y.CompareTo(a.LocalPosition.Y);

    public Arrangement arrangement;
    public Sorting sorting;
    public Pivot pivot;

    /// <summary>The number of cells in a line. 0 puts all cells in one line.</summary>
    public int maxPerLine;
    public float cellWidth = 200, cellHeight = 200;

    /// <summary>Whether slots move smoothly to their cells.</summary>
    public bool animateSmoothly;
    public bool hideInactive;

    /// <summary>Whether to move the grid back into its panel's rectangle after each layout.</summary>
    public bool keepWithinPanel;

    /// <summary>Called each time the grid has arranged its slots.</summary>
    public OnReposition? onReposition;
    public Comparison<Transform>? onCustomSort;
    [State] public Panel? mPanel;
    [State] public bool mInitDone;
    public List<Transform?>? customChildList;
    [State] public int fillBefore, fillAfter;
    bool hasStarted;

    public virtual void Init()
    {
        mInitDone = true;
        mPanel = GetComponentAbove<Panel>();
    }

    /// <summary>Set this to true to update the layout in the next frame.</summary>
    public bool repositionNow
    {
        set
        {
            if (value)
                Enabled = true;
        }
    }

    protected override void OnEnabled() => UILoop.Await(this);

    protected override void OnStarted()
    {
        if (hasStarted)
            return;   // `OnUpdate` arranges the grid later in this frame.
        if (!mInitDone)
            Init();
        hasStarted = true;
        var smoothly = animateSmoothly;
        animateSmoothly = false;
        Reposition(false);
        animateSmoothly = smoothly;
        Enabled = false;
    }

    protected override void OnUpdate()
    {
        Reposition(false);
        Enabled = false;
    }

    // Positions the children now if that is still due, so that it is done before the frame is drawn.
    void ILaidOut.LayOutNow()
    {
        if (!IsActiveAndEnabled)
            return;
        if (hasStarted)
            OnUpdate();
        else
            OnStarted();
    }

    /// <summary>Does nothing. Subclasses override it to sort the slots. It is called if `sorting` is `Custom` and
    /// `onCustomSort` isn't set.</summary>
    public virtual void Sort(List<Transform?> list) { }

    public virtual void RepositionForExecute() => Reposition(true);

    /// <summary>Arranges the slots immediately. With `new_child`, arranges all child objects, even if `customChildList`
    /// contains only some of them.</summary>
    public virtual void Reposition(bool new_child = false)
    {
        if (!mInitDone && Object.ActiveInHierarchy)
            Init();
        ResetPosition(GetChildList(new_child));
        if (keepWithinPanel)
            ConstrainWithinPanel();
        else
            UpdateScrollBars();
        onReposition?.Invoke();
    }

    /// <summary>Moves the slots to their places, but leaves the scroll bars alone. For lists that reuse a few slots
    /// while the player scrolls.</summary>
    public void RepositionForRollingGrid() => ResetPosition(GetChildList(false));

    public List<Transform?> GetChildList(bool new_child)
    {
        if (customChildList != null && !new_child)
            return customChildList;
        var list = new List<Transform?>(Object.Children.Count);
        foreach (var child in Object.ChildList)
            if (!hideInactive || child.ActiveSelf)
                list.Add(child.Transform);
        if (sorting == Sorting.None || arrangement == Arrangement.CellSnap)
            return list;
        var comparison = sorting switch
        {
            Sorting.Alphabetic => byName,
            Sorting.Horizontal => byX,
            Sorting.Vertical => byY,
            _ => onCustomSort,
        };
        if (comparison == null)
            Sort(list);
        else
            SortStably(list, comparison);
        return list;
    }

    // Uses a stable sort, so that equal slots don't swap places with each layout.
    static void SortStably(List<Transform?> list, Comparison<Transform> comparison)
    {
        var sorted = list.Order(Comparer<Transform?>.Create((a, b) => comparison(a!, b!))).ToArray();
        list.Clear();
        list.AddRange(sorted);
    }

    /// <summary>Sets the slots to lay out, in their order. A null entry leaves its cell empty. If `r` is null, the grid
    /// uses its children again.</summary>
    public void SetCustomSortedList<T>(List<T>? r) where T : Component
    {
        if (r == null)
        {
            customChildList = null;
            return;
        }
        customChildList ??= new(r.Count);
        customChildList.Clear();
        customChildList.EnsureCapacity(r.Count);
        foreach (var component in r)
            customChildList.Add(component.Alive() ? component.Transform : null);
    }

    // Returns the offset that moves the pivot of the grid to the object's position.
    Vector3 PivotShift(int maxX, int maxY)
    {
        if (pivot == Pivot.TopLeft)
            return default;
        var fraction = pivot.Fraction();
        if (arrangement != Arrangement.Horizontal)
            (maxX, maxY) = (maxY, maxX);
        return new(maxX * cellWidth * fraction.X, -maxY * cellHeight * (1 - fraction.Y), 0);
    }

    // Returns the highest index within a line and the index of the last line, for this number of cells.
    (int MaxX, int MaxY) Extent(int cells) => maxPerLine >= 1 ? (maxPerLine - 1, (cells - 1) / maxPerLine) : (cells - 1, 0);

    Vector3 CellPosition(int x, int y) => arrangement == Arrangement.Horizontal
        ? new(cellWidth * x, 0 - cellHeight * y, 0)
        : new(cellWidth * y, 0 - cellHeight * x, 0);

    public virtual void ResetPosition(List<Transform?> list)
    {
        var (x, y) = maxPerLine < 1 ? (fillBefore, 0) : (fillBefore % maxPerLine, fillBefore / maxPerLine);
        var count = list.Count;
        var (maxX, maxY) = Extent(fillBefore + fillAfter + count);
        var shift = PivotShift(maxX, maxY);
        for (var i = 0; i < count; i++)
        {
            if (list[i] is { } slot && slot.Alive())
                Place(slot, x, y, shift);
            if (++x >= maxPerLine && maxPerLine > 0)
                (x, y) = (0, y + 1);
        }
    }

    void Place(Transform slot, int x, int y, Vector3 shift)
    {
        var at = slot.LocalPosition;
        var to = arrangement == Arrangement.CellSnap ? Snap(at) : CellPosition(x, y) with { Z = at.Z };
        to -= shift;
        if (animateSmoothly && (at - to).LengthSquared() >= 0.0001f)
        {
            var spring = SpringPosition.Begin(slot.Object, to, 15);
            spring.updateScrollView = spring.ignoreTimeScale = true;
            return;
        }
        if (slot.GetComponent<SpringPosition>() is { } old)
            old.Stop();
        slot.LocalPosition = to;
    }

    Vector3 Snap(Vector3 at)
    {
        if (cellWidth > 0)
            at.X = MathF.Round(at.X / cellWidth) * cellWidth;
        if (cellHeight > 0)
            at.Y = MathF.Round(at.Y / cellHeight) * cellHeight;
        return at;
    }

    public void ConstrainWithinPanel()
    {
        if (!mPanel.Alive())
            return;
        mPanel.ConstrainToBounds(Object);
        UpdateScrollBars();
    }

    void UpdateScrollBars()
    {
        if (mPanel.Alive() && mPanel.GetComponent<ScrollView>() is { } view)
            view.UpdateScrollBars();
    }

    public int GetMaxPoolSize() => 0;
}
