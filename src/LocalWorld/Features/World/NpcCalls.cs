using RC;
using rk;

namespace Larkfield.LocalWorld;

public sealed record GaveGifts(int NpcIdx, long Points) : Deed;

/// <summary>Server calls for the affinity with NPCs, and for gifts that increase it.</summary>
static class NpcCalls
{
    const int MostGifts = 5;

    [Handler]
    static npc.get_user_npc_list_res List(Call call)
        => new() { _0 = [.. call.Player.Get<Acquaintances>().All.Select(known => Record(call.Player, known))] };

    [Handler]
    static npc.get_user_npc_res Meet(Call call, int npcIdx)
        => call.Player.MainHero is { } hero && call.Tables.Find<Npc>(npcIdx) != null
            ? new() { _0 = Record(call.Player, call.Player.Get<Acquaintances>().Meet(hero, npcIdx)) }
            : default;

    [Handler]
    static npc.donate_item_res Give(Call call, int npcIdx, InvenSlot?[] gifts)
    {
        var (player, friends) = (call.Player, call.Player.Get<Acquaintances>());
        if (player.MainHero is not { } hero || Acquaintances.CommunityOf(call.Tables, npcIdx) is not { } likes
            || gifts.Length is 0 or > MostGifts || Acquaintances.Needed(call.Tables, friends.Meet(hero, npcIdx).Rank) == null)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var points = gifts.Sum(gift => Take(player, gift ?? new(), likes));
        var presents = friends.Raise(hero, npcIdx, points);
        player.Did(new GaveGifts(npcIdx, points));
        return new()
        {
            _0 = true,
            _1 = HeroCalls.Record(player, hero).BATTLE_POWER,
            _2 = int.CreateSaturating(points),
            _3 = Record(player, friends.Meet(hero, npcIdx)),
            _4 = presents.Where(present => present.Type == Goods.ItemType).GroupBy(present => present.Idx)
                .ToDictionary(same => same.Key, same => (int)same.Sum(present => present.Amount)),
        };
    }

    // Removes a gift from the bag, and returns the affinity points for it. Uses only `ITEM_SEQ` and `DONATE_CNT` of
    // `gift`, because a manipulated client could send false values for the rest.
    static long Take(Player player, InvenSlot gift, Community likes)
    {
        var bag = player.Get<Bag>();
        var owned = bag.Spare(gift.ITEM_SEQ);
        var row = player.Tx.Tables.Get<rk.Item>(owned.ItemIdx);
        if (row.NPC_PT <= 0 || gift.DONATE_CNT < 1)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        // The client shows several stacks of an item as one slot. A gift that is larger than the stack with this key is
        // therefore taken from all stacks.
        if (gift.DONATE_CNT <= owned.Count || string.IsNullOrEmpty(row.STACK_TYPE))
            bag.Remove(owned, gift.DONATE_CNT);
        else
            player.Pay(Goods.Item(row.ITEM_IDX, gift.DONATE_CNT));
        var each = row.NPC_PT + Liking(likes.FAVOR_ITEM_LIST, row.ITEM_IDX) + Liking(likes.FAVOR_ITEM_TYPE_LIST,
            row.ITEM_TYPE_IDX);
        return (long)each * gift.DONATE_CNT;
    }

    static int Liking(FAVOR_INFO[]? favors, int idx) => favors?.LastOrDefault(favor => favor.IDX == idx)?.POINT ?? 0;

    static UserNpc Record(Player player, Acquaintance known) => new()
    {
        USER_SEQ = player.UserSeq,
        HERO_IDX = known.HeroIdx,
        NPC_IDX = known.NpcIdx,
        RANK = known.Rank,
        EXP = known.Exp,
    };
}
