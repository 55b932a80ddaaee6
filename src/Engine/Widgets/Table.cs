namespace Larkfield.Engine;

/// <summary>Places children in rows, where each row is as high as its highest child. Ignores children that are
/// inactive, have no widgets or have a scale of 0. The layout runs before the first frame and afterwards only on
/// request.</summary>
public sealed class Table : WidgetContainer, ILaidOut
{
    public enum Direction { Down, Up }
    public enum Sorting { None, Alphabetic, Custom }

    public int columns = 1;
    public Direction direction;
    public Sorting sorting;

    /// <summary>The point of the table that is placed at the object's position. With a pivot at the bottom, the table
    /// grows upwards.</summary>
    public Pivot pivot;

    /// <summary>The space around each child, in UI units. The screen is 720 units high.</summary>
    public float paddingX, paddingY;
    public bool keepWithinPanel;

    /// <summary>Called after each layout.</summary>
    public Action? onReposition;
    public Comparison<SceneObject>? onCustomSort;

    /// <summary>Set this to true to update the layout in the next frame.</summary>
    public bool repositionNow
    {
        set
        {
            if (value && IsActiveAndEnabled)
                UILoop.Await(this);
            isLate |= value;
        }
    }

    bool isLate = true;

    protected override void OnEnabled()
    {
        if (isLate)
            UILoop.Await(this);
    }

    void ILaidOut.LayOutNow()
    {
        if (isLate && IsActiveAndEnabled)
            Reposition();
    }

    /// <summary>Returns the children that the table shows, in its order. Leaves out inactive children, those without
    /// widgets and those with a scale of 0.</summary>
    public List<SceneObject> GetChildList()
    {
        var list = new List<SceneObject>(Object.Children.Count);
        foreach (var child in Object.ChildList)
            if (child.ActiveSelf && child.Transform.LocalScale is not { X: 0, Y: 0 }
                && !Bounds.OfWidgets(child, child.Transform).IsNothing)
                list.Add(child);
        if (sorting == Sorting.Alphabetic)
            // Compare the character codes, because any other order depends on the system's language.
            return [.. list.OrderBy(c => c.Name, StringComparer.Ordinal)];
        return sorting == Sorting.Custom && onCustomSort is { } by ? [.. list.Order(Comparer<SceneObject>.Create(by))] : list;
    }

    /// <summary>Updates the layout immediately, even while the table is hidden.</summary>
    public void Reposition()
    {
        isLate = false;
        var children = GetChildList();
        if (children.Count > 0)
            Place(children);
        if (keepWithinPanel && GetComponentAbove<Panel>() is { } panel)
            panel.ConstrainToBounds(Object);
        if (GetComponentAbove<ScrollView>() is { } view)
            view.UpdateScrollBars();
        onReposition?.Invoke();
    }

    void Place(List<SceneObject> children)
    {
        var perLine = columns < 1 ? children.Count : columns;
        var boxes = new Bounds[children.Count];
        var widths = new float[perLine];
        var heights = new float[(children.Count + perLine - 1) / perLine];
        for (var i = 0; i < boxes.Length; i++)
        {
            boxes[i] = Bounds.OfWidgets(children[i], children[i].Transform)
                .Transformed(System.Numerics.Matrix4x4.CreateScale(children[i].Transform.LocalScale));
            ref var width = ref widths[i % perLine];
            ref var height = ref heights[i / perLine];
            width = Math.Max(width, boxes[i].Size.X + 2 * paddingX);
            height = Math.Max(height, boxes[i].Size.Y + 2 * paddingY);
        }
        var fraction = pivot.Fraction();
        var left = -widths.Sum() * fraction.X;
        var whole = heights.Sum();
        var (x, y) = (left, 0f);
        for (var i = 0; i < boxes.Length; i++)
        {
            var (column, row) = (i % perLine, i / perLine);
            if (column == 0)
                (x, y) = (left, row == 0 ? 0 : y + heights[row - 1]);
            var top = direction == Direction.Down ? -y : y + heights[row] - whole;
            var transform = children[i].Transform;
            transform.LocalPosition = new(
                MathF.Round(x + paddingX - boxes[i].Min.X),
                MathF.Round(top + whole * (1 - fraction.Y) - paddingY - boxes[i].Max.Y),
                transform.LocalPosition.Z);
            x += widths[column];
        }
    }
}
