using System.Collections;

namespace Larkfield;

/// <summary>For grids that are filled by code, from several templates or without a GridMapper.</summary>
static class GridSlots
{
    public static void AddSlots(this UIGrid grid, string template, IEnumerable? records)
    {
        foreach (var record in records ?? Array.Empty<object>())
            PrefabMananger.SlotInstantiateToParentLocalZero(template, grid.Transform).Bind(record);
    }

    /// <summary>Lays out a grid and those around it, and scrolls its view to the start.</summary>
    public static void LayOut(this UIGrid grid)
    {
        grid.Reposition(true);
        grid.Object.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition(true);
        grid.Object.Parent.OrNull()?.GetComponent<Table>().OrNull()?.Reposition();
        VLUtil.ResetPosition(grid);
    }
}
