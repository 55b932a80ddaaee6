using Larkfield;

namespace rk;

public partial class Trade
{
    static long PlayerSeq => Session.vsession?.userInfo?.USER_SEQ ?? 0;

    public Item? ITEM => MainDataProvider.getItemProvider()?.getInfo(TRADE_ITEM_IDX);

    /// <summary>The item that is offered on the market, if it is still in this player's inventory.</summary>
    public Item? TRADE_ITEM => MainDataManager.itemMgr?.getUserItemInfo(TRADE_ITEM_SEQ)?.Row;
    public string PRICE_ONE_DP => $"{PRICE_ALL / Math.Max(1, ITEM_CNT)}";
    public int MY_PRICE_ALL => int.CreateSaturating((long)ITEM_CNT * PRICE_ONE);
    public int BUYER_PRICE_ALL => PRICE_ALL;

    public bool IS_MY_BUY_ITEM => BUYER_STATUS is "BUYED" or "FINISHED" && BUYER_USER_SEQ == PlayerSeq;
    public bool IS_MY_SELLING_ITEM => STATUS == "SELLING" && SELLER_USER_SEQ == PlayerSeq;
    public bool IS_SELLING_ITEM => STATUS == "SELLING" && SELLER_USER_SEQ != PlayerSeq;

    public string FORMAT_B_AT => $"{U_AT:yyyy-MM-dd}";
    public string REGISTER_TIME_OUT_DATE
        => $"{C_AT.AddDays(SettingProvider.GlobalSetting.TRADE_REGISTER_KEEP_TIME):yyyy-MM-dd HH:mm}";
    public int TRADE_REGIST_COMMISSION => MainDataManager.itemMgr?.GetTradeCommission(ITEM_CNT, PRICE_ONE) ?? 0;

    // --- Display texts

    /// <summary>The count as text. Empty for a single item.</summary>
    public string COUNT_DP => ITEM_CNT > 1 ? $"x{Texts.Number(ITEM_CNT)}" : "";
    public string UNIT_PRICE_DP => ITEM_CNT > 1 ? Texts.Fill("하나에 {0}", Texts.Number(PRICE_ONE)) : "";
    public string COST_SPRITE => CostUtil.getCostSprite(ITEM?.TRADE_COST_TYPE);

    /// <summary>The amount that the seller receives after the commission.</summary>
    public int PROCEEDS => MY_PRICE_ALL - TRADE_REGIST_COMMISSION;

    /// <summary>Tells the player after how many days an unsold item is returned by mail.</summary>
    public string KEPT_DP => Texts.Fill("{0}일 안에 팔리지 않으면 우편함으로 돌아옵니다.", SettingProvider.GlobalSetting.TRADE_REGISTER_KEEP_TIME);

    /// <summary>The note in the item's row of the list, for example who sells the item or when it was sold.</summary>
    public string NOTE_DP => STATUS == "SELLING"
        ? SELLER_USER_SEQ == PlayerSeq ? Texts.Fill("{0}까지", REGISTER_TIME_OUT_DATE) : SELLER_USER_NAME ?? ""
        : $"{(SELLER_USER_SEQ == PlayerSeq ? L.T("판매") : BUYER_USER_SEQ == PlayerSeq ? L.T("구매") : SELLER_USER_NAME)} · {FORMAT_B_AT}";
}

public partial class TradeItem
{
    /// <summary>Creates a `UserItem` for widgets that display owned items. It has no ITEM_SEQ, so it isn't mistaken for
    /// an item of the player.</summary>
    public UserItem cloneUserItem() => new()
    {
        USER_SEQ = USER_SEQ, ITEM_IDX = ITEM_IDX, ITEM_TYPE_IDX = ITEM_TYPE_IDX, ITEM_CNT = ITEM_CNT,
        OWNER_UNIT_SEQ = OWNER_UNIT_SEQ, PARENT_SEQ = PARENT_SEQ, BOUNDED = BOUNDED, LEVEL = LEVEL, LEVEL_EXP = LEVEL_EXP,
        TIER = TIER, MAX_TIER = MAX_TIER, USED_YN = USED_YN, C_AT = C_AT, CREATE_TYPE = CREATE_TYPE, CREATE_KEY = CREATE_KEY,
        DELETED = DELETED, INVEN_TYPE = INVEN_TYPE, STACK_TYPE = STACK_TYPE, ITEM_EQUIP_SCORE = ITEM_EQUIP_SCORE,
    };
}

public partial class TradeItemOpt
{
    public string NO_CRYTAL_SPRITE => UserItemOpt.FrameOf(SLOT_CONDITION);

    /// <summary>The item in this socket of an item on the market. An empty record if the socket is empty.</summary>
    public TradeItem OPTION_ITEM => OPT_ITEM_SEQ == 0 ? new() : MainDataManager.itemMgr?.getTradeItemInfo(OPT_ITEM_SEQ) ?? new();
    public Item? ITEM => MainDataProvider.getItemProvider()?.getInfo(OPTION_ITEM.ITEM_IDX);
}

/// <summary>The data of a button that sorts the items offered on the market.</summary>
public class OrderNode
{
    public string ORDER_TARGET = "", ORDER_TYPE = "ASC";
    public bool IS_SELECTED;

    /// <summary>The arrow that shows the current sort direction.</summary>
    public string ARROW_SPRITE => !IS_SELECTED ? "" : ORDER_TYPE == "DESC" ? "ArrowDown" : "ArrowUp";
}

/// <summary>The data of a page button. Pages are counted from 1.</summary>
public class PageNum
{
    public int PAGE;
    public bool SELECTED;
}
