using RC;
using rk;

namespace Larkfield.LocalWorld;

public sealed record Bought(int ProductIdx) : Deed;
public sealed record Summoned(int ProductIdx, int Count) : Deed;

/// <summary>A row of the table STORE_BANNER: a picture, and the shop tabs that it opens.</summary>
public sealed class BannerRow
{
    public int SEQ;
    public string PICTURE = "", MAIN_TAB_NAME = "", SUB_TAB_NAME = "";
}

/// <summary>The calls of the shop for in-game currency. The client only sends the product's id: price and goods come
/// from the tables.</summary>
static class StoreCalls
{
    const string Store = "MAIN_STORE", Donations = "GUILD", CostumeShop = "STYLE_SHOP", Summons = "SUMMON", NoCurrency = "KRW";

    [Handler]
    static store.buy_product_res Buy(Call call, int productIdx)
    {
        var (player, product) = (call.Player, call.Tables.Get<Product>(productIdx));
        var market = call.Tables.Get<rk.Market>(product.MARKET_IDX);
        if (market.GROUP != Donations)
            player.MustHaveOpened(market.GROUP == CostumeShop ? "COSTUME_STORE" : Store);
        if (market.GROUP == Summons || product.PAYMENT_TYPE == NoCurrency)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (market.MARKET_TYPE == "STORE_VIP" && player.VipLevel < product.CHECK_VALUE)
            throw new CallError(ERR_CODE_NOT_ENOUGH_VIP_LEVEL);
        if (market.MARKET_TYPE == "STORE_GUILD_TK" && AccountCalls.Profile(player).GUILD_SEQ == 0)
            throw new CallError(ERR_CODE_GUILD_NOT_IN_GUILD);
        var rewards = RewardsOf(call, productIdx).ToList();
        if (rewards.Count > 0 && rewards.TrueForAll(reward => reward.REWARD_TYPE == Goods.ExpType) && Experience.IsComplete(player))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "이 영웅은 더 배울 것이 없습니다.");
        if (rewards.Exists(reward => reward.REWARD_TYPE == Goods.ItemType
            && call.Tables.Get<rk.Item>(reward.REWARD_VALUE) is { USE_TYPE: "INV_EXTEND" } pocket
            && !SaleCalls.MayAddSlots(player, $"INV_{player.MainHero?.HeroIdx}", pocket.COST_VALUE)))
            throw new CallError(ERR_CODE_CANNOT_EXTEND_INVEN);
        if (market.GROUP == CostumeShop && rewards.Exists(reward => player.Get<Bag>().Items.Any(owned
            => owned.ItemIdx == reward.REWARD_VALUE && owned.HeroIdx == player.MainHero?.HeroIdx)))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "이미 컬렉션에 있습니다.");
        // The costume shop can't know that a costume which found no room in the collection is already the player's.
        if (market.GROUP == CostumeShop && rewards.Exists(reward => player.Mailbox().Waiting.ToList().Exists(mail
            => mail.Goods is { Type: Goods.ItemType } goods && goods.Idx == reward.REWARD_VALUE)))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "이미 우편함에 있습니다. 컬렉션에 자리가 있으면 꺼낼 수 있습니다.");
        player.Entries(product.TRY_CNT_IDX).Use(1, ERR_CODE_SUMMON_TRY_CNT_MAX);
        player.Pay(product.PAYMENT_TYPE!, product.PAYMENT_VALUE);
        var isMailed = false;
        foreach (var reward in rewards)
        {
            var goods = Goods.From(reward, player.MainHero?.Level ?? 1);
            isMailed |= player.Grant(goods, new("PRODUCT", productIdx), WhenFull.Mail).Amount < goods.Amount;
        }
        player.Did(new Bought(productIdx));
        return new() { _0 = true, _1 = isMailed };
    }

    static IEnumerable<Reward> RewardsOf(Call call, int productIdx)
        => call.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("PRODUCT", productIdx));

    // Sells a summon, which gives a random item. `clientCost` is the price that the player saw. The call is rejected if
    // the price has changed.
    [Handler]
    static store.summon_product_res Summon(Call call, int productIdx, int clientCost)
    {
        var (player, product) = (call.Player, call.Tables.Get<Product>(productIdx));
        if (call.Tables.Get<rk.Market>(product.MARKET_IDX).GROUP != Summons || RewardsOf(call, productIdx).FirstOrDefault() is not
            { REWARD_TYPE: Goods.ItemType } reward || call.Tables.Get<rk.Item>(reward.REWARD_VALUE) is not { USE_TYPE: "GACHA" } summon)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        player.MustHaveOpened(Store);
        var tries = player.Entries(product.TRY_CNT_IDX);
        var isFree = product is { FREE_SUMMON: "Y", TRY_CNT_IDX: > 0 } && tries.Left > 0
            // Free summons are unlocked separately from buying.
            && player.HasOpened("SUMMON_FREE", productIdx);
        if (clientCost != (isFree ? 0 : product.PAYMENT_VALUE))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (isFree || product.FREE_SUMMON != "Y")
            tries.Use(1, ERR_CODE_SUMMON_TRY_CNT_MAX);
        if (!isFree)
            player.Pay(product.PAYMENT_TYPE!, product.PAYMENT_VALUE);
        var items = Enumerable.Range(0, Math.Max(1, reward.REWARD_CNT)).Select(_ => Draw(player, summon)).ToArray();
        player.Did(new Summoned(productIdx, items.Length));
        return new() { _0 = true, _1 = BagCalls.Records(player, items) };
    }

    // Draws a random item and puts it into the bag. If the bag is full, rejects the call, which also undoes the draw:
    // the next call draws the same item.
    static Item Draw(Player player, rk.Item summon)
    {
        var goods = Draws.From(player, summon.USE_IDX);
        if (!player.Get<Bag>().HasRoomFor(goods))
            throw new CallError(ERR_CODE_SUMMON_SPACE_NOT_ENOUGH);
        player.Grant(goods, new("SUMMON", summon.ITEM_IDX));
        return player.Get<Bag>().Items.Last(owned => owned.ItemIdx == goods.Idx);
    }

    [Handler]
    static store.get_store_banner_list_res ListBanners(Call call) => new()
    {
        _0 = true,
        _1 = [.. call.Tables.Of<BannerRow>("STORE_BANNER").Select((row, i) => new StoreBannerInfo
        {
            SEQ = row.SEQ, BANNER_URL = $"banner/{row.PICTURE}", MAIN_TAB_NAME = row.MAIN_TAB_NAME,
            SUB_TAB_NAME = row.SUB_TAB_NAME, DP_ORDER = i + 1, TARGET_WORLD_ID = "", OPEN_YN = "Y",
        })],
    };
}
