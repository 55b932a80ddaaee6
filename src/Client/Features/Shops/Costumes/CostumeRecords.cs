using Larkfield;

namespace rk;

// Display properties of an item for the costume shop.
public partial class Item
{
    /// <summary>The shop's product that contains this item; null if the shop doesn't sell it.</summary>
    public Product? COSTUME_PRODUCT => MainDataProvider.getMarketProvider()?.getMarketInfo("STYLE_SHOP") is not { } market ? null
        : MainDataProvider.getProductProvider()?.getListByMarket(market.MARKET_IDX)
            ?.Find(product => product.SINGLE_PRODUCT_REWARD is { REWARD_TYPE: "ITEM" } reward && reward.REWARD_VALUE == ITEM_IDX);
}

public partial class UserItem
{
    /// <summary>The sprite shown in the shop: a portrait for pets and mounts, for clothes a picture of them on the
    /// current hero, otherwise the item's icon.</summary>
    public string COSTUME_PICTURE
    {
        get
        {
            var hero = MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX is > 0 and var own ? own
                // A new player has no hero yet, so use the one that he is looking at.
                : MainDataManager.itemMgr?.SELECTED_HERO_IDX_IN_STYLE_SHOP;
            var onHero = $"{Row.ITEM_SPRITE}{hero}";
            return Row.ITEM_TYPE is "PET" or "RIDE" ? $"BustFace{Row.USE_IDX}"
                : Larkfield.Engine.Atlas.Default.OrNull()?.Find(onHero) != null ? onHero : Row.ITEM_SPRITE ?? "";
        }
    }

    /// <summary>Returns the player's own copy of the costume, or null.</summary>
    internal static UserItem? OwnedCostume(int itemIdx)
        => Manager?.getUserItemListByItemIdx(itemIdx)?.Find(owned => owned.INVEN_TYPE == ItemDataManager.CollectionBag);

    /// <summary>The state of a costume: "WORN", "OWNED", "SOLD" if the shop sells it, or empty.</summary>
    public string COSTUME_STATE => OwnedCostume(ITEM_IDX) is { } owned
        ? owned.SETTING_IDX_LIST?.Contains(ItemDataManager.CollectionSetting) == true ? "WORN" : "OWNED"
        : Row.COSTUME_PRODUCT != null ? "SOLD" : "";

    /// <summary>The text below a costume: its price or, if it can't be bought, the reason.</summary>
    public string COSTUME_NOTE => COSTUME_STATE switch
    {
        "WORN" => Texts.Fill(Row.ITEM_TYPE switch { "RIDE" => "타는 중", "PET" => "함께하는 중", _ => "입는 중" }),
        "OWNED" => Texts.Fill("컬렉션에 있음"),
        "SOLD" => Texts.Number(Row.COSTUME_PRODUCT!.PAYMENT_VALUE),
        _ => Texts.Fill("비매품"),
    };

    public string COSTUME_BUY_TEXT => Texts.Fill("{0} 구매", Texts.Number(Row.COSTUME_PRODUCT?.PAYMENT_VALUE ?? 0));
    public string COSTUME_COST_SPRITE => COSTUME_STATE == "SOLD" ? CostUtil.getCostSprite(Row.COSTUME_PRODUCT!.PAYMENT_TYPE) : "";
}
