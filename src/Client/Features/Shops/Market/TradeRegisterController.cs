namespace Larkfield;

/// <summary>The page for listing an item on the market. Shows the items that can be listed, and count and price of the
/// selected one.</summary>
public class TradeRegisterController : Component
{
    public SceneObject? TradeItemLayer, TradeEquipItemLayer, EmptyLayer;
    public Label? ItemCountLabel;

    /// <summary>The inventory tabs.</summary>
    public VLTabManager? stm;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    protected override void OnEnabled() => SetEmptyLayer();

    public void showTradeEquipItemLayer(rk.UserItem userItem)
    {
        if (Choose(TradeEquipItemLayer, userItem))
            TradeEquipItemLayer.OrNull()?.GetComponent<TradeEquipInfoPopoupController>().OrNull()?.Init();
    }

    public void showTradeItemLayer(rk.UserItem userItem)
    {
        if (Choose(TradeItemLayer, userItem))
            TradeItemLayer.OrNull()?.GetComponent<TradeInfoPopoupController>().OrNull()?.Init();
    }

    bool Choose(SceneObject? layer, rk.UserItem userItem)
    {
        var isChosen = SetTradeData(layer, userItem);
        if (isChosen)
            Show(layer);
        else
            SetEmptyLayer();
        return isChosen;
    }

    public void SetEmptyLayer()
    {
        Show(EmptyLayer);
        Items.SELECTED_TRADE_REGISTER_ITEM = null;
    }

    void Show(SceneObject? shown)
    {
        foreach (var layer in (SceneObject?[])[EmptyLayer, TradeItemLayer, TradeEquipItemLayer])
            layer.OrNull()?.SetActive(ReferenceEquals(layer, shown));
    }

    /// <summary>Selects the item to offer on the market. Returns false if it was already selected.</summary>
    public bool SetTradeData(SceneObject? go, rk.UserItem userItem)
    {
        if (userItem.IS_SELECTED_TRADE_REGISTER_ITEM)
            return false;
        if (go.OrNull()?.GetComponent<DataMapper>() is not { } mapper || !mapper.Alive())
        {
            Log.Error("no data mapper");
            return false;
        }
        mapper.setData(userItem);
        Items.SELECTED_TRADE_REGISTER_ITEM = userItem;
        return true;
    }

    public void SetItemCount()
        => ItemCountLabel.OrNull()?.text = $"{Items.getTradeInvenSlotListByType(stm.OrNull()?.now_tabKey).Count}";
}

/// <summary>Attached to each slot in the list of items that the player can offer on the market. Opens the panel for the
/// price.</summary>
public class TradePopupOpener : Component
{
    public void showTradePopup()
    {
        if (GetComponentAbove<TradeListController>() is not { } liCtrl || !liCtrl.Alive()
            || GetComponentAbove<TradeRegisterController>() is not { } regCtrl || !regCtrl.Alive()
            || !liCtrl.CheckRegist() || !GetComponent<DataMapper>().Alive())
            return;
        if (this.Bound<rk.UserItem>() is { } ui)
        {
            if (ui.Row.ITEM_IDX == 0)
                Log.Error("ui.ITEM IS NULL");
            else if (ui.Row.ITEM_CATEGORY2 is "EQUIP" or "COLLECTION")
                regCtrl.showTradeEquipItemLayer(ui);
            return;
        }
        if (this.Bound<rk.InvenSlot>() is not { ITEM.ITEM_IDX: not 0 } slot)
        {
            Log.Error("showTradePopup Failed");
            return;
        }
        if (slot.USER_ITEM is not { ITEM_SEQ: not 0 } owned)
            return;
        if (slot.ITEM.ITEM_CATEGORY2 is "EQUIP" or "COLLECTION")
            regCtrl.showTradeEquipItemLayer(owned);
        else
            regCtrl.showTradeItemLayer(owned);
    }
}

/// <summary>Shows the items that the player can offer on the market, unless he already has the maximum number of offers
/// there.</summary>
[UnusedHere]
public class TradeRegistChecker : Component
{
    public SceneObject? ItemLayer;
    public TradeListController? tradeListCtrl;

    protected override void OnCreated() => ItemLayer.OrNull()?.SetActive(false);

    public void CheckRegist()
    {
        if (tradeListCtrl.OrNull()?.CheckRegist() == true)
            ItemLayer.OrNull()?.SetActive(true);
    }
}
