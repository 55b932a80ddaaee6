namespace Larkfield;

/// <summary>The ground of a list: as high as its rows, and no higher than the list. An empty list keeps all of it, for the
/// text that tells why it is empty.</summary>
public class RowsGround : Component
{
    public Widget? list;
    public UIGrid? grid;

    /// <summary>The space above the first row and below the last one together.</summary>
    public float margins = 16;

    protected override void OnLateUpdate()
    {
        if (!list.Alive() || !grid.Alive() || GetComponent<Widget>() is not { } ground)
            return;
        var rows = CountRows(grid);
        var height = rows == 0 ? list.height : Math.Min(list.height, rows * grid.cellHeight + margins);
        ground.SetSize(list.width, height);
        Transform.LocalPosition = new(0, (list.height - height) / 2, 0);
    }

    static int CountRows(UIGrid grid)
    {
        var (cells, slots) = (grid.Object.Children, 0);
        for (var i = 0; i < cells.Count; i++)
            if (cells[i].ActiveSelf)
                slots++;
        return (slots + grid.maxPerLine - 1) / Math.Max(grid.maxPerLine, 1);
    }
}
