/*
 * Turns answers from the server and the store into the data for a payment: PurchaseData for a new
 * order, ConsumeData for verified purchases and RemainData for unfinished ones. Each does its
 * reading in the constructor, and its getters return what was found. PurchaseData and ConsumeData
 * keep the server's text beside the parsed values and report a read fault through getResult, not
 * through an exception. There, 0 means success, -1 an empty answer and -999 an unreadable one,
 * while other codes come from the server. Callers should check it before they use the rest.
 */
using System.Globalization;
using System.Text.Json;

namespace HalvernS.IAP;

/// <summary>
/// These values are the JSON names themselves, and their casing follows no single pattern:
/// "StoreCD" stands beside "gameCode" and "Nation". Take a key from here instead of typing it.
/// IAPSku has its own names for product requests, such as "storeCd", which aren't interchangeable
/// with these.
/// </summary>
public static class ItemKeys
{
    public const string APP_ID = "applicationId", APP_NAME = "applicationName", APP_KEY = "applicationKey",
        USER_NAME = "userName", USER_ID = "userId", ITEM_ID = "itemId", PRODUCT_ID = "productId", PRODUCT_NAME = "productName",
        AMOUNT = "amount", ACCESS_TOKEN = "accessToken", URL_INFO = "urlInfo", NOTIFY_URL = "notifyUrl", SUCC_URL = "succUrl",
        ERROR_URL = "errorUrl", BASE_URL = "baseUrl", INIT_URL = "initUrl", IS_SCREEN_ORIENTATION_LANDSCAPE = "isLandscape",
        DEVICE_ID = "deviceId", CHNL_SITE_CD = "channelSiteCode", CHNL_SITE_ID = "channelSiteID", ACCOUNT_SEQ = "accountSeq",
        LOCALE = "locale", IS_FLASHBACK = "isFlashback", PLATFORM_CD = "platformCode", PLATFORM_ID = "platformId",
        STORE_CD = "StoreCD", NATION_CD = "Nation", COUNTRY_CD = "CountryCD", STATE_CD = "StateCD", LANG_CD = "Language",
        GAME_CD = "gameCode", CURRENCY_CD = "currencyCode", MODE_FLAG = "modeFlag", PAYLOAD = "payload", WORLD_ID = "worldId",
        PRODUCT_TYPE_CD = "productTypeCd", RESERVED = "reserved", IS_PURCHASE = "isPurchase", SERVER_RESP = "serverResponse";
}

/// <summary>The data for a payment, taken from the server's order. Contains a key and a token, so never log
/// it.</summary>
public sealed class PurchaseData
{
    const int Unreadable = -999;

    readonly string platformId, platformCode, serverResponse, urlInfo = "";
    /// <summary>
    /// Setters can replace these after the constructor has run, and toJSONString uses what they
    /// hold when it is called.
    /// </summary>
    string applicationId = "", accessToken = "", accountSeq, countryCode = "KR";
    readonly string applicationKey = "", productId = "", productTypeCd = "";
    readonly long transactionId;
    /// <summary>
    /// The result stays -1 if the server's text is null or empty, so a missing order isn't taken
    /// for an accepted one.
    /// </summary>
    readonly int amount, result = -1;

    public PurchaseData(string platformId, string platformCode, string? serverResponse)
    {
        // Known names become two-letter codes whatever their case, so "Band" gives "BA". Other
        // values keep their own case: "Guest" stays "Guest".
        this.platformCode = platformCode.ToLowerInvariant() switch
        {
            "kakao" => "KK",
            "halvern" => "HV",
            "facebook" => "FB",
            "band" => "BA",
            "afreeca" => "AF",
            _ => platformCode,
        };
        // The platform id also serves as the account number until setAccountSeq is called.
        this.platformId = accountSeq = platformId;
        this.serverResponse = serverResponse ?? "";
        if (this.serverResponse == "")
            return;
        try
        {
            var order = JSONParser.Parse(serverResponse);
            result = order.Int("resCode");
            // A refused order keeps the server's code in result, and its other fields aren't read.
            if (result != 0)
                return;
            transactionId = order.Long("transactionId");
            applicationId = order.Text(ItemKeys.APP_ID);
            amount = JSONParser.hasKey(order, ItemKeys.AMOUNT) ? order.Int(ItemKeys.AMOUNT) : 0;
            productId = order.Text(ItemKeys.PRODUCT_ID, "");
            applicationKey = order.Text(ItemKeys.APP_KEY, "");
            // "Etc01" has the last word on the amount: 1000 outside it and 900 inside give 900.
            // Its "strMac" is preferred to its "token" as the access token.
            if (JSONParser.hasKey(order, "Etc01"))
            {
                var more = order.GetProperty("Etc01");
                accessToken = JSONParser.hasKey(more, "strMac") ? more.Text("strMac") : more.Text("token", "");
                amount = more.Int(ItemKeys.AMOUNT);
            }
            productTypeCd = order.Text(ItemKeys.PRODUCT_TYPE_CD, "");
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            // log only the exception's type, because its message could contain a token
            EngineLog.Error($"A billing order can't be read: {e.GetType().Name}");
            // The result is already 0 if the fault came after "resCode" was read. Without this
            // line, toJSONString would return an order with fields missing.
            result = Unreadable;
        }
    }

    public int getResult() => result;
    public string getApplicationId() => applicationId;
    public long getTransactionId() => transactionId;
    public string getProductId() => productId;
    public string getPlatformCode() => platformCode;
    public string getPlatformId() => platformId;
    public string getAccountSeq() => accountSeq;
    public void setApplicationId(string id) => applicationId = id;
    public void setAccountSeq(string seq) => accountSeq = seq;
    public void setCountryCode(string code) => countryCode = code;
    public void setAccessToken(string token) => accessToken = token;

