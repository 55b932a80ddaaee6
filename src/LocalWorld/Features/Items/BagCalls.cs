using RC;
using rk;

namespace Larkfield.LocalWorld;

/// Tells the client what is in the bag.
static class BagCalls
{
    [Handler]
    static item.get_item_list_res List(Call call) => new() { _0 = Records(call.Player, call.Player.Get<Bag>().Items) };

    [Handler]
    static item.get_changed_item_list_res ListChanged(Call call, long since)
    {
        var bag = call.Player.Get<Bag>();
        return new() { _0 = Records(call.Player, bag.Items.Concat(bag.Removed).Where(owned => owned.ChangedAt > since)) };
    }

    /// An item that is gone is told as one without a key.
    [Handler]
    static item.get_user_item_by_item_seq_res Describe(Call call, long seq)
        => new() { _0 = call.Player.Get<Bag>().Find(seq) is { } owned ? Record(call.Player, owned) : new() };

    static UserItem[] Records(Player player, IEnumerable<Item> items) => [.. items.Select(owned => Record(player, owned))];

    public static UserItem Record(Player player, Item owned)
    {
        var row = player.Tx.Tables.Find<rk.Item>(owned.ItemIdx);
        return new()
        {
            ITEM_SEQ = owned.Seq,
            USER_SEQ = player.UserSeq,
            ITEM_IDX = owned.ItemIdx,
            ITEM_TYPE_IDX = row?.ITEM_TYPE_IDX ?? 0,
            ITEM_CNT = owned.Count,
            OWNER_UNIT_SEQ = owned.HeroSeq,
            INVEN_TYPE = owned.Place,
            STACK_TYPE = row?.STACK_TYPE ?? "",
            LAST_AT = owned.ChangedAt,
            DELETED = owned.Count == 0 ? "Y" : "N",
            LOCKED_YN = "N",
        };
    }
}
