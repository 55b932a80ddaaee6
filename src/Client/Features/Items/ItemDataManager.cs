using RC;

namespace Larkfield;

/// What the player owns: in the bags, and worn by heroes.
public partial class ItemDataManager : DataManager
{
    readonly Dictionary<long, rk.UserItem> items = [];
    bool is_first_user = true;
    long ts_last_load;

    public event EventManager.VoidDelegate? onItemListUpdate;

    public rk.UserItemOpt[] ItemOptions { get; private set; } = [];

    public IReadOnlyCollection<rk.UserItem> Items => items.Values;

    public override int getDataCount() => items.Count;
    public override Type getDataType() => typeof(rk.UserItem);

    public rk.UserItem? getUserItemInfo(long item_seq) => items.GetValueOrDefault(item_seq);

    /// When an item has changed last. Lists compare it with the one that they have drawn.
    public long getItemListTime() => ts_last_load;

    /// Without a name, the bag is the main hero's own.
    public int getUserItemCountByInvenType(int item_idx, string? inven_type)
    {
        var bag = string.IsNullOrEmpty(inven_type) ? $"INV_{MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX ?? 0}" : inven_type;
        return Items.Where(owned => owned.ITEM_IDX == item_idx && owned.INVEN_TYPE == bag).Sum(owned => owned.ITEM_CNT);
    }

    public override void InitUser()
    {
        if (!is_first_user)
        {
            base.InitUser();
            return;
        }
        is_first_user = false;
        loadItemListWithOpt(() => trade.my_purchase_trade_list(Server, 1, OnReply<trade.my_purchase_trade_list_res>(_ => base.InitUser())), false, false);
    }

    public void loadItemListWithOptNoLoading() => loadItemListWithOpt(null, false, false);

    public void loadItemListWithOpt(Action? cb, bool hero_changed, bool showLoading)
    {
        if (showLoading)
            MainDataManager.StartLoading(true, false);
        item.get_item_list(Server, (reply, error) =>
        {
            if (showLoading)
                MainDataManager.StartLoading(false, false);
            OnReply<item.get_item_list_res>(Take)(reply, error);
        });

        void Take(item.get_item_list_res reply)
        {
            items.Clear();
            foreach (var owned in reply.list ?? [])
            {
                items[owned.ITEM_SEQ] = owned;
                ts_last_load = Math.Max(ts_last_load, owned.LAST_AT);
            }
            LoadOptions(cb);
        }
    }

    void LoadOptions(Action? cb) => item.get_item_opt_list(Server, OnReply<item.get_item_opt_list_res>(reply =>
    {
        ItemOptions = reply.list ?? [];
        cb?.Invoke();
        onItemListUpdate.Raise();
        onItemListRedraw.Raise();
    }));
}