    /// <summary>Returns the order as JSON, or null if the server refused it.</summary>
    public string? toJSONString() => result != 0 ? null : JSONParser.Write((ItemKeys.APP_ID, applicationId),
        (ItemKeys.PRODUCT_ID, productId), (ItemKeys.ACCOUNT_SEQ, accountSeq), (ItemKeys.USER_ID, platformId),
        (ItemKeys.AMOUNT, amount), (ItemKeys.APP_KEY, applicationKey), (ItemKeys.ACCESS_TOKEN, accessToken),
        (ItemKeys.PLATFORM_CD, platformCode), (ItemKeys.PLATFORM_ID, platformId), (ItemKeys.SERVER_RESP, serverResponse),
        (ItemKeys.COUNTRY_CD, countryCode), (ItemKeys.URL_INFO, urlInfo), (ItemKeys.PRODUCT_TYPE_CD, productTypeCd));
}

/// <summary>The purchases that the game's server has verified. The app store then removes them from its list of
/// unfinished purchases.</summary>
public sealed class ConsumeData
{
    /// <summary>
    /// One entry of the server's "results". Its code concerns this transaction alone, unlike the
    /// "resCode" of the whole answer.
    /// </summary>
    public readonly record struct Result(long transactionId, int result);

    const int Unreadable = -999;

    /// <summary>
    /// Only the transaction id is set in these purchases; their other fields hold the defaults of
    /// Purchase.
    /// </summary>
    readonly List<Purchase> mPurchases = [];
    readonly bool isPurchase;
    readonly string? serverResponse;
    readonly int result;

    public ConsumeData(bool isPurchase, string? serverResponse)
    {
        (this.isPurchase, this.serverResponse) = (isPurchase, serverResponse);
        if (serverResponse == "")
        {
            result = -1;
            return;
        }
        JsonElement answer;
        try
        {
            answer = JSONParser.Parse(serverResponse);
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            result = Unreadable;
            return;
        }
        var code = ReadCode(answer);
        List<Result> results = [];
        // ReadResults must run before the loop, because it fills the list. If it fails, the
        // entries read before the fault stay in the list, while getResult reports -999 in place of
        // the server's code.
        result = ReadResults(answer, results) ? code : Unreadable;
        // With isPurchase true, a transaction is taken only if the whole answer has code 0 and its
        // own code passes IsOver: of 0, 1, 2 and 805, only 1 is dropped. With isPurchase false,
        // each transaction that could be read is taken, whatever the codes.
        foreach (var one in results.Where(one => code == 0 ? !isPurchase || IsOver(one.result) : !isPurchase))
        {
            var purchase = new Purchase();
            purchase.setTransactionId(one.transactionId);
            mPurchases.Add(purchase);
        }
    }

    static int ReadCode(JsonElement answer)
    {
        try
        {
            // An empty "resCode" counts as success.
            return answer.Text("resCode") is { Length: > 0 } code ? int.Parse(code, CultureInfo.InvariantCulture) : 0;
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            EngineLog.Error("A verification has no result: " + e.Message);
            return Unreadable;
        }
    }

    // Reads the server's results for the purchases that it has verified. Returns false if any result is unreadable.
    static bool ReadResults(JsonElement answer, List<Result> results)
    {
        try
        {
            // Entries with an empty id or an empty result are skipped and don't make the answer
            // unreadable.
            foreach (var element in answer.GetProperty("results").EnumerateArray())
                if (element.Text("transactionId") != "" & element.Text("result") != "")
                    results.Add(new(element.Long("transactionId"), element.Int("result")));
            return true;
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            EngineLog.Error("The results of a verification can't be read whole: " + e.Message);
            return false;
        }
    }

    /// <summary>
    /// In a pattern, `and` binds tighter than `or`, so this accepts 0, 2 and 800 to 810 inclusive,
    /// but not 799 or 811.
    /// </summary>
    static bool IsOver(int code) => code is 0 or 2 or >= 800 and <= 810;

    public int getResult() => result;
    public List<Purchase> getConsumeData() => mPurchases;

    /// <summary>
    /// Passes on the server's text as received, not the purchases selected from it.
    /// </summary>
    public string toJSONString() => JSONParser.Write((ItemKeys.IS_PURCHASE, isPurchase), (ItemKeys.SERVER_RESP, serverResponse));
}

/// <summary>The player's unfinished purchases from one store. Purchases from other stores are left out.</summary>
public sealed class RemainData
{
    readonly List<Purchase> mPurchases = [];
    readonly string storeType = "", applicationId = "";

    public RemainData(List<Purchase>? purchases)
    {
        // Null and an empty list both leave the store type, the application id and the purchases
        // empty.
        if (purchases is not [var first, ..])
            return;
        // The first purchase decides which store is meant. IAP supplies the type only if that
        // purchase has none.
        storeType = first.getStoreType() is { Length: > 0 } type ? type : IAP.getStoreType();
        applicationId = first.getApplicationId() is { Length: > 0 } id ? id : IAP.getApplicationId();
        // The match is exact and case-sensitive: of "OneStore", "AppStore" and "OneStore", the
        // first and third remain. FindAll builds a new list, so later additions to the caller's
        // list don't show here.
        mPurchases = purchases.FindAll(purchase => purchase.getStoreType() == storeType);
    }

    public string getStoreType() => storeType;
    public string getApplicationId() => applicationId;
    public List<Purchase> getRemainData() => mPurchases;
}
