namespace Larkfield;

/// <summary>Fills grids with slots and binds a record to each slot.</summary>
static class TradeGrids
{
    public static void Fill(UIGrid? grid, params (string Slot, IEnumerable<object>? Records)[] groups)
    {
        if (!grid.Alive())
            return;
        VLUtil.DestroyAllChildren(grid);
        foreach (var (slot, records) in groups)
            foreach (var record in records ?? [])
                PrefabMananger.SlotInstantiateToParentLocalZero(slot, grid.Transform).Bind(record);
        grid.Reposition(true);
        VLUtil.ResetPosition(grid);
        if (grid.Object.Parent.OrNull()?.GetComponent<UIGrid>() is { } outer && outer.Alive())
        {
            outer.Reposition(true);
            VLUtil.ResetPosition(outer);
        }
    }

    /// <summary>Opens a popup that asks the player to confirm an action for a market listing, such as buying
    /// it.</summary>
    public static void Confirm(string popup, rk.Trade? listing, bool isFirst = true)
    {
        var dialog = PopupManager.showPopup(popup, isFirst, duplication: isFirst);
        if (dialog.OrNull()?.GetComponent<DataMapper>() is { } mapper && mapper.Alive())
            mapper.setData(listing);
        else
            Log.Error("No Data Mapper");
    }

    /// <summary>Collects a purchased item. Equipment for a certain hero can be collected only while that hero is
    /// played.</summary>
    public static void Collect(rk.Trade listing)
    {
        var item = listing.ITEM;
        if (item is { OWN_HERO_IDX: > 0 and var owner } && owner != MainDataManager.unitMgr!.getMainUnit().HERO_IDX)
        {
            PopupManager.showAlertPopup(L.T("수령불가"), L.T("[영웅 : _ITEM_HERO_NAME_] 전용 장비입니다.\n 해당 영웅으로만 수령할 수 있습니다.")!
                .Replace("_ITEM_HERO_NAME_", item.OWNER_HERO_NAME), isForce: true);
            return;
        }
        var close = PopupManager.CloserOfFront();
        MainDataManager.itemMgr!.getTradeItem(listing.TRADE_SEQ, () =>
        {
            close();
            PopupManager.ToastAlert(L.T("상품을 수령하였습니다."), "ToastAlertPopup", 2);
        });
    }
}
