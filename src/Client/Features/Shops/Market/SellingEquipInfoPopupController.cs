namespace Larkfield;

/// <summary>The popup that shows a piece of equipment for sale on the market.</summary>
public class SellingEquipInfoPopupController : Component
{
    public UIGrid? OptionGrid, OrignalOptionGrid, RandomOptionGrid, SetEffectGrid, SetEffectGrid_Rune, CrystalGrid;
    public SceneObject? ItemInfoLayer, TradeInfoLayer;
    public string OptionSlotName = "ItemOptionSlot", ExtraOptionSlotName = "ItemExtraOptionSlot",
        RandomOptionSlotName = "ItemRandOptSlot", SetEffectSlotName = "SetEffectSlot", CrystalKey = "TradeItemInfoCrystalSlot",
        TradeCancelRegistConfirmPopupName = "TradeCancelRegistConfirmPopup", TradeBuyConfirmPopupName = "TradeBuyConfirmPopup";

    [State] public rk.Trade? trade_info;
    [State] public rk.UserItem? userItem;
    [State] public SceneObject? tradeObj;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    List<rk.TradeItemOpt> RandomOptions => Items.getTradeItemRandOptionList(trade_info?.TRADE_SEQ ?? 0);

    public void setTradeObj(SceneObject go) => tradeObj = go;

    public void setTradeInfo(rk.Trade trade)
    {
        (trade_info, tradeObj) = (trade, null);
        ItemInfoLayer.Bind(Items.getMainTradeItem(trade.TRADE_SEQ).cloneUserItem());
        TradeInfoLayer.Bind(trade);
        Init();
        drawOpt();
    }

    public void Init()
    {
        userItem = ItemInfoLayer.OrNull()?.Transform.Bound<rk.UserItem>();
        drawStat();
    }

    public void drawStat()
    {
        if (RandomOptionSlotName == "")
            RandomOptionSlotName = OptionSlotName;
        TradeGrids.Fill(OptionGrid, [.. OwnOptions, (RandomOptionSlotName, RandomOptions)]);
        drawOrignalOptionGrid();
        if (RandomOptionGrid.Alive())
            drawOpt();
        drawSetEffectGrid(SetEffectGrid);
        drawSetEffectGrid(SetEffectGrid_Rune);
    }

    (string, IEnumerable<object>?)[] OwnOptions
    {
        get
        {
            if (ExtraOptionSlotName == "")
                ExtraOptionSlotName = OptionSlotName;
            return [(OptionSlotName, userItem?.ORIGINAL_OPTIONS), (ExtraOptionSlotName, userItem?.EXTRA_OPTIONS)];
        }
    }

    public void drawOrignalOptionGrid() => TradeGrids.Fill(OrignalOptionGrid, OwnOptions);

    public void drawOpt()
    {
        TradeGrids.Fill(CrystalGrid, (CrystalKey, Items.getTradeItemOptionList(trade_info?.TRADE_SEQ ?? 0)));
        TradeGrids.Fill(RandomOptionGrid, (RandomOptionSlotName, RandomOptions));
    }

    public void drawSetEffectGrid(UIGrid? target) => TradeGrids.Fill(target, (SetEffectSlotName, userItem?.Row.SET_EFFECT_LIST));

    /// <summary>Shows the random options of an item that the player owns.</summary>
    public void drawRandomOptionGrid() => TradeGrids.Fill(RandomOptionGrid,
        (RandomOptionSlotName, Items.getItemRandomOptionList(userItem?.ITEM_SEQ ?? 0)));

    public void buyTradeItem() => TradeGrids.Confirm(TradeBuyConfirmPopupName, trade_info);
    public void cancelTradeItem() => TradeGrids.Confirm(TradeCancelRegistConfirmPopupName, trade_info);

    public void getTradeItem()
    {
        if (trade_info is { } listing)
            TradeGrids.Collect(listing);
    }
}
