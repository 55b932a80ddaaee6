/*
 * Builds the request for a product list and holds the products that are read from JSON. SkuData
 * collects the request's values through its constructor and setters, and its toJSONString writes
 * them. Sku has the fields and JSON names common to both product types; IAPSku and IAPSkuCustom
 * call its ReadShared first and then read their own fields. The JSON constructors hand their
 * reading steps to JSONParser.Fill, and the order of these steps decides which fields are already
 * set if one of them throws. PurchaseStartData is read in the same way, but isn't a product.
 */
using System.Globalization;

namespace HalvernS.IAP;

/// <summary>The stores whose product lists can be requested, named as in the requests.</summary>
public enum StoreType
{
    /// <summary>
    /// SkuData sends a member's name as text, so renaming a member changes the request. The order
    /// of the members doesn't affect it.
    /// </summary>
    Dummy, GooglePlay, AppStore, OneStore, GalaxyStore, AmazonStore, SteamStore, WebStore, PhoneBill, CreditCard, GiftCard, Coupon,
}

/// <summary>A request for the products that a store sells.</summary>
public sealed class SkuData(string? storeType, string? gameCode, string? platformId)
{
    /// <summary>
    /// The store type and the platform id start from the constructor's parameters and can be
    /// replaced. The game code is used straight from its parameter and has no setter, so it is
    /// fixed for each request.
    /// </summary>
    string? storeType = storeType, platformId = platformId, nationCode = "", languageCode = "";
    /// <summary>
    /// Unless a setter changes them, each request asks for kind "D" from the source "store".
    /// </summary>
    string kindType = IAPSku.KIND_TYPE_DEFAULT, source = IAPSku.SKU_SOURCE_STORE;
    readonly string worldId = "";

    public void setStoreType(string? type) => storeType = type;
    /// <summary>
    /// StoreType.OneStore is kept as "OneStore". The overload for text also accepts names that the
    /// enum lacks.
    /// </summary>
    public void setStoreType(StoreType type) => storeType = type.ToString();
    public void setPlatformId(string? id) => platformId = id;
    public void setNationCode(string? code) => nationCode = code;
    public void setLanguageCode(string? code) => languageCode = code;
    public void setKindType(string kind) => kindType = kind;
    public void setSource(string where) => source = where;

    /// <summary>
    /// The game code, the source and the kind are always passed on, while the other fields are left
    /// out if they are null or empty. For example, new SkuData("OneStore", "g1", null) gives
    /// gameCode "g1", source "store", kindType "D" and storeCd "OneStore", but no "userKey".
    /// </summary>
    public string toJSONString()
    {
        (string, string?)[] optional =
        [
            (IAPSku.PARAM_STORE_CD, storeType), (IAPSku.PARAM_PLATFORM_ID, platformId), (IAPSku.PARAM_NATION_CD, nationCode),
            (IAPSku.PARAM_LANG_CD, languageCode), (IAPSku.PARAM_WORLD_ID, worldId),
        ];
        return JSONParser.Write(
        [
            (IAPSku.PARAM_GAME_CD, gameCode), (IAPSku.PARAM_SKU_SOURCE, source), (IAPSku.PARAM_KIND_TYPE, kindType),
            .. optional.Where(field => !string.IsNullOrEmpty(field.Item2)).Select(field => (field.Item1, (object?)field.Item2)),
        ]);
    }
}

/// <summary>
/// The item type isn't part of this interface; only Sku and its subclasses offer it.
/// </summary>
public interface ISku
{
    string getItemId();
    string getProductId();
    string getAmount();
    string getCurrencyCd();
    string getCurrencySymbol();
    string getDispAmount();
    string getDispName();
    string getDispNote();
    string getDsntRate();
    string getImgUrl();
    string getSource();
    void setItemId(string value);
    void setProductId(string value);
    void setAmount(string value);
    void setCurrencyCd(string value);
    void setCurrencySymbol(string value);
    void setDispAmount(string value);
    void setDispName(string value);
    void setDispNote(string value);
    void setDsntRate(string value);
    void setImgUrl(string value);
    void setSource(string value);
}

