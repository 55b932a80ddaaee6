namespace Larkfield;

/// <summary>The card of a product sold for real money.</summary>
public class CashProductInfoController : Component
{
    /// <summary>The names of the confirmation popups: `BuyPopupFlatrate` for passes with daily rewards,
    /// `BuyPopupNormal` for all other products.</summary>
    public string BuyPopupNormal = "", BuyPopupFlatrate = "";
    public TimerController? Timer;
    [State] public DataMapper? dm;

    /// <summary>The product for which the player has pressed this card's buy button. Null again after the
    /// purchase.</summary>
    [State] public rk.CashProduct? purchasedPrd;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();
    protected override void OnEnabled() => CheckFree();

    public void CheckFree()
    {
        if (dm.Alive())
            LimitClock.Show(Timer, Product?.TRY_CNT_IDX ?? 0, Product?.TryRow, Product?.Counter);
    }

    /// <summary>Puts the product back on sale when its purchase limit begins anew.</summary>
    public void UpdateTryCount()
    {
        if (Product is { TRY_CNT_IDX: not 0 and var counter })
            MainDataManager.tryCntMgr?.LoadTryCount(counter, false, () =>
            {
                dm.OrNull()?.reloadData();
                CheckFree();
            }, null);
    }

    rk.CashProduct? Product => dm.OrNull()?.getData<rk.CashProduct>();

    public void BuyCashProduct()
    {
        // Ignores clicks on a pass that the player already has.
        if (dm.Alive() && Product is not { USER_PAYMENT_SEQ: not 0 })
            CashProductPurchase.Ask(purchasedPrd = Product,
                purchasedPrd?.PRODUCT_TYPE == "FLATRATE" ? BuyPopupFlatrate : BuyPopupNormal, Buy);
    }

    /// <summary>Shows the steps of a level package: the hero levels at which this product gives rewards.</summary>
    public void OpenSteps()
    {
        if (Product is { } package)
            MainDataManager.getCashProductDataManager()?.PopLevelupPackage(package.CASH_PRODUCT_SEQ);
    }

    void Buy() => MainDataManager.getCashProductDataManager()?.BuyCashProduct(purchasedPrd!);

    /// <summary>Reloads the product list after a purchase, to show what can still be bought.</summary>
    public void PurchaseEvent()
    {
        if (purchasedPrd == null)
            return;
        var type = purchasedPrd.PRODUCT_TYPE is "PACKAGE" or "LV" ? "PACKAGE,LV" : purchasedPrd.PRODUCT_TYPE;
        purchasedPrd = null;
        var isNeedUserPayment = GetComponent<CashProductFlatrateInfoController>().OrNull()?.IsNeedUserPayment == true;
        MainDataManager.getCashProductDataManager()?.loadCashProductList(type, isNeedUserPayment);
        if (type == "FLATRATE")
            MainDataManager.Fire("CHECK_NEW_EVENT2");
    }
}

static class CashProductPurchase
{
    /// <summary>Asks the player to confirm a purchase. Confirming doesn't close the popup; the purchase does that
    /// later.</summary>
    public static void Ask(rk.CashProduct? product, string popupName, Action buy)
    {
        if (product == null)
        {
            PopupManager.showAlertPopup(L.T("상품 구매"), L.T("상품을 불러오는 중 오류가 발생했습니다."));
            return;
        }
        if (product.IsSoldOut)
        {
            PopupManager.close();
            CashProductDataManager.TellLimit();
            return;
        }
        if (PopupManager.showPopup(popupName, isFirst: true) is not { } popup)
            return;
        popup.GetComponent<DataMapper>().OrNull()?.setData(product);
        popup.GetComponent<PopupConfirmHandler>().OrNull()?.setOKNoClose(buy);
    }
}

/// <summary>Shows how to cancel a purchase and get a refund.</summary>
public class CashPopupController : Component
{
    public string popup_name = "CashProductRefundInfoPopup";
    public SceneObject? PaymentWithWithdrawText, PaymentWithoutWithdrawText;
    public string? msgText = "";

    protected override void OnEnabled()
    {
        var applies = KeyValueStore.GetText("WITHDRAW_TEXT_YN", "Y") == "Y";
        if (PaymentWithWithdrawText.Alive())
            PaymentWithWithdrawText.SetActive(applies);
        if (PaymentWithoutWithdrawText.Alive())
            PaymentWithoutWithdrawText.SetActive(!applies);
    }

    protected override void OnStarted()
        => msgText = MainDataProvider.getTypeInfoProvider()?.getTypeInfoName("DT_REFUND_TEXT")?.Replace("\\n", "\n");

    public void OpenCashRefundInfoPopup()
        => PopupManager.showPopup(popup_name, isFirst: true).OrNull()?.GetComponent<NormalAlertMsg>().OrNull()
            ?.setInfo(L.T("청약철회 규정 문구"), msgText);
}

/// <summary>Logs which tab of the store the player opens.</summary>
public class HVLogController : Component
{
    public void SetLog(SceneObject go)
    {
        if (go.GetComponent<VLTabManager>() is { } tabs)
            VLLogUtil.SendStoreEntranceLog(tabs.tabGroup, tabs.now_tabKey);
    }
}
