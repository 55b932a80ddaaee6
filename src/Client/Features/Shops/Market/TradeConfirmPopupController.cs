namespace Larkfield;

/// <summary>The confirmation popup before an item is listed, withdrawn or bought. It shows the listing.</summary>
public class TradeConfirmPopupController : Component
{
    /// <summary>Called once, when the item has been listed, withdrawn or bought.</summary>
    [State] public Action? cb;

    static ItemDataManager Items => MainDataManager.itemMgr!;

    public void setCallBack(Action cb) => this.cb = cb;

    rk.Trade? Listing
    {
        get
        {
            if (!GetComponent<DataMapper>().Alive())
                Log.Error("No Data Mapper");
            return this.Bound<rk.Trade>();
        }
    }

    public void RegisterItem()
    {
        var close = PopupManager.CloserOfAll();
        if (Listing is { } listing)
            Items.RegisterTradeItem(listing, () => Finish(close, "상품이 정상적으로 등록되었습니다."));
    }

    public void CancelRegisterItem()
    {
        if (Listing is not { } listing)
            return;
        // Find out now from which hero's bag the item came. It may no longer be in the list when the reply arrives.
        var hero = ItemDataManager.ListedBy(Items.getMainTradeItem(listing.TRADE_SEQ));
        var close = PopupManager.CloserOfAll();
        Items.cancelMyTradeItem(listing.TRADE_SEQ, () =>
        {
            if (hero == null)
            {
                close();
                Log.Error("No Hero Info");
            }
            else if (hero.HERO_IDX == MainDataManager.unitMgr!.MAIN_UNIT?.HERO_IDX)
                Finish(close, "등록 취소한 상품이 인벤토리로 지급되었습니다.");
            else
            {
                close();
                PopupManager.showAlertPopup(L.T("다른 영웅 상품 등록 취소"), L.T("등록 취소한 상품은 [영웅 : _HERO_NAME_]의\n인벤토리로 지급되었습니다.")!
                    .Replace("_HERO_NAME_", hero.HERO_NAME_S));
                RunCallback();
            }
        });
    }

    public void BuyItem()
    {
        if (Listing is not { } listing || listing.ITEM is not { } item
            || !CostUtil.checkCostAndGo(item.TRADE_COST_TYPE, listing.BUYER_PRICE_ALL, closePopup: true, afterCloseAll: true))
            return;
        PopupManager.close(Object);
        if (item.OWN_HERO_IDX < 1 || item.OWN_HERO_IDX == MainDataManager.unitMgr!.getMainUnit().HERO_IDX)
            Buy();
        else
            PopupManager.showConfirmPopup(L.T("다른 영웅 전용 장비 구매"), L.T("[영웅 : _ITEM_HERO_NAME_]의 전용 장비입니다.\n구매하시겠습니까?")!
                .Replace("_ITEM_HERO_NAME_", item.OWNER_HERO_NAME), Buy);

        void Buy()
        {
            var close = PopupManager.CloserOfAll();
            Items.buyTradeItem(listing, () => Finish(close, "구매를 완료했습니다. 구매정산 탭에서 아이템을 획득할 수 있습니다."));
        }
    }

    void Finish(Action close, string news)
    {
        close();
        PopupManager.ToastAlert(L.T(news), "ToastAlertPopup", 2);
        RunCallback();
    }

    void RunCallback()
    {
        var callback = cb;
        cb = null;
        callback?.Invoke();
    }
}
