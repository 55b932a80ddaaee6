using RC;

namespace Larkfield;

// The store for in-game currency, and its banners.
public partial class UserInfoDataManager
{
    List<rk.StoreBannerInfo>? banner_list;

    // Banner images by URL, kept after the store is closed.
    Dictionary<string, Texture>? store_banner_dic;

    /// <summary>Buys a product. The argument of `cb` tells whether the goods were sent by mail.</summary>
    public void BuyProduct(rk.Product prd, Action<bool>? cb) => BuyProduct(prd, 1, (_, isMailed) => cb?.Invoke(isMailed));

    /// <summary>Buys a product several times, with one request each, until a request is refused. `cb` receives the
    /// number bought and whether any goods were sent by mail. It isn't called if nothing was bought. The screen is covered
    /// until then, because the player would buy again what he hasn't been told of.</summary>
    public void BuyProduct(rk.Product prd, int count, Action<int, bool>? cb)
    {
        var (bought, isMailed, uncover) = (0, false, Cover());
        // Also tells the player of his purchase if the account can't be loaded.
        var tell = Once(uncover + (() => cb?.Invoke(bought, isMailed)));
        BuyNext();

        void BuyNext() => store.buy_product(Server, prd.PRODUCT_IDX, OnReply<store.buy_product_res>(reply =>
        {
            if (!reply.ret)
            {
                TellBought();
                return;
            }
            bought++;
            isMailed |= reply.send_over_mail;
            if (bought < count)
                BuyNext();
            else
                TellBought();
        }, TellBought));

        void TellBought()
        {
            if (bought == 0)
                uncover();
            else
                loadUserAccountInfo(() =>
                {
                    MainDataManager.tryCntMgr!.LoadTryCount(prd.TRY_CNT_IDX, true, tell, tell);
                    VLLogUtil.SendBuyProductLog(prd.PRODUCT_IDX);
                }, tell);
        }
    }

    /// <summary>Buys a summon, which yields random items. `clientCost` is the price that the player saw. `cb` receives
    /// the items.</summary>
    public void SummonProduct(rk.Product prd, int clientCost, Action<rk.UserItem[]>? cb)
    {
        var isCounted = prd is { TRY_CNT_IDX: > 0, TRY_CNT_EXIST: true } && (prd.FREE_SUMMON != "Y" || prd.CONDITION_OPEN);
        store.summon_product(Server, prd.PRODUCT_IDX, clientCost, OnCoveredReply<store.summon_product_res>(reply =>
        {
            if (!reply.ret)
                return;
            var items = reply.rewardItems ?? [];
            var rows = MainDataProvider.getItemProvider()!.getItemListByIdx([.. items.Select(item => item.ITEM_IDX).Distinct()]);
            foreach (var item in items)
                item.ITEM = rows?.Find(row => row.ITEM_IDX == item.ITEM_IDX);
            cb?.Invoke(items);
            MainDataManager.itemMgr!.OfferBetterGear(items);
            if (isCounted)
                MainDataManager.tryCntMgr!.LoadTryCount(prd.TRY_CNT_IDX, true, null, null);
            LogSummoned(items);
            VLLogUtil.SendBuyProductLog(prd.PRODUCT_IDX);
        }));
    }

    static void LogSummoned(rk.UserItem[] items)
    {
        foreach (var item in items)
        {
            if (item.ITEM?.ITEM_GRADE == "MYTHIC")
                VLLogUtil.SendGetMythicItemLog(item.ITEM_IDX, "SUMMON");
            if (item.MAX_TIER == SettingProvider.GlobalSetting.TIER_MAX_VALUE)
                VLLogUtil.SendGetMaxTierItemLog(item.ITEM_IDX, "SUMMON");
        }
    }

    // --- Banners

    /// <summary>Loads the store's banners, and then calls `cb`. Does nothing after an error.</summary>
    public void LoadStoreBannerList(Action? cb) => store.get_store_banner_list(Server, (reply, _) =>
    {
        if (!reply.ret)
            return;
        banner_list = [.. reply.list ?? []];
        cb?.Invoke();
    });

    public List<rk.StoreBannerInfo>? GetStoreBannerList() => banner_list;

    public Texture? getStoreBannerTexture(string url) => store_banner_dic?.GetValueOrDefault(url);
    public void setStoreBannerTexture(string url, Texture texture) => (store_banner_dic ??= [])[url] = texture;
}
