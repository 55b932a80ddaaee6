using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Larkfield;

using Fields = Dictionary<string, object?>;

/// <summary>Sends logs to the publisher, each with a numeric type and named fields, and events to the social
/// network.</summary>
public static class VLLogUtil
{
    static string world_id = "";

    public static int GetOSCode()
    {
        Log.Info("GetOSCode: Android");
        return 1;
    }

    public static string GetDateTime() => Clock.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
    public static string PCSeq() => (Player?.USER_SEQ ?? 0).ToString(CultureInfo.InvariantCulture);

    static rk.UserInfo? Player
        => MainDataManager.instance.Alive() ? MainDataManager.getUserInfoDataManager()?.getUserInfo() : null;

    public static string GetWorldId() => world_id;
    public static void SetWorldId(string wid) => world_id = wid;

    /// <summary>Returns default values for the information about the player's device that the client sends at login.
    /// Used if the publisher's SDK doesn't provide it.</summary>
    public static string GetTempCommonLog()
    {
        (string Key, string Value)[] fields =
        [
            ("I_CountryCD", "KR"), ("I_PID", SDKManager.GetPID()), ("I_TID", "UNIT_TID"), ("I_GameVersion", "0.9.6"),
            ("I_UDID", "UNIT_TID"),
            ("I_PlatformADID", ""), ("I_City", "11"), ("I_World", world_id), ("I_Region", "GLOBAL"),
            ("I_JoinedCountryCode", "KR"), ("I_OS", "3"),
            ("I_DeviceOSVersion", "5.6.2"), ("I_DeviceModel", "MOTIVE"), ("I_TimeZone", "+09:00"),
            ("I_LanguageCD", "ko_KR"), ("I_SDKVersion", "4.1.4.4"),
            ("I_ChannelType", "100"), ("I_ConnectIP", ""), ("I_GameCode", "ardent"), ("I_HVMarket", "googleplay"),
        ];
        // Escapes the values, because they include an id that the player may have typed.
        return $"{{{string.Join(',', fields.Select(f => $"\"{f.Key}\": {HalvernS.Internal.Utils.ToJson(f.Value)}"))}}}";
    }

    /// <summary>Returns an id that identifies the connection in logs. It is a hash of the connection's cookie, because
    /// anyone who reads the cookie itself could hijack the session.</summary>
    public static string GetSessionId()
    {
        if (MainDataManager.instance.Alive() && MainDataManager.GetSocketManager() is { } socket)
            return BitConverter.ToUInt64(SHA256.HashData(Encoding.ASCII.GetBytes(socket.GetCookie())))
                .ToString(CultureInfo.InvariantCulture);
        Log.Error("MainDataManager not ready!");
        return "";
    }

    public static void SetBaseUserInfo(out Fields dic)
    {
        dic = new() { ["Now"] = GetDateTime(), ["SessionId"] = GetSessionId() };
        if (!MainDataManager.instance.Alive())
            return;
        var user = Player ?? new();
        var hero = MainDataManager.getUnitDataManager()?.getMainUnit() ?? new();
        dic["UserSeq"] = user.USER_SEQ;
        dic["GuildSeq"] = user.GUILD_SEQ;
        dic["HeroIdx"] = hero.HERO_IDX;
        dic["HeroLevel"] = hero.LEVEL;
        dic["AwStoneLevel"] = hero.STONE_LV;
        dic["VipLevel"] = user.VIP_LV;
        dic["MainQuestIdx"] = MainDataManager.getQuestDataManager()?.getMaxMainQuestList().QUEST_IDX ?? 0;
        dic["BattlePower"] = hero.BATTLE_POWER;
    }

    // --- Logs to the publisher

    public static void SendLogToHalvern(int logid, int detailid, string? pseq, Fields dictionary)
        => HalvernS.Log.SendGameLog(logid, detailid, string.IsNullOrEmpty(pseq) ? PCSeq() : pseq, dictionary);

    public static void SendLogToHalvern(int logid, int detailid, string? pseq, string json)
        => HalvernS.Log.SendGameLog(logid, detailid, pseq, VLJson.ToObject<Fields>(json));

    static void SendWithBase(int logid, int detailid, params ReadOnlySpan<(string Name, string? Value)> fields)
    {
        SetBaseUserInfo(out var dic);
        foreach (var (name, value) in fields)
            dic[name] = value;
        SendLogToHalvern(logid, detailid, PCSeq(), dic);
    }

    public static void SendTutorialLog(int logId, int logDetailId, string skip_state, string tutorial_name)
        => SendWithBase(logId, logDetailId, ("SkipState", skip_state), ("TutorialName", tutorial_name));

    public static void SendStoreEntranceLog(string main_type, string sub_type)
        => SendWithBase(2, 4, ("MainStore", main_type), ("SubStore", sub_type));

    public static void SendCashPurchaseLog(string market, string currencyType, string payAmount, string buyProductIdx,
        string itemId, string itemType, string tId, string marketTId)
    {
        SendWithBase(2, 1, ("Market", market), ("CurrencyType", currencyType), ("PayAmount", payAmount),
            ("BuyProductIdx", buyProductIdx),
            ("IAPItemID", itemId), ("IAPItemType", itemType), ("TID", tId), ("MarketTID", marketTId));
        SendEventOfHero("BUY_PRODUCT", ("PRODUCT_IDX", itemId));
    }

    // --- Reporting purchases and the player's progress to the social network

    public static void SendBuyProductLog(int product_idx) => SendEventOfHero("BUY_PRODUCT", ("PRODUCT_IDX", product_idx));
    public static void SendLevelupLog(int level, int hero_idx)
        => SendEvent("HERO_LEVEL_UP", ("HERO_IDX", hero_idx), ("LEVEL", level));
    public static void SendAchievementDoneLog(int achieve_idx) => SendEvent("ACHIEVEMENT_DONE", ("ACHIEVEMENT_IDX", achieve_idx));
    public static void SendCollectionDoneLog(int achieve_idx) => SendEvent("COLLECTION_DONE", ("ACHIEVEMENT_IDX", achieve_idx));
    public static void SendQuestDoneLog(int quest_seq) => SendEvent("QUEST_DONE", ("QUEST_SEQ", quest_seq));
    public static void SendVIPLevelupLog(int vip_level) => SendEvent("VIP_LEVEL_UP", ("VIP_LEVEL", vip_level));
    public static void SendGetMythicItemLog(int item_idx, string route)
        => SendEvent("GET_MYTHIC_ITEM", ("ITEM_IDX", item_idx), ("ROUTE", route));
    public static void SendGetMaxTierItemLog(int item_idx, string route)
        => SendEvent("GET_MAX_TIER_ITEM", ("ITEM_IDX", item_idx), ("ROUTE", route));
    public static void SendTradeRegisterLog(int item_idx, int item_cnt, int priceAll)
        => SendEvent("TRADE_REGISTER", ("ITEM_IDX", item_idx), ("ITEM_CNT", item_cnt), ("PRICE_ALL", priceAll));
    public static void SendTradePurchaseLog(int item_idx, int item_cnt, int priceAll)
        => SendEvent("TRADE_PURCHASE", ("ITEM_IDX", item_idx), ("ITEM_CNT", item_cnt), ("PRICE_ALL", priceAll));

    /// <summary>Reports that a new player has reached a step between the first start and entering the game.</summary>
    public static void SendCheckFunnelLog(string status) => SendEvent(status);

    static void SendEventOfHero(string name, params ReadOnlySpan<(string, object?)> parameters)
    {
        if (SDKManager.instance.OrNull()?.vlNativeMgr.Alive() != true)
            return;
        if (MainDataManager.getUnitDataManager()?.MAIN_UNIT == null)
            Log.Error("No Main Unit");
        else
            SendEvent(name, parameters);
    }

    static void SendEvent(string name, params ReadOnlySpan<(string Name, object? Value)> parameters)
    {
        if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is not { } device)
            return;
        var dic = new Fields();
        foreach (var (key, value) in parameters)
            dic[key] = value;
        device.FBLogEvent(name, 0, dic);
    }
}

[UnusedHere]
public static class HalvernLog
{
    public static void SendLog(int logid, int detailid, int worldId, long userSeq, Fields logDataDic)
        => HalvernS.Log.SendGameLog(logid, detailid, userSeq.ToString(CultureInfo.InvariantCulture), logDataDic);

    public static void halvernSendGameLog(string logParam) { }
}
