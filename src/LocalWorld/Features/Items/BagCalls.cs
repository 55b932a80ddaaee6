using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Server calls that list the main hero's items, with their crystal sockets and random options.</summary>
static class BagCalls
{
    [Handler]
    static item.get_item_list_res List(Call call) => new() { _0 = Records(call.Player, OfMainHero(call, BagOf(call).Items)) };

    [Handler]
    static item.get_changed_item_list_res ListChanged(Call call, long since)
    {
        var bag = BagOf(call);
        bag.ForgetRemoved(since);
        return new()
        {
            _0 = Records(call.Player, OfMainHero(call, bag.Items.Concat(bag.Removed)).Where(owned => owned.ChangedAt > since))
        };
    }

    [Handler]
    static item.get_item_opt_list_res ListSlots(Call call)
        => new() { _0 = SlotRecords(call.Player, OfMainHero(call, BagOf(call).Items)) };

    [Handler]
    static item.get_changed_item_opt_list_res ListChangedSlots(Call call, long since)
    {
        var bag = BagOf(call);
        bag.ForgetRemovedSlots(since);
        var changed = OfMainHero(call, bag.Items).SelectMany(owned => owned.Slots).Where(slot => slot.ChangedAt > since);
        return new()
        {
            _0 = [.. bag.RemovedSlots.Select(slot => Record(call.Player, slot, isGone: true)),
                .. changed.Select(slot => Record(call.Player, slot))],
        };
    }

    // Returns an item's data, or an empty record if the item no longer exists.
    [Handler]
    static item.get_user_item_by_item_seq_res Describe(Call call, long seq) => BagOf(call).Find(seq) is { } owned
        ? new() { _0 = Record(call.Player, owned), _1 = SlotRecords(call.Player, [owned]) }
        : new() { _0 = new() };

    [Handler]
    static item.get_equip_items_by_hero_res ListWorn(Call call, long heroIdx)
    {
        var bag = BagOf(call);
        if (call.Player.Heroes.Find(hero => hero.HeroIdx == heroIdx) is not { } found)
            return new();
        var worn = bag.WornIn(found, bag.ActiveSet(found)).Concat(bag.WornIn(found, Bag.CollectionSet));
        return new() { _0 = Records(call.Player, worn) };
    }

    static Bag BagOf(Call call) => call.Player.Get<Bag>();

    static IEnumerable<Item> OfMainHero(Call call, IEnumerable<Item> items)
    {
        var heroIdx = call.Player.MainHero?.HeroIdx;
        return items.Where(owned => owned.HeroIdx == heroIdx);
    }

    public static UserItem[] Records(Player player, IEnumerable<Item> items) => [.. items.Select(owned => Record(player, owned))];

    /// <summary>Describes the sockets and random options of items.</summary>
    public static UserItemOpt[] SlotRecords(Player player, IEnumerable<Item> items)
        => [.. items.SelectMany(owned => owned.Slots).Select(slot => Record(player, slot))];

    public static UserItem Record(Player player, Item owned)
    {
        var row = player.Tx.Tables.Find<rk.Item>(owned.ItemIdx) ?? new();
        return new()
        {
            ITEM_SEQ = owned.Seq,
            USER_SEQ = player.UserSeq,
            ITEM_IDX = owned.ItemIdx,
            ITEM_TYPE_IDX = row.ITEM_TYPE_IDX,
            ITEM_CNT = owned.Count,
            ITEM_GRADE = row.GRADE,
            OWNER_UNIT_SEQ = owned.HeroSeq,
            PARENT_SEQ = owned.ParentSeq,
            LEVEL = owned.Level,
            LEVEL_EXP = owned.Exp,
            TIER = owned.Tier,
            MAX_TIER = owned.MaxTier,
            FUSION_LV = owned.Fusion,
            ITEM_EQUIP_SCORE = Gear.ScoreOf(player.Tx.Tables, owned),
            INVEN_TYPE = owned.Place,
            STACK_TYPE = row.STACK_TYPE ?? "",
            STATUS_AT = DateTimeOffset.FromUnixTimeSeconds(owned.PlacedAt).UtcDateTime,
            LAST_AT = owned.ChangedAt,
            DELETED = owned.Count == 0 ? "Y" : "N",
            LOCKED_YN = owned.IsLocked ? "Y" : "N",
        };
    }

    static UserItemOpt Record(Player player, ItemSlot slot, bool isGone = false) => new()
    {
        OPT_SEQ = slot.Seq,
        USER_SEQ = player.UserSeq,
        ITEM_SEQ = slot.ItemSeq,
        SLOT_IDX = slot.Index,
        SLOT_CONDITION = slot.Condition,
        OPT_ITEM_SEQ = slot.HeldSeq,
        DELETED = isGone ? "Y" : "N",
        LAST_AT = slot.ChangedAt,
    };
}
