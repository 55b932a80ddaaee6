namespace Larkfield;

/// <summary>Shows a listing, either as a slot in the market's lists or as a popup. Equipment has a popup of its
/// own.</summary>
public class TradeItemSlotController : Component
{
    /// <summary>The parent objects of the widgets that show the item, and of those that show its price and
    /// state.</summary>
    public SceneObject? ItemInfoLayer, TradeInfoLayer;
    public UIGrid? CrystalGrid;
    public string ChildKey = "MiniCrystalSlot", PopupName = "SellingTradeItemInfoPopup",
        EquipPopupName = "SellingTradeEquipItemInfoPopup", HistoryPopupName = "HistoryTradeItemInfoPopup",
        HistoryEquipPopupName = "HistoryTradeEquipItemInfoPopup",
        TradeCancelRegistConfirmPopupName = "TradeCancelRegistConfirmPopup", TradeBuyConfirmPopupName = "TradeBuyConfirmPopup";

    [State] public rk.Trade? trade_info;

    /// <summary>If this component belongs to a popup, the list entry from which the popup was opened. Otherwise
    /// null.</summary>
    [State] public SceneObject? tradeObj;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    public void setTradeObj(SceneObject go) => tradeObj = go;

    public void setTradeInfo(rk.Trade trade_info)
    {
        (this.trade_info, tradeObj) = (trade_info, null);
        ItemInfoLayer.Bind(Items.getMainTradeItem(trade_info.TRADE_SEQ).cloneUserItem());
        TradeInfoLayer.Bind(trade_info);
        TradeGrids.Fill(CrystalGrid, (ChildKey, Items.getTradeItemOptionList(trade_info.TRADE_SEQ)));
    }

    // --- Popups with the details of the market listing

    public void showSellingTradeInfoPopup()
    {
        if (trade_info?.IS_MY_SELLING_ITEM == true)
            PopupManager.ToastAlert(L.T("자신이 등록한 상품은 구매할 수 없습니다."), "ToastAlertPopup", 2);
        else
            showTradeInfoPopup();
    }

    public void showTradeInfoPopup() => Show(EquipPopupName, PopupName);
    public void showHistoryTradeInfoPopup() => Show(HistoryEquipPopupName, HistoryPopupName);

    void Show(string forEquipment, string forOthers)
    {
        if (trade_info is not { } listing)
            return;
        if (listing.ITEM?.IS_EQUIP_ITEM == true)
        {
            var details = PopupManager.showPopup(forEquipment).OrNull()?.GetComponent<SellingEquipInfoPopupController>();
            details.OrNull()?.setTradeInfo(listing);
            details.OrNull()?.setTradeObj(Object);
        }
        else
        {
            var details = PopupManager.showPopup(forOthers).OrNull()?.GetComponent<TradeItemSlotController>();
            details.OrNull()?.setTradeInfo(listing);
            details.OrNull()?.setTradeObj(Object);
        }
    }

    // --- Actions on the listing

    public void buyTradeItem() => TradeGrids.Confirm(TradeBuyConfirmPopupName, trade_info);
    public void showTradeCancelMsg() => TradeGrids.Confirm(TradeCancelRegistConfirmPopupName, trade_info);
    public void cancelTradeItem() => TradeGrids.Confirm(TradeCancelRegistConfirmPopupName, trade_info, isFirst: false);

    public void getTradeItem()
    {
        if (trade_info is { } listing)
            TradeGrids.Collect(listing);
    }
}