/// <summary>The fields that all product records share, with their JSON keys.</summary>
public abstract class Sku : ISku
{
    /// <summary>
    /// The names of the constants and of the fields don't match: PARAM_PRODUCT_ID fills itemId, and
    /// PARAM_MARKET_ID fills productId.
    /// </summary>
    public const string PARAM_PRODUCT_ID = "PRODUCT_NO", PARAM_MARKET_ID = "STORE_PRODUCT_NO", PARAM_AMOUNT = "AMOUNT",
        PARAM_CURRENCY_CD = "CURRENCY_CD", PARAM_CURRENCY_SMB = "CURRENCY_SYMBOL", PARAM_DISP_AMOUNT = "DISP_AMOUNT",
        PARAM_DISP_NAME = "PRODUCT_NAME", PARAM_DISP_NOTE = "PRODUCT_NOTE", PARAM_IMG_URL = "IMG_URL",
        PARAM_DSNT_RATE = "DISCOUNT_RATE", PARAM_REWARD_ITEM = "REWARD_ITEM", PARAM_PRODUCT_TYPE_CD = "PRODUCT_TYPE_CD",
        PARAM_SOURCE = "SOURCE";

    /// <summary>
    /// These can't be readonly, because the setters and the subclasses' lambdas assign them.
    /// Amounts and rates stay as text, so neither rounding nor the device's culture can change
    /// them.
    /// </summary>
    protected string itemId = "", productId = "", amount = "", currencyCd = "", currencySymbol = "", dispAmount = "",
        dispName = "", dispNote = "", dsntRate = "", imgUrl = "", source = "", itemType = "";

    /// <summary>
    /// A "PRODUCT_NO" of "101" and a "STORE_PRODUCT_NO" of "gem_10" give itemId "101" and productId
    /// "gem_10". The source isn't read here: IAPSku reads it itself, and in IAPSkuCustom it stays
    /// empty until setSource is called.
    /// </summary>
    protected void ReadShared(System.Text.Json.JsonElement sku)
    {
        itemId = sku.Text(PARAM_PRODUCT_ID);
        productId = sku.Text(PARAM_MARKET_ID);
        amount = sku.Text(PARAM_AMOUNT);
        currencyCd = sku.Text(PARAM_CURRENCY_CD);
        currencySymbol = sku.Text(PARAM_CURRENCY_SMB);
        dispAmount = sku.Text(PARAM_DISP_AMOUNT);
        dispName = sku.Text(PARAM_DISP_NAME);
        dispNote = sku.Text(PARAM_DISP_NOTE);
        dsntRate = sku.Text(PARAM_DSNT_RATE);
        imgUrl = sku.Text(PARAM_IMG_URL);
        itemType = sku.Text(PARAM_PRODUCT_TYPE_CD);
    }

    public string getItemId() => itemId;
    public string getProductId() => productId;
    public string getAmount() => amount;
    public string getCurrencyCd() => currencyCd;
    public string getCurrencySymbol() => currencySymbol;
    public string getDispAmount() => dispAmount;
    public string getDispName() => dispName;
    public string getDispNote() => dispNote;
    public string getDsntRate() => dsntRate;
    public string getImgUrl() => imgUrl;
    public string getSource() => source;
    public string getItemType() => itemType;
    public void setItemId(string value) => itemId = value;
    public void setProductId(string value) => productId = value;
    public void setAmount(string value) => amount = value;
    public void setCurrencyCd(string value) => currencyCd = value;
    public void setCurrencySymbol(string value) => currencySymbol = value;
    public void setDispAmount(string value) => dispAmount = value;
    public void setDispName(string value) => dispName = value;
    public void setDispNote(string value) => dispNote = value;
    public void setDsntRate(string value) => dsntRate = value;
    public void setImgUrl(string value) => imgUrl = value;
    public void setSource(string value) => source = value;
    public void setItemType(string value) => itemType = value;
}

/// <summary>A product in the store's list. `itemId` is the publisher's id, `productId` the store's.</summary>
public sealed class IAPSku : Sku
{
    public sealed record Reward(string itemId, string itemName);

    /// <summary>
    /// The first two are keys inside each entry of the reward array. SkuData takes the names for
    /// its request from the others, and there the platform id travels as "userKey".
    /// </summary>
    public const string PARAM_REWARD_ITEM_ID = "ITEMID", PARAM_REWARD_ITEM_NAME = "ITEMNAME", PARAM_GAME_CD = "gameCode",
        PARAM_PLATFORM_ID = "userKey", PARAM_STORE_CD = "storeCd", PARAM_KIND_TYPE = "kindType", PARAM_NATION_CD = "nationCd",
        PARAM_LANG_CD = "languageCd", PARAM_WORLD_ID = "worldId", PARAM_EXPIRE_HOUR = "expireHour",
        PARAM_SKU_SOURCE = "source", PARAM_USE_VERSION = "useVer", PARAM_GROUP_CD = "groupCode", KIND_TYPE_DEFAULT = "D",
        KIND_TYPE_CUSTOM = "C", SKU_SOURCE_HALVERN = "halvern", SKU_SOURCE_STORE = "store";

