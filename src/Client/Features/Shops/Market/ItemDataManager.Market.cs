using RC;

namespace Larkfield;

// The market between players. Keeps the last loaded page of each list. The server sends listings, items and socketed
// crystals as separate records, which the screens look up here.
public partial class ItemDataManager
{
    const string TradeVipPercent = "V_TRADE_COMMISION", TradeVipCount = "V_TRADE_ADD_CNT";

    /// <summary>The item to search for when another screen opens the market.</summary>
    public rk.Item? TRADE_SEARCH_ITEM;

    /// <summary>The market's lists. Each is null until the server's first reply.</summary>
    public List<rk.Trade>? SearchTradeList, MySearchTradeList, MyPurcahseTradeList, TradeHisotryList, MyTradeHisotryList;

    /// <summary>The items found on the market. `SearchTradeItemDic` also contains the crystals in them.</summary>
    public Dictionary<long, rk.TradeItem> SearchMainTradeItemDic = [], SearchTradeItemDic = [];

    /// <summary>The sockets and the random options of listed items, by TRADE_SEQ.</summary>
    public Dictionary<long, List<rk.TradeItemOpt>> SearchTradeItemOptDic = [], SearchTradeItemRandOptDic = [];
    public int purchaseCnt;
    public bool isDoingRegisterTradeItem, isDoingBuyTradeItem, isDoingCancelTradeItem, isDoingGetTradeItem;

    public void setTradeSearchItem(rk.Item? item) => TRADE_SEARCH_ITEM = item;
    public rk.Item? getTradeSearchItem() => TRADE_SEARCH_ITEM;

    // --- Loading what is on sale in the market, and what was sold

    public void searchTradeList(int page, int cate_seq, string? key, string? order_target, string? order_type, Action? cb)
        => trade.trade_list(Server, page, cate_seq, key, order_target, order_type, OnReply<trade.trade_list_res>(reply =>
        {
            (SearchMainTradeItemDic, SearchTradeItemDic, SearchTradeItemOptDic, SearchTradeItemRandOptDic) = ([], [], [], []);
            SearchTradeList = Learn(reply.trade_list, reply.trade_item_list, reply.trade_item_opt_list, true);
            cb?.Invoke();
        }));

    public void searchMyTradeList(int page, Action? cb)
        => trade.my_trade_list(Server, page, OnReply<trade.my_trade_list_res>(reply =>
        {
            MySearchTradeList = Learn(reply.trade_list, reply.trade_item_list, reply.trade_item_opt_list, true);
            cb?.Invoke();
        }));

    public void searchMyPurchaseTradeList(int page, Action? cb)
        => trade.my_purchase_trade_list(Server, page, OnReply<trade.my_purchase_trade_list_res>(reply =>
        {
            MyPurcahseTradeList = Learn(reply.trade_list, reply.trade_item_list, reply.trade_item_opt_list, false);
            if (page == 1)
                purchaseCnt = MyPurcahseTradeList.Count;
            cb?.Invoke();
        }));

    public void searchHistoryList(int page, string? key, Action? cb)
        => trade.trade_history_list(Server, page, key, OnReply<trade.trade_history_list_res>(reply =>
        {
            TradeHisotryList = Learn(reply.trade_list, reply.trade_item_list, reply.trade_item_opt_list, false);
            cb?.Invoke();
        }));

    public void searchMyHistoryList(int page, string? key, Action? cb)
        => trade.my_trade_history_list(Server, page, key, OnReply<trade.my_trade_history_list_res>(reply =>
        {
            MyTradeHisotryList = Learn(reply.trade_list, reply.trade_item_list, reply.trade_item_opt_list, false);
            cb?.Invoke();
        }));

