namespace Larkfield;

/// <summary>Provides names, descriptions and icons of currencies, checks whether the player can pay, and opens the
/// store if they can't.</summary>
public static class CostUtil
{
    internal const string StoreScene = "UI_Store", TopTabs = "MARKET", CashTab = "CASH_STORE";

    // Returns the type whose name, description and icon are shown for a currency. Hero experience shares those of
    // player experience.
    static string Code(string? type) => type == "HERO_EXP" ? "EXP" : type ?? "";
    static rk.UserResourceType? Row(string? type) => MainDataProvider.getUserResourceTypeProvider()?.getInfo(Code(type));
    static rk.UserResource? Balance(string? type) => MainDataManager.getUserInfoDataManager()?.getUserResource(type);

    public static string getCostTypeName(string? type) => L.T(Row(type)?.RESOURCE_NAME) ?? Code(type);
    public static string getCostDesc(string? type) => L.T(Row(type)?.DESC) ?? Code(type);
    public static string getCostSprite(string? type) => Row(type)?.SPRITE_NAME ?? "";

    /// <summary>Formats how much of a currency the player has. In `format`, {0} stands for this amount, and {1} for the
    /// most that a player can have.</summary>
    public static string getCostWithTotal(string? res_type, string format)
        => Balance(res_type) is { } held && Row(res_type) is { } row
        ? string.Format(format, held.ALL_AMT, row.MAX_VALUE) : string.Format(format, 0, 0);

    public static bool checkCost(string? res_type, long cost)
    {
        if (Balance(res_type) is { } held)
            return Covers(res_type, held.ALL_AMT, cost);
        Log.Error($"Invalid Resource Type - {res_type}");
        return false;
    }

    /// <summary>Whether the player's guild has enough gold to pay `cost`. `res_type` is only written to the
    /// log.</summary>
    public static bool checkGuildCost(string? res_type, int cost)
        => Covers(res_type, MainDataManager.getGuildDataManager()?.getUserGuild()?.GUILD_GLD ?? 0, cost);

    static bool Covers(string? res_type, long held, long cost)
    {
        if (held < cost)
            Log.Info($"checkCost [TYPE={res_type}, ALL_AMT={held}, COST={cost}, result=false]");
        return held >= cost;
    }

    /// <summary>Returns whether the player can pay. If not, tells the player and, if possible, offers to open the
    /// store. The callbacks run only if the player can't pay.</summary>
    public static bool checkCostAndGo(string? res_type, long cost, bool closePopup = false, bool afterCloseAll = false,
        Action? cb = null, Action? no_cb = null)
    {
        if (checkCost(res_type, cost))
            return true;
        if (closePopup)
            PopupManager.close();
        var name = getCostTypeName(res_type);
        if (getShopName(res_type) is not { Length: > 0 } shop)
        {
            var source = Row(res_type) == null ? "" : $"\n{getCostDesc(res_type)}";   // tells how to earn it
            PopupManager.showAlertPopup2(L.T("금액 부족"), rk.Texts.Fill("{0}이 부족합니다.", name) + source);
            cb?.Invoke();
            return false;
        }
        if (StoreCondition is { IS_OPEN: false, LOCKED_STRING_DP: { Length: > 0 } opening })
        {
            PopupManager.showAlertPopup2(L.T("금액 부족"), rk.Texts.Fill("{0}이 부족합니다.\n상점은 {1}", name, opening));
            return false;
        }
        var question = rk.Texts.Fill("{0}이 부족합니다.\n{0}을 구매하시겠습니까?", name);
        PopupManager.showConfirmPopup(L.T("비용 충전"), question, () =>
        {
            if (afterCloseAll)
                PopupManager.close(isAll: true);
            OpenShop(shop);
            cb?.Invoke();
        }, no_cb, "CostConfirmGoShopPopup");
        return false;
    }

    /// <summary>Returns the store's tab in which the player can buy this currency; empty if it isn't sold.</summary>
    public static string getShopName(string? res_type) => res_type switch
    {
        "GEM" => "STORE_GEM",
        "GM1" => "STORE_REDGEM",
        "GLD" => "STORE_GOLD",
        _ => "",
    };

    public static void OpenShop_GLD() => OpenShop("STORE_GOLD");
    public static void OpenShop_GEM() => OpenShop("STORE_GEM");
    public static void OpenShop_RGEM() => OpenShop("STORE_REDGEM");

    static void OpenShop(string shopTab)
    {
        if (shopTab == "STORE_GEM")
            Log.Error("SCENE NAME : " + MainSceneItem.peek_scene());
        LoadStore(CashTab, shopTab);
    }

    static rk.DisplayCondition? StoreCondition => MainDataProvider.getDisplayConditionProvider()?.getInfo("MAIN_STORE", 0);

    /// <summary>If the store isn't unlocked yet, shows a message and returns true.</summary>
    internal static bool TellIfStoreIsClosed() => DisplayConditionProvider.TellIfLocked(StoreCondition);

    /// <summary>Opens the store with these tabs selected. If the store is already open, only switches the
    /// tabs.</summary>
    internal static void LoadStore(string topTab, string shopTab)
    {
        if (TellIfStoreIsClosed())
            return;
        if (MainSceneItem.peek_scene() == StoreScene && World.Find("UI Root (Store)") is { } store)
        {
            SelectTabs(store.GetComponentsBelow<VLTabManager>(includeInactive: true), topTab, shopTab);
            return;
        }
        VLTabManager.setTabMenu(TopTabs, topTab);
        VLTabManager.setTabMenu(topTab, shopTab);
        MainSceneItem.OpenOnTop(StoreScene);
    }

    /// <summary>Selects tabs in a store that is already open.</summary>
    internal static void SelectTabs(List<VLTabManager> managers, string topTab, string shopTab)
    {
        foreach (var manager in managers)
            if (manager.tabGroup == TopTabs)
                manager.setTab2(topTab);
            else if (manager.tabGroup == topTab)
                manager.setTab2(shopTab);
    }
}
