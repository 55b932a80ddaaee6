using System.Collections;

namespace Larkfield;

/// <summary>Helpers for grids that are filled by code, because they mix several slot templates or have no
/// `GridMapper`.</summary>
static class GridSlots
{
    public static void AddSlots(this UIGrid grid, string template, IEnumerable? records)
    {
        foreach (var record in records ?? Array.Empty<object>())
            PrefabMananger.SlotInstantiateToParentLocalZero(template, grid.Transform).Bind(record);
    }

    /// <summary>Updates the layout of a grid and its parents, and scrolls to the start.</summary>
    public static void LayOut(this UIGrid grid)
    {
        grid.Reposition(true);
        grid.Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(true);
        grid.Object.Parent.OrNull()?.GetComponent<Table>().OrNull()?.Reposition();
        VLUtil.ResetPosition(grid);
    }
}
