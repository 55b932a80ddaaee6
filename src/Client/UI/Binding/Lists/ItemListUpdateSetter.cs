namespace Larkfield;

/// <summary>Updates an item list after changes to items. If the list is hidden, the update waits until it is shown
/// again. Requires a `ListController` and a `RollingGridMapper` on the same object.</summary>
public class ItemListUpdateSetter : Component
{
    /// <summary>The time stamps that the item data had when this list was last redrawn completely (`last_time_redraw`),
    /// and when its slots were last updated (`last_time_reload`). 0 means never.</summary>
    [State] public long last_time_redraw, last_time_reload;
    VLTabLayer? tabLayer;
    (DataManager? Manager, string Event, Action Handler)[] heard = [];

    static long ItemListTime => MainDataManager.getItemDataManager()?.getItemListTime() ?? 0;

    protected override void OnStarted()
    {
        tabLayer = GetComponentAbove<VLTabLayer>();
        DataManager? items = MainDataManager.getItemDataManager(), heroes = MainDataManager.getUnitDataManager();
        heard =
        [
            (items, "onItemListRedraw", OnRedrawn),
            (items, "onItemSortOrderChanged", OnSortChanged),
            (items, "onSelectedItemListUpdate", OnSelectionChanged),
            (heroes, "onItemListReloadData", OnReloaded),
        ];
        foreach (var (manager, name, handler) in heard)
            manager?.setVoidDelegate(name, handler);
    }

    protected override void OnDestroyed()
    {
        foreach (var (manager, name, handler) in heard)
            manager?.removeVoidDelegate(name, handler);
        heard = [];
    }

    protected override void OnEnabled()
    {
        var now = ItemListTime;
        if (last_time_redraw == 0)
        {
            last_time_redraw = now;
        }
        else if (last_time_redraw != now)
        {
            Redraw2(now);
            return;
        }
        var isNew = last_time_reload != 0 && last_time_reload != now;
        last_time_reload = now;
        if (isNew)
            Reload();
    }

    // Remembers that the visible slots are up to date, because other code has just redrawn them.
    void OnRedrawn()
    {
        if (IsActiveAndEnabled)
            last_time_redraw = ItemListTime;
    }

    void OnReloaded()
    {
        if (IsActiveAndEnabled)
            last_time_reload = ItemListTime;
    }

    void OnSortChanged()
    {
        if (IsSortedOtherwise(tabLayer.Alive() ? tabLayer.TabKey : "", MainDataManager.getItemDataManager()?.sortTab))
            return;
        if (IsActiveAndEnabled)
            Redraw();
        else
            ResetLastTimeRedraw();
    }

    // Whether sorting by this key changes nothing in the tab's lists, because their items have no such value.
    static bool IsSortedOtherwise(string tab, string? sort) => tab switch
    {
        "RUNE" or "CRYSTAL" or "CRYSTAL_RUNE" => sort is "LEVEL" or "TIER" or "MAX_TIER",
        "MATERIAL" => sort is "POWER" or "LEVEL" or "TIER" or "MAX_TIER",
        _ => false,
    };

    void OnSelectionChanged()
    {
        if (IsActiveAndEnabled)
            Reload();
        else
            ResetLastTimeReload();
    }

    /// <summary>Draws the whole list again, and scrolls to its start.</summary>
    public void Redraw() => BeginRedraw(null);

    /// <summary>Draws the whole list again. `lt` is the time stamp of the item data, by which later changes are
    /// noticed.</summary>
    public void Redraw2(long lt) => BeginRedraw(() => last_time_redraw = last_time_reload = lt);

    void BeginRedraw(EventManager.VoidDelegate? onDone)
    {
        if (Object.GetComponent<ListController>() is not { } list)
        {
            Log.Warning("ListController is missing - redraw failed");
            return;
        }
        if (GetComponentAbove<ScrollView>() is { } view)
            view.ResetPosition();
        list.onDrawDone += onDone;
        list.doRedraw();
    }

    /// <summary>Updates the visible slots without drawing the whole list again.</summary>
    public void Reload()
    {
        if (Object.GetComponent<RollingGridMapper>() is { } grid)
            grid.reloadDrawedData();
        else
            Log.Warning("RollingGridMapper is missing - reload data failed");
    }

    /// <summary>Updates the visible slots. Layouts should call `Reload` instead.</summary>
    public void ReloadOrRedraw()
    {
        Log.Warning("######### no more use");
        Reload();
    }

    /// <summary>Marks the list as outdated, so that it is rebuilt when it is next shown.</summary>
    public void ResetLastTimeRedraw() => last_time_redraw = ItemListTime - 1;
    public void ResetLastTimeReload() => last_time_reload = ItemListTime - 1;
}
