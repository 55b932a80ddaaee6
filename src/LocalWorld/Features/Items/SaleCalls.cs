using RC;

namespace Larkfield.LocalWorld;

public sealed record Sold(int ItemIdx, int Count) : Deed;

/// <summary>The calls that sell items to the game, lock them against being sold or used up, and enlarge bags.</summary>
static class SaleCalls
{
    [Handler]
    static item.sell_item_res SellOne(Call call, long seq, int count)
    {
        var owned = call.Player.Get<Bag>().Spare(seq);
        call.Player.Get<QuestLog>().MustSpare(owned, count);
        Sell(call.Player, owned, count);
        return new() { _0 = true };
    }

    [Handler]
    static item.auto_sell_item2_res SellAll(Call call, Dictionary<string, Dictionary<long, int>> counts)
    {
        var (log, price, sold) = (call.Player.Get<QuestLog>(), 0L, 0);
        var picked = call.Player.Get<Bag>().Picked(counts);
        foreach (var (owned, count) in picked)
            // Don't sell items that the player still needs for a quest.
            if (!log.IsTool(owned, count))
            {
                price += Sell(call.Player, owned, count);
                sold++;
            }
        if (sold == 0)
        {
            foreach (var (owned, count) in picked)
                log.MustSpare(owned, count);   // Throws if a story quest still needs the item.
            throw new CallError(ERR_CODE_NO_ITEMS_TO_BE_SELLED);
        }
        return new() { _0 = true, _1 = int.CreateSaturating(price), _2 = sold };
    }

    // Sells some of an item and returns the proceeds.
    static long Sell(Player player, Item owned, int count)
    {
        var bag = player.Get<Bag>();
        var row = bag.RowOf(owned);
        if (string.IsNullOrEmpty(row.SELL_COST_TYPE))
            throw new CallError(ERR_CODE_NO_ITEMS_TO_BE_SELLED);
        bag.Remove(owned, count);
        player.Did(new Sold(row.ITEM_IDX, count));
        return player.Grant(new(row.SELL_COST_TYPE, (long)row.SELL_COST_VALUE * count), new("SALE", row.ITEM_IDX)).Amount;
    }

    [Handler]
    static item.item_Lock_res ToggleLock(Call call, long seq)
    {
        var bag = call.Player.Get<Bag>();
        var owned = bag.Own(seq);
        if (bag.RowOf(owned).ITEM_CATEGORY2 is not ("EQUIP" or "COLLECTION"))
            throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO);
        owned.IsLocked = !owned.IsLocked;
        bag.Changed(owned);
        return new() { _0 = true };
    }

    // Returns whether the item is in this bag. Items never have to be moved, because each is already in the right one.
    [Handler]
    static item.move_inven_res Move(Call call, long seq, string place)
        => new() { _0 = call.Player.Get<Bag>().Own(seq).Place.StartsWith(place, StringComparison.Ordinal), _1 = "" };

    [Handler]
    static item.extend_inven_size_res BuySlots(Call call, string place)
    {
        call.Player.Pay(call.Tables.Setting("INVEN_EXTEND_COST_TYPE") ?? "", call.Tables.Number("INVEN_EXTEND_COST_VALUE"));
        AddSlots(call.Player, place, call.Tables.Number("INVEN_EXTEND_SIZE"));
        return new() { _0 = true };
    }

    /// <summary>Enlarges the main hero's bag `place`. If it is an "INV_…" bag, also enlarges those of the other heroes,
    /// because they all have the same size.</summary>
    public static void AddSlots(Player player, string place, int count)
    {
        var heroIdx = player.MainHero?.HeroIdx;
        if (place != $"INV_{heroIdx}" && place != $"COL_{heroIdx}"
            || player.Tx.Tables.Find<rk.UserResourceType>(place) == null)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (!MayAddSlots(player, place, count))
            throw new CallError(ERR_CODE_CANNOT_EXTEND_INVEN);
        var sizes = player.Tx.Tables.All<rk.UserResourceType>().Select(row => row.RESOURCE_TYPE!)
            .Where(code => place == $"INV_{heroIdx}" ? code.Split('_')[0] == "INV" : code == place);
        foreach (var code in sizes)
            player.Grant(new(code, count), new("BAG"));
    }

    /// <summary>Whether the bag `place` may get so many slots more.</summary>
    public static bool MayAddSlots(Player player, string place, int count)
        => player.Balance(place) + count <= player.Tx.Tables.Find<rk.UserResourceType>(place)?.MAX_VALUE;
}
