/*
 * Holds one store purchase and converts it to and from the JSON that the server checks. A Purchase
 * is filled either from such JSON or from separate values, and afterwards only its transaction id
 * can change. Both ways of filling it take the SDK version from IAP, not from the caller. For
 * output, toJSONString sets up the stream and the writer and leaves the fields to toJSONWriter,
 * which can also add the purchase to a larger document. ConsumeData creates purchases of which it
 * sets only the id, and RemainData selects purchases by store.
 */
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace HalvernS.IAP;

/// <summary>
/// The store type, the application id and originSubsKey aren't part of this interface, so code that
/// needs them, such as RemainData, must hold a Purchase.
/// </summary>
public interface IPurchase
{
    long getTransactionId();
    void setTransactionId(long id);
    string getProductId();
    string getTransactionIdOnMarket();
    string getCurrencyCodeOnMarket();
    string getAmountMicrosOnMarket();
    string getIpaddr();
    string getPurchaseData();
    string getSignature();
    string getReceipt();
    string getPromoFlag();
    string getAdid();
    string getSdkVersion();
    string getPlatformId();
    string getHVDeviceKey();
    string toJSONString();
}

/// <summary>A purchase as reported by the store. The game's server verifies it from its JSON form.</summary>
public sealed class Purchase : IPurchase
{
    /// <summary>
    /// The id goes out under both "transactionId" and "tId", but only "transactionId" is read back.
    /// "sdkVer" is written and not read.
    /// </summary>
    const string KEY_TRANACTIONID = "transactionId", KEY_TID = "tId", KEY_STORE_TYPE = "storeType", KEY_APPID = "applicationId",
        KEY_ITEMID = "itemId", KEY_PRODUCTID = "productId", KEY_TRANACTIONID_ONMARKET = "marketTID",
        KEY_CURRENCY_CODE_ONMARKET = "currencyCodeOnMarket", KEY_AMOUNT_MICROS_ONMARKET = "amountMicrosOnMarket",
        KEY_IP_ADDR = "ipaddr", KEY_PURCHASEDATA = "purchaseData", KEY_RECEIPT = "receiptData", KEY_SIGNATURE = "signature",
        KEY_PROMO_FLAG = "promoFlag", KEY_ADID = "adid", KEY_SDK_VER = "sdkVer", KEY_PLATFORM_ID = "platformId",
        KEY_HVDEVICE_KEY = "hvDeviceKey", KEY_ORIGIN_SUBS_KEY = "originSubsKey";

    long transactionId;
    /// <summary>
    /// These values remain if the JSON is null or becomes unreadable before a field's turn: empty
    /// texts, and "N" for the promo flag.
    /// </summary>
    readonly string storeType = "", applicationId = "", productId = "", transactionIdOnMarket = "", currencyCodeOnMarket = "",
        amountMicrosOnMarket = "", ipaddr = "", purchaseData = "", receipt = "", signature = "", promoFlag = "N", adid = "",
        sdkVersion = "", platformId = "", hvDeviceKey = "", originSubsKey = "";

    public Purchase() { }

    public Purchase(string? json)
    {
        if (json == null)
            return;
        // The assignments run in order, so a fault keeps the values read before it and leaves the
        // later ones at their defaults. If "receiptData" fails, for instance, the signature is
        // kept but sdkVersion stays empty.
        try
        {
            var value = JSONParser.Parse(json);
            transactionId = value.Long(KEY_TRANACTIONID);
            storeType = value.Text(KEY_STORE_TYPE);
            applicationId = value.Text(KEY_APPID);
            // An empty "productId" is replaced by "itemId": "" and "gem10" give "gem10". The
            // result is later written under both keys.
            productId = value.Text(KEY_PRODUCTID) is { Length: > 0 } product ? product : value.Text(KEY_ITEMID, "");
            transactionIdOnMarket = value.Text(KEY_TRANACTIONID_ONMARKET);
            currencyCodeOnMarket = value.Text(KEY_CURRENCY_CODE_ONMARKET);
            amountMicrosOnMarket = value.Text(KEY_AMOUNT_MICROS_ONMARKET);
            ipaddr = value.Text(KEY_IP_ADDR) is { Length: > 0 } address ? address : "0.0.0.0";
            promoFlag = value.Text(KEY_PROMO_FLAG) is { Length: > 0 } flag ? flag : "N";
            purchaseData = value.Text(KEY_PURCHASEDATA);
            signature = value.Text(KEY_SIGNATURE);
            receipt = value.Text(KEY_RECEIPT);
            adid = value.Text(KEY_ADID);
            platformId = value.Text(KEY_PLATFORM_ID);
            hvDeviceKey = value.Text(KEY_HVDEVICE_KEY);
            // Names the SDK that runs now, even if the JSON carries another "sdkVer".
            sdkVersion = IAP.VERSION;
            originSubsKey = value.Text(KEY_ORIGIN_SUBS_KEY, "");
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            EngineLog.Error("A purchase can't be read whole: " + e.Message);
        }
    }

