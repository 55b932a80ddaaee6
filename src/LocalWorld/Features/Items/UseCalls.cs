using RC;

namespace Larkfield.LocalWorld;

public sealed record Used(int ItemIdx, int Count) : Deed;

/// <summary>The calls that use items such as potions and boxes. The column USE_TYPE defines an item's effect.</summary>
static class UseCalls
{
    const int MostBoxes = 99;

    // The end of the cooldown for each kind of potion, by USE_TYPE, in Unix seconds.
    [Saved("potion_waits", UntilRestart = true)]
    sealed class Waits : PlayerState
    {
        public Dictionary<string, long> Until { get; } = [];
    }

    [Handler]
    static item.use_item_res Use(Call call, long seq)
    {
        var (player, bag) = (call.Player, call.Player.Get<Bag>());
        var owned = bag.Own(seq);
        var row = bag.RowOf(owned);
        var reward = new rk.Reward { REWARD_TYPE = "POTION", REWARD_VALUE = row.ITEM_IDX, REWARD_CNT = 1 };
        if (row.USE_TYPE == "HEAL" && !MayDrink(player, row))
            return new() { _0 = false, _1 = reward };
        Consume(player, owned, 1);
        switch (row.USE_TYPE)
        {
            case "HEAL":
                player.Get<Waits>().Until[row.USE_TYPE] = call.Now + row.COOL_TIME;
                player.Order(hero => hero.Consume(row.USE_IDX, row.COST_VALUE, row.COOL_TIME));
                break;
            case "EXP_POTION":
                player.Get<Boosters>().Extend(row);
                break;
            case "INV_EXTEND":
                SaleCalls.AddSlots(player, owned.Place, row.COST_VALUE);
                (reward.REWARD_TYPE, reward.REWARD_CNT) = ("INV_EXTEND", row.COST_VALUE);
                break;
            case "GACHA" when row.ITEM_SUB_TYPE != "PICK":
                reward = Open(player, row, 0);
                break;
            default:
                throw new CallError(ERR_CODE_ITEM_NO_ITEM_INFO, "사용할 수 없는 아이템입니다.");
        }
        return new() { _0 = true, _1 = reward };
    }

    // The world has no hours with more experience or gold, nor potions for gold.
    [Handler]
    static user.get_hottime_booster_info_res TellBoosts(Call call, string? data)
        => new() { _0 = new() { EXP_POTION_LEFT_TIME = (int)Math.Max(0, call.Player.Get<Boosters>().ExpUntil - call.Now) } };

    // Whether the player can use the potion: the hero is alive in a field, and the cooldown for this kind is over.
    static bool MayDrink(Player player, rk.Item potion)
        => player.Tx.World.Battles.ServerOf(player.UserSeq) != 0 && !player.IsDead()
        && player.Tx.World.Battles.MayDrink(player.UserSeq)
        && player.Get<Waits>().Until.GetValueOrDefault(potion.USE_TYPE!) <= player.Tx.Now;

    [Handler]
    static item.use_items_res OpenBoxes(Call call, long seq, int pickedIdx, [Between(1, MostBoxes)] int count)
    {
        var boxes = call.Player.Get<Bag>().Own(seq);
        var row = call.Player.Get<Bag>().RowOf(boxes);
        if (row.USE_TYPE != "GACHA")
            throw new CallError(ERR_CODE_ITEM_NOT_SUPPORT_STACK_TYPE);
        if (row.ITEM_SUB_TYPE == "PICK" != (pickedIdx != 0))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        Consume(call.Player, boxes, count);
        return new() { _0 = true, _1 = [.. Enumerable.Range(0, count).Select(_ => Open(call.Player, row, pickedIdx))] };
    }

    static void Consume(Player player, Item owned, int count)
    {
        player.Get<Bag>().Remove(owned, count);
        player.Did(new Used(owned.ItemIdx, count));
    }

    // Opens a box and returns its content: a random draw, or the item that the player has picked. If the bag is full,
    // the item is sent by mail. Refusing the call instead would let the player repeat the draw until the result is
    // good.
    static rk.Reward Open(Player player, rk.Item box, int pickedIdx)
    {
        var goods = Draws.From(player, box.USE_IDX, pickedIdx);
        var given = player.Grant(goods, new("BOX", box.ITEM_IDX), WhenFull.Mail);
        var reward = goods.ToReward();
        if (goods.Idx != 0)
            reward.REL_SEQ = given.Amount > 0 ? player.Get<Bag>().Items.Last(owned => owned.ItemIdx == goods.Idx).Seq
                : player.Tx.NextSeq();
        return reward;
    }
}