    // Stores the items and sockets that belong to the listings, so that screens can look them up.
    List<rk.Trade> Learn(rk.Trade[]? listings, rk.TradeItem[]? items, rk.TradeItemOpt[]? slots, bool withRandomOptions)
    {
        foreach (var item in items ?? [])
        {
            SearchTradeItemDic[item.TRADE_ITEM_SEQ] = item;
            if (item.PARENT_SEQ == 0)
                SearchMainTradeItemDic[item.TRADE_SEQ] = item;
        }
        foreach (var listing in (slots ?? []).Where(slot => slot.SLOT_IDX >= 0).GroupBy(slot => slot.TRADE_SEQ))
            SearchTradeItemOptDic.TryAdd(listing.Key, [.. listing]);
        if (withRandomOptions)
            foreach (var listing in (slots ?? []).Where(slot => slot.SLOT_IDX < 0).GroupBy(slot => slot.TRADE_SEQ))
                SearchTradeItemRandOptDic.TryAdd(listing.Key, [.. listing]);
        return [.. listings ?? []];
    }

    public List<rk.Trade>? getTradeList() => SearchTradeList;
    public List<rk.Trade>? getMyTradeList() => MySearchTradeList;
    public List<rk.Trade>? getMyPurchaseTradeList() => MyPurcahseTradeList;
    public List<rk.Trade>? getTradeHistory() => TradeHisotryList;
    public List<rk.Trade>? getMyTradeHistory() => MyTradeHisotryList;

    /// <summary>Returns the item that is for sale in a listing. For an unknown listing, returns an empty
    /// record.</summary>
    public rk.TradeItem getMainTradeItem(long trade_seq) => SearchMainTradeItemDic.GetValueOrDefault(trade_seq) ?? new();
    public rk.TradeItem getTradeItemInfo(long trade_item_seq) => SearchTradeItemDic.GetValueOrDefault(trade_item_seq) ?? new();
    public List<rk.TradeItemOpt> getTradeItemOptionList(long trade_seq) => SearchTradeItemOptDic.GetValueOrDefault(trade_seq) ?? [];
    public List<rk.TradeItemOpt> getTradeItemRandOptionList(long trade_seq)
        => SearchTradeItemRandOptDic.GetValueOrDefault(trade_seq) ?? [];

    // --- Commands. Each is ignored while a previous call of the same command is still running.

    public void RegisterTradeItem(rk.Trade tradeInfo, Action? cb)
    {
        if (isDoingRegisterTradeItem)
            return;
        isDoingRegisterTradeItem = true;
        trade.register_trade_item(Server, tradeInfo.TRADE_ITEM_SEQ, tradeInfo.ITEM_CNT, tradeInfo.PRICE_ONE,
            OnCoveredReply<trade.register_trade_item_res>(reply =>
            {
                if (!reply.ret)
                    return;
                Reload(cb);
                SELECTED_TRADE_REGISTER_ITEM = null;
                onMyTradeItemUpdate.Raise();
                VLLogUtil.SendTradeRegisterLog(tradeInfo.TRADE_ITEM_IDX, tradeInfo.ITEM_CNT, tradeInfo.PRICE_ALL);
            }, ended: () => isDoingRegisterTradeItem = false));
    }

    /// <summary>Buys a listing. The item stays in the purchase list until the player collects it.</summary>
    public void buyTradeItem(rk.Trade tradeInfo, Action? cb)
    {
        if (isDoingBuyTradeItem)
            return;
        isDoingBuyTradeItem = true;
        var closeOffer = PopupManager.CloserOfFront();
        var take = OnCoveredReply<trade.buy_trade_item_res>(_ =>
        {
            purchaseCnt++;
            cb?.Invoke();
            onMyTradeItemUpdate.Raise();
            VLLogUtil.SendTradePurchaseLog(tradeInfo.TRADE_ITEM_IDX, tradeInfo.ITEM_CNT, tradeInfo.PRICE_ALL);
        }, ended: () => isDoingBuyTradeItem = false);
        trade.buy_trade_item(Server, tradeInfo.TRADE_SEQ, (reply, error) =>
        {
            // Somebody else has bought the listing, or it was withdrawn or has expired.
            if (error?.ErrorCode is RkErrors.ERR_CODE_TRADE_ALREADY_SELLED or RkErrors.ERR_CODE_TRADE_NO_ITEM
                or RkErrors.ERR_CODE_TRADE_KEEP_TIME_OVER)
            {
                closeOffer();
                onMyTradeItemUpdate.Raise();
            }
            take(reply, error);
        });
    }

