using System.Text.Json;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Records which collection items a hero has ever owned, and which collection rewards it has claimed. Each
/// hero has its own codex.</summary>
[Saved("codices")]
sealed class Codex : HeroState
{
    /// <summary>The time at which each item was first found, in Unix seconds.</summary>
    public SortedDictionary<int, long> Found { get; } = [];

    /// <summary>The time at which each collection's reward was claimed, in Unix seconds.</summary>
    public SortedDictionary<int, long> Rewarded { get; } = [];

    // Returns the item collections that this hero can complete: his own, and those for all heroes.
    static IEnumerable<Collection> Open(Tables tables, Hero hero)
        => tables.Where((Collection row) => row.TYPE, "ITEM").Where(row => row.HERO_IDX == 0 || row.HERO_IDX == hero.HeroIdx);

    static bool IsWanted(Tables tables, Hero hero, int itemIdx)
        => Open(tables, hero).Any(row => row.COL_ITEM_IDX_LIST?.Contains(itemIdx) == true);

    // --- Recording found items

    [OnDeed]
    static void Find(Player player, Gained deed)
    {
        if (deed.Goods.Type == Goods.ItemType && player.MainHero is { } hero)
            Find(player, hero, deed.Goods.Idx);
    }

    // Adds items to the codex that were never reported as found, such as a hero's initial equipment.
    [OnDeed]
    static void CatchUp(Player player, SignedIn deed)
    {
        foreach (var item in player.Get<Bag>().Items)
            if (player.Heroes.Find(hero => hero.HeroIdx == item.HeroIdx) is { } owner)
                Find(player, owner, item.ItemIdx, isTold: false);
    }

    [OnDeed]
    static void FindForged(Player player, Forged deed)
    {
        if (deed.Succeeded && player.MainHero is { } hero)
            Find(player, hero, deed.ItemIdx);
    }

    static void Find(Player player, Hero hero, int itemIdx, bool isTold = true)
    {
        var tx = player.Tx;
        if (!IsWanted(tx.Tables, hero, itemIdx) || !player.Get<Codex>(hero).Found.TryAdd(itemIdx, tx.Now))
            return;
        if (isTold && hero.IsLeader)
            player.Push(new("COLLECT_SUMMARY_UPDATE", JsonSerializer.Serialize(Record(player, hero, itemIdx, tx.Now), Json.Wire)));
    }

    // --- Calls, all for the main hero

    [Handler]
    static quest.get_user_collection_summary_res ListFound(Call call, bool isFirst) => new()
    {
        _0 = call.Player is { MainHero: { } hero } player
            ? [.. player.Get<Codex>(hero).Found.Select(found => Record(player, hero, found.Key, found.Value))] : [],
        _1 = true,
    };

    [Handler]
    static quest.get_user_collection_res ListRewarded(Call call, bool isFirst)
        => new()
        {
            _0 = call.Player is { MainHero: { } hero } player
                ? [.. player.Get<Codex>(hero).Rewarded.Select(taken => Taken(player, hero, taken.Key, taken.Value))] : [],
            _1 = true,
        };

    [Handler]
    static quest.recieve_user_collection_reward_res TakeReward(Call call, int collectionIdx)
    {
        var player = call.Player;
        if (player.MainHero is not { } hero || !CanTakeReward(player, hero, collectionIdx))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "아직 받을 수 있는 보상이 없습니다.");
        player.Get<Codex>(hero).Rewarded.Add(collectionIdx, call.Now);
        foreach (var reward in call.Tables.Where((Reward reward) => (reward.SYSTEM_TYPE, reward.SUB_SYSTEM_TYPE),
            ("COLLECTION", $"{collectionIdx}")))
            player.Grant(Goods.From(reward, hero.Level), new("COLLECTION", collectionIdx), WhenFull.Mail);
        return new() { _0 = Taken(player, hero, collectionIdx, call.Now), _1 = true };
    }

    // Whether the hero has found all items of a collection, but hasn't claimed its reward yet.
    static bool CanTakeReward(Player player, Hero hero, int collectionIdx)
    {
        var codex = player.Get<Codex>(hero);
        var row = Open(player.Tx.Tables, hero).FirstOrDefault(row => row.COLLECTION_IDX == collectionIdx);
        return !codex.Rewarded.ContainsKey(collectionIdx) && row?.COL_ITEM_IDX_LIST?.All(codex.Found.ContainsKey) == true;
    }

    static UserCollectionSummary Record(Player player, Hero hero, int itemIdx, long at) => new()
    {
        USER_SEQ = player.UserSeq, HERO_IDX = hero.HeroIdx, TYPE = "ITEM", COLLECT_IDX = itemIdx, U_AT = TimeOf(at),
    };

    static UserCollection Taken(Player player, Hero hero, int collectionIdx, long at) => new()
    {
        USER_SEQ = player.UserSeq, HERO_IDX = hero.HeroIdx, COLLECTION_IDX = collectionIdx, U_AT = TimeOf(at),
    };

    static DateTime TimeOf(long at) => DateTimeOffset.FromUnixTimeSeconds(at).UtcDateTime;
}
