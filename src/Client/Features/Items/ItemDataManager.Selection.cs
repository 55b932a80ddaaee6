namespace Larkfield;

// Remembers which items the player has selected, for example to list them on the market.
public partial class ItemDataManager
{
    readonly List<rk.UserItem> selectedItemList = [];
    long selected_seq, seleted_trade_register_item_seq;

    /// <summary>The item that was selected last. It stays when the selection is cleared.</summary>
    public rk.UserItem? TEMP_ITEM { get; set; }

    /// <summary>The selected item. Only its seq is stored, so after a sync this returns the updated record.</summary>
    public rk.UserItem? SELECTED_ITEM
    {
        get => getUserItemInfo(selected_seq);
        set => (selected_seq, TEMP_ITEM) = (value?.ITEM_SEQ ?? -1, value ?? TEMP_ITEM);
    }

    public rk.UserItem? SELECTED_TRADE_REGISTER_ITEM
    {
        get => getUserItemInfo(seleted_trade_register_item_seq);
        set
        {
            seleted_trade_register_item_seq = value?.ITEM_SEQ ?? 0;
            onSelectedTradeItemChanged.Raise();
        }
    }

    public List<rk.UserItem> getSelectedItemList() => selectedItemList;
    public int getSelectedItemListCnt() => selectedItemList.Count;
    public bool isSelectedItem(rk.UserItem? ui) => selectedItemList.Exists(picked => picked.ITEM_SEQ == ui?.ITEM_SEQ);

    /// <summary>Selects another item. Returns false if it is already selected, or if `cur_count` plus the number of
    /// selected items has reached `max_count`. A negative `max_count` means no limit.</summary>
    public bool addSelectedItem(rk.UserItem? ui, int max_count, int cur_count, bool FireEvent, bool MakeInvenSlot,
        bool CheckSelected)
    {
        if (ui is null or { ITEM_SEQ: 0 })
        {
            Log.Error("## ui is null");
            return false;
        }
        if (max_count >= 0 && cur_count + selectedItemList.Count >= max_count || isSelectedItem(ui))
            return false;
        selectedItemList.Add(ui);
        if (FireEvent)
            onSelectedItemListUpdate.Raise();
        return true;
    }

    public void resetSelectedItemList(bool notify)
    {
        selectedItemList.Clear();
        if (notify)
            onSelectedItemListUpdate.Raise();
    }
}