    public void cancelMyTradeItem(long trade_seq, Action? cb)
    {
        if (isDoingCancelTradeItem)
            return;
        isDoingCancelTradeItem = true;
        var close = PopupManager.CloserOfFront();
        MainDataManager.StartLoading(true, false);
        trade.cancel_trade_item(Server, trade_seq, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isDoingCancelTradeItem = false;
            if (error != null)
            {
                close();
                // The item returns to the hero who listed it, who may not be the current one.
                if (!TellBagIsFull(error, ListedBy(getMainTradeItem(trade_seq))))
                    return;
                onMyTradeItemUpdate.Raise();
            }
            else if (reply.ret)
            {
                Reload(cb);
                onMyTradeItemUpdate.Raise();
            }
        });
    }

    public void getTradeItem(long trade_seq, Action? cb)
    {
        if (isDoingGetTradeItem)
            return;
        isDoingGetTradeItem = true;
        MainDataManager.StartLoading(true, false);
        trade.get_trade_item(Server, trade_seq, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isDoingGetTradeItem = false;
            if (error != null)
                TellBagIsFull(error, MainHero?.HERO);
            else if (reply.ret)
            {
                Reload(cb);
                onMyTradeItemUpdate.Raise();
            }
        });
    }

    /// <summary>Returns the hero whose inventory contained the listed item; null if unknown.</summary>
    internal static rk.Hero? ListedBy(rk.TradeItem item)
        => item.INVEN_TYPE?.Split('_') is [_, var heroIdx, ..] && int.TryParse(heroIdx, out var idx)
            ? MainDataProvider.getHeroProvider()?.getInfo(idx) : null;

    // Tells the player about the error. If a hero's inventory is full, the message names the hero. Returns false if
    // that hero is unknown.
    static bool TellBagIsFull(APIError error, rk.Hero? hero)
    {
        if (error.ErrorCode != RkErrors.ERR_CODE_ITEM_NO_INVEN_SPACE)
        {
            MainDataManager.instance.OrNull()?.IsError(error);
            return true;
        }
        if (hero == null)
        {
            Log.Error("No Hero Info");
            return false;
        }
        var text = L.T("[영웅: _HERO_NAME_]의 " + RkErrors.ErrString[error.ErrorCode])!;
        PopupManager.showAlertPopup2(L.T("알림"), text.Replace("_HERO_NAME_", hero.HERO_NAME_S));
        return true;
    }

    // --- The market's limit of listings, and its commission

    static int TradeVip(string key)
        => MainDataProvider.getLevelStatProvider()?.getLevelStat("VIP", key, Server.userInfo?.VIP_LV ?? 0).VALUE ?? 0;

    internal static int TradeLimit => SettingProvider.GlobalSetting.TRADE_BASE_REGIST_CNT + TradeVip(TradeVipCount);

    public int GetTradeCommission(int count, int cost)
    {
        var percent = TradeVip(TradeVipPercent) is not 0 and var reduced ? reduced : SettingProvider.GlobalSetting.TRADE_BASE_COMMISION;
        return (int)Int128.Clamp((Int128)count * cost * percent / 100, int.MinValue, int.MaxValue);
    }

    /// <summary>Whether to show a red dot: the player has a new item that can be sold, and can still add a
    /// listing.</summary>
    public bool haveNewItemByTradable(string? tabtype) => (MySearchTradeList?.Count ?? 0) < TradeLimit
        && HasNew(slot => slot.USER_ITEM is { ITEM_IDX: not 0, TRADE_YN: "Y" } && (tabtype == "ALL" || slot.TAB_TYPE == tabtype));

    public List<rk.InvenSlot> getTradeInvenSlot() => [.. MainSlots.Where(slot => slot.ITEM.KEEP_TYPE == "ALL")];

    /// <summary>Returns the items that the player can offer for sale on the market. If the item data is outdated,
    /// reloads it and returns an empty list; the screen is redrawn after the reload.</summary>
    public List<rk.InvenSlot> getTradeInvenSlotListByType(string? tab_type) => ReloadIfStale(null) ? [] :
    [
        .. MainSlots.Where(slot => slot.TAB_TYPE == tab_type
            && slot.USER_ITEM is { ITEM_IDX: not 0, TRADE_YN: "Y", SETTING_TYPE: "NONE" }),
    ];
}