    /// <summary>
    /// The initializer runs before the constructor's body, so the lambda can add to the list at
    /// once, and a product without rewards has an empty list.
    /// </summary>
    List<Reward> rewards = [];

    public IAPSku() { }

    public IAPSku(string? json) => JSONParser.Fill(json, sku =>
    {
        ReadShared(sku);
        source = sku.Text(PARAM_SOURCE);
        // GetProperty throws if the product has no reward key. This step comes last, so the shared
        // fields and the source are set by then.
        foreach (var reward in sku.GetProperty(PARAM_REWARD_ITEM).EnumerateArray())
            rewards.Add(new(reward.Text(PARAM_REWARD_ITEM_ID), reward.Text(PARAM_REWARD_ITEM_NAME)));
    });

    /// <summary>
    /// The item type isn't among the parameters and stays empty until setItemType is called.
    /// </summary>
    public IAPSku(string itemId, string productId, string amount, string currencyCd, string currencySymbol, string dispAmount,
        string dispName, string dispNote, string dsntRate, string imgUrl, string source, List<Reward> rewards)
    {
        (this.itemId, this.productId, this.amount, this.currencyCd) = (itemId, productId, amount, currencyCd);
        (this.currencySymbol, this.dispAmount, this.dispName) = (currencySymbol, dispAmount, dispName);
        (this.dispNote, this.dsntRate, this.imgUrl, this.source) = (dispNote, dsntRate, imgUrl, source);
        // Keeps the caller's own list, not a copy, so later changes to it show in this product.
        // getRewards hands out the same list.
        this.rewards = rewards;
    }

    public List<Reward> getRewards() => rewards;
    public void setRewards(List<Reward> list) => rewards = list;
}

/// <summary>A product in the publisher's list, with additional texts and marks for its display in the shop.</summary>
public sealed class IAPSkuCustom : Sku
{
    public const string PARAM_DISP_DECO = "PRODUCT_DECO", PARAM_DISP_DESC = "PRODUCT_DESC", PARAM_BOLD_FLAG = "BOLD_FLAG",
        PARAM_MARK_CD = "MARK_CD", PARAM_SCORE = "SCORE";

    /// <summary>
    /// Here the rewards are one text, while IAPSku splits the same "REWARD_ITEM" key into a list of
    /// Reward.
    /// </summary>
    string dispDeco = "", dispDesc = "", boldFlag = "", markCd = "", rewards = "";
    float score;

    public IAPSkuCustom() { }

    public IAPSkuCustom(string? json) => JSONParser.Fill(json, sku =>
    {
        ReadShared(sku);
        dispDeco = sku.Text(PARAM_DISP_DECO);
        dispDesc = sku.Text(PARAM_DISP_DESC);
        boldFlag = sku.Text(PARAM_BOLD_FLAG);
        markCd = sku.Text(PARAM_MARK_CD);
        rewards = sku.Text(PARAM_REWARD_ITEM);
        // The invariant culture reads "4.5" as 4.5 even where a comma is the decimal sign. Parse
        // throws on empty or non-numeric text; because the score comes last, the other fields are
        // set by then and the score stays 0.
        score = float.Parse(sku.Text(PARAM_SCORE), CultureInfo.InvariantCulture);
    });

    public string getDispDeco() => dispDeco;
    public string getDispDesc() => dispDesc;
    public string getBoldFlag() => boldFlag;
    public string getMarkCd() => markCd;
    public string getRewards() => rewards;
    public float getScore() => score;
    public void setRewards(string value) => rewards = value;
    public void setScore(float value) => score = value;
}

/// <summary>A purchase that the player started in the store itself, outside the game.</summary>
public sealed class PurchaseStartData
{
    /// <summary>
    /// These can't be readonly, because C# doesn't let a lambda assign readonly fields, even inside
    /// a constructor.
    /// </summary>
    string itemId = "", reserved = "";

    public PurchaseStartData(string? json) => JSONParser.Fill(json, start =>
    {
        itemId = start.Text(ItemKeys.ITEM_ID);
        reserved = start.Text(ItemKeys.RESERVED, "");
    });

    public string getItemId() => itemId;
    public string getReserved() => reserved;
    /// <summary>
    /// Uses the same two keys that the constructor reads, and passes on "reserved" even if it is
    /// empty.
    /// </summary>
    public string toJSONString() => JSONParser.Write((ItemKeys.ITEM_ID, itemId), (ItemKeys.RESERVED, reserved));
}
