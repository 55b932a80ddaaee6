namespace Larkfield;

/// <summary>A button for a booster item. A click asks the player whether to use the item.</summary>
public class BoostItemController : Component
{
    public void selectItem()
    {
        if (this.Bound<rk.Item>() is not { } row || PopupManager.showPopup("UseBoostItemPopup", isFirst: true) is not { } popup)
            return;
        popup.GetComponent<DataMapper>().OrNull()?.setData(row);
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(UseItem);
    }

    public void UseItem()
    {
        if (this.Bound<rk.Item>() is not { } row || MainDataManager.itemMgr is not { } items)
            return;
        if (items.getItemListByType(row.ITEM_TYPE_IDX).Find(owned => owned.ITEM_IDX == row.ITEM_IDX) is { } first)
        {
            items.useItem(first.ITEM_SEQ, PopupManager.CloserOfFront());
            return;
        }
        PopupManager.ToastAlert(L.T("사용할 수 있는 아이템이 없습니다."), "ToastAlertPopup", 2);
        PopupManager.close();
    }

    public void OpenShop_PVP_POINT() => CostUtil.LoadStore("STORE", "STORE_USEITEM");
}

/// <summary>Shows how many boosters of one kind the player has, what they do, and how long an active one still works. Binds
/// the item to this object, so that a `BoostItemController` on it can use the item.</summary>
public class BoosterOfferController : Component
{
    /// <summary>The kind of booster: "EXP" or "GOLD".</summary>
    public string Kind = "EXP";
    public Label? Held, Effect;
    public TimerController? TimeLeft;

    protected override void OnEnabled() => Show();

    public void Show()
    {
        if (MainDataManager.userInfoMgr is not { } player
            || MainDataProvider.getItemProvider()?.getInfoByItemType("POTION")
                .Find(row => row.USE_TYPE == Kind + "_POTION") is not { } booster)
            return;
        Object.Bind(booster);
        Held.OrNull()?.text = $"{booster.ITEM_NAME} · {player.GetBoosterCountText(Kind)}";
        Effect.OrNull()?.text = player.GetDescBuffValue(Kind, booster.COST_VALUE);
        player.LoadBoosterTime(Kind, seconds =>
        {
            if (seconds > 0)
                TimeLeft.OrNull()?.startTimer((float)seconds);
        });
    }
}