    /// <summary>
    /// Nearly all parameters are strings, so two swapped arguments still compile; note that the
    /// receipt comes before the signature. Null becomes the field's default, but an empty promo
    /// flag stays empty here, while the JSON constructor turns it into "N". originSubsKey isn't
    /// set, so toJSONWriter leaves it out.
    /// </summary>
    public Purchase(string? storeType, string? applicationId, long transactionId, string? productId,
        string? transactionIdOnMarket, string? purchaseData, string? receipt, string? signature, string? currencyCodeOnMarket,
        string? amountMicrosOnMarket, string? ipaddr, string? promoFlag, string? adid, string? platformId, string? hvDeviceKey)
    {
        this.transactionId = transactionId;
        this.storeType = storeType ?? "";
        this.applicationId = applicationId ?? "";
        this.productId = productId ?? "";
        this.transactionIdOnMarket = transactionIdOnMarket ?? "";
        this.purchaseData = purchaseData ?? "";
        this.receipt = receipt ?? "";
        this.signature = signature ?? "";
        this.currencyCodeOnMarket = currencyCodeOnMarket ?? "";
        this.amountMicrosOnMarket = amountMicrosOnMarket ?? "";
        this.ipaddr = ipaddr ?? "";
        this.promoFlag = promoFlag ?? "N";
        this.adid = adid ?? "";
        this.platformId = platformId ?? "";
        this.hvDeviceKey = hvDeviceKey ?? "";
        sdkVersion = IAP.VERSION;
    }

    public long getTransactionId() => transactionId;
    /// <summary>
    /// ConsumeData depends on this setter, because it starts from an empty purchase and knows only
    /// the id.
    /// </summary>
    public void setTransactionId(long id) => transactionId = id;
    public string getProductId() => productId;
    public string getTransactionIdOnMarket() => transactionIdOnMarket;
    public string getCurrencyCodeOnMarket() => currencyCodeOnMarket;
    public string getAmountMicrosOnMarket() => amountMicrosOnMarket;
    public string getIpaddr() => ipaddr;
    public string getPurchaseData() => purchaseData;
    public string getSignature() => signature;
    public string getReceipt() => receipt;
    public string getPromoFlag() => promoFlag;
    public string getAdid() => adid;
    public string getSdkVersion() => sdkVersion;
    public string getPlatformId() => platformId;
    public string getHVDeviceKey() => hvDeviceKey;
    public string getStoreType() => storeType;
    public string getApplicationId() => applicationId;
    public string getOriginSubsKey() => originSubsKey;

    public string toJSONString()
    {
        using var stream = new MemoryStream();
        using (var writer = new Utf8JsonWriter(stream, new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping }))
            toJSONWriter(writer);
        return System.Text.Encoding.UTF8.GetString(stream.ToArray());
    }

    /// <summary>Writes the purchase as JSON. The id is written as a string, because a floating-point number would lose
    /// digits.</summary>
    public void toJSONWriter(Utf8JsonWriter writer)
    {
        // The invariant culture makes the text independent of the device's settings. An id of 12
        // produces "transactionId":"12" and "tId":"12".
        var id = transactionId.ToString(CultureInfo.InvariantCulture);
        writer.WriteStartObject();
        foreach (var (key, value) in (ReadOnlySpan<(string, string)>)
        [
            (KEY_TRANACTIONID, id), (KEY_TID, id), (KEY_STORE_TYPE, storeType), (KEY_APPID, applicationId),
            (KEY_ITEMID, productId), (KEY_PRODUCTID, productId), (KEY_TRANACTIONID_ONMARKET, transactionIdOnMarket),
            (KEY_CURRENCY_CODE_ONMARKET, currencyCodeOnMarket), (KEY_AMOUNT_MICROS_ONMARKET, amountMicrosOnMarket),
            (KEY_IP_ADDR, ipaddr), (KEY_PURCHASEDATA, purchaseData), (KEY_SIGNATURE, signature), (KEY_RECEIPT, receipt),
            (KEY_PROMO_FLAG, promoFlag), (KEY_ADID, adid), (KEY_SDK_VER, sdkVersion), (KEY_PLATFORM_ID, platformId),
            (KEY_HVDEVICE_KEY, hvDeviceKey),
        ])
            writer.WriteString(key, value);
        // Only the JSON constructor can set this key. For other purchases it is absent from the
        // output, not empty.
        if (originSubsKey != "")
            writer.WriteString(KEY_ORIGIN_SUBS_KEY, originSubsKey);
        // Nothing is flushed here, so whoever created the writer must flush or dispose it.
        writer.WriteEndObject();
    }
}
