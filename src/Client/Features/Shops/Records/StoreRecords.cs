using Larkfield;

namespace rk;

/// <summary>A tab of the store (table MARKET).</summary>
public class Market
{
    public int MARKET_IDX;
    public string? MARKET_TYPE, GROUP, MARKET;
}

/// <summary>A product sold for in-game currency (table PRODUCT).</summary>
public partial class Product
{
    public int PRODUCT_IDX;
    public string? PRODUCT_SPRITE, TITLE, SUB_TITLE;
    public int MARKET_IDX;
    public string? PAYMENT_TYPE;
    public int PAYMENT_VALUE;
    public string? ITEM_ID;
    public int ORDER;
    public string? TEXT;
    public int TRY_CNT_IDX;
    public string? FREE_SUMMON;
    public int MAX_TIER, CHECK_VALUE;
}

/// <summary>A possible result of a summon (table GACHA).</summary>
public class Gacha
{
    public int GACHA_SEQ, GACHA_IDX, HERO_IDX;
    public string? RESULT_TYPE;
    public int RESULT_VALUE, RESULT_CNT, WEIGHT;
    public string? DELETED_YN;
}

/// <summary>A kind of summon, that is, a random item draw.</summary>
public class GachaType
{
    public int GACHA_SEQ, GACHA_IDX;
    public string? TITLE, DESCRIPTION;
    public int GRADE;
    public string? RESULT_TYPE;
}

/// <summary>A banner in the store, and the tab that it opens.</summary>
public class StoreBannerInfo
{
    public int SEQ;
    public string? BANNER_URL, MAIN_TAB_NAME, SUB_TAB_NAME;
    public int DP_ORDER;
    public string? TARGET_WORLD_ID;
    public DateTime START_AT, END_AT;
    public string? OPEN_YN;
}

/// <summary>A product sold for real money. If it is a pass that the player has bought, also tells how many days are
/// left.</summary>
public partial class CashProduct
{
    public int CASH_PRODUCT_SEQ;
    public string? PRODUCT_ID, PRODUCT_TYPE, APPLY_TYPE, OS, PRODUCT_SPRITE, TITLE, SUB_TITLE, PAYMENT_TYPE;
    public float PAYMENT_VALUE;
    public string? PAYMENT_TYPE_SPRITE;
    public int CASH_REWARD_SEQ, FLATRATE_DAY, FLATRATE_CASH_REWARD_SEQ, ORDER;
    public string? TEXT;
    public int TRY_CNT_IDX;
    public string? DISPLAY_YN;
    public int SUBSTITUTE_CASH_PRODUCT_SEQ;
    public long USER_PAYMENT_SEQ;
    public int IS_RECEIVABLE;
    public string? LAST_RECEIVABLE_DATE;
    public int LEFT_DAYS;

    public CashProduct Copy() => (CashProduct)MemberwiseClone();
}

/// <summary>One step of a level package. The buyer of the package can collect this step's reward once one of his heroes
/// has reached level `VAL`.</summary>
public class CASH_PRODUCT_VAL
{
    public int CASH_PRODUCT_SEQ, VAL, CASH_REWARD_SEQ;
    public string? TITLE, SUB_TITLE, PRODUCT_SPRITE, STATUS;

    /// <summary>Tells the player what he must do first to get the reward: buy the package, or reach the
    /// level.</summary>
    public string LOCKED_DP => Texts.Fill(MainDataManager.getCashProductDataManager()?.GetIsPay() == true ? "아직" : "구매하면 받기");
}

/// <summary>A real-money purchase by the player.</summary>
public class USER_PAYMENT
{
    public long USER_PAYMENT_SEQ, USER_SEQ, UNIT_SEQ;
    public int CASH_PRODUCT_SEQ, CASH_REWARD_SEQ, FLATRATE_DAY, FLATRATE_CASH_REWARD_SEQ;
    public string? TRANSACTION_ID, CANCEL_YN;
    public DateTime C_AT, CANCEL_AT;
    public int IS_RECEIVABLE;
    public string? LAST_RECEIVABLE_DATE;
    public int LEFT_DAYS;
    public string? TODAY;
}

/// <summary>A listing on the market between players.</summary>
public partial class Trade
{
    public long TRADE_SEQ, SELLER_USER_SEQ;
    public string? SELLER_USER_NAME;
    public long BUYER_USER_SEQ;
    public int TRADE_ITEM_IDX;
    public long TRADE_ITEM_SEQ;
    public int ITEM_CNT, PRICE_ONE, PRICE_ALL;
    public string? STATUS, BUYER_STATUS;
    public DateTime C_AT, U_AT, B_AT;
    public int BUILDUP, GRADE, MAX_TIER;
    public string? EXPIRE_YN, ITEM_TYPE;
}

/// <summary>A listed item, or a crystal in one of its sockets. A snapshot from the time of listing.</summary>
public partial class TradeItem
{
    public long TRADE_ITEM_SEQ, TRADE_SEQ, USER_SEQ;
    public int ITEM_IDX, ITEM_TYPE_IDX, ITEM_GRADE, ITEM_CNT;
    public long OWNER_UNIT_SEQ, PARENT_SEQ;
    public string? BOUNDED;
    public int BUILDUP, MAX_BUILDUP, LEVEL, LEVEL_EXP, TIER, MAX_TIER;
    public string? USED_YN;
    public DateTime C_AT;
    public string? CREATE_TYPE;
    public long CREATE_KEY;
    public string? DELETED;
    public DateTime D_AT;
    public string? DELETED_TYPE;
    public int DELETED_KEY;
    public string? INVEN_TYPE, STACK_TYPE;
    public DateTime STATUS_AT;
    public int ITEM_EQUIP_SCORE;
}

/// <summary>A socket or a random option of a listed item. Sockets have a SLOT_IDX of 0 or more, random options a
/// negative one.</summary>
public partial class TradeItemOpt
{
    public long OPT_SEQ, TRADE_SEQ, TRADE_ITEM_SEQ, USER_SEQ;
    public int SLOT_IDX;
    public string? SLOT_CONDITION;
    public long OPT_ITEM_SEQ;
    public string? DELETED;
    public DateTime U_AT;
}
