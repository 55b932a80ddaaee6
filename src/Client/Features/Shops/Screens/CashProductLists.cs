using System.Collections;

namespace Larkfield;

/// <summary>Loads the real-money products of the selected store tab.</summary>
public class CashProductListController : Component
{
    [State] public string productTab = "";
    [State] public string? productType;

    public void SetActiveProductTab(string tab)
    {
        if (!Object.ActiveInHierarchy)
            return;
        productTab = tab;
        productType = tab switch
        {
            "STORE_GEM" => "NORMAL",
            "STORE_PACKAGE_I" => "PACKAGE,LV",
            "STORE_FLATRATE" => "FLATRATE",
            "STORE_STOREKIT" => "STOREKIT",
            _ => null,
        };
        loadCashProductList();
    }

    public void loadCashProductList()
    {
        if (productType != null)
            MainDataManager.getCashProductDataManager()?.loadCashProductList(productType, false);
    }
}

/// <summary>Each time its screen is shown, requests the delivery of products that the player has paid for but not
/// received.</summary>
public class CashProductGetRemainTxController : Component
{
    public SceneObject? StoreKit;

    protected override void OnEnabled()
    {
        if (SDKManager.instance.OrNull() is { } host && host.halvernMgr.Alive() && host.halvernIapMgr.Alive())
            MainDataManager.getCashProductDataManager()?.ExecGetRemainTransactions(
                CashProductDataManager.GetRemainTransactionCallType.AUTO);
    }

    protected override void OnDestroyed() => MainDataManager.getCashProductDataManager()?.clearCashProductList();

    public void ActiveStoreKit()
    {
        if (StoreKit.Alive())
            StoreKit.SetActive(OptionController.StoreKitEnabled);
    }
}

/// <summary>Loads the list of passes (products that give rewards every day) and the player's state of each.</summary>
public class CashProductFlatrateListController : Component
{
    // The server may begin the new day a moment later than the client's clock, so wait for so many seconds longer.
    const int Margin = 2;

    protected override void OnEnabled() => StartRoutine(FollowDays());

    // Loads the list again when a new day begins while it is open.
    static IEnumerator FollowDays()
    {
        while (true)
        {
            MainDataManager.getCashProductDataManager()?.loadCashProductFlatrateList(true);
            var newDay = TimerUtil.GetResetAt("DAILY_5").AddSeconds(Margin);
            do
                yield return new WaitSeconds(1);
            while (TimerUtil.getServerZoneTime() < newDay);
        }
    }
}

/// <summary>The buttons for buying a pass, which is a product with daily rewards, and for collecting today's
/// reward.</summary>
public class CashProductFlatrateInfoController : Component
{
    public bool IsNeedUserPayment;
    public SceneObject? BuyDesc, NoneBuyDesc, btnBuy, btnDisabled, btnReceive, btnComplete;

    /// <summary>Shows the one button that fits the state of the pass.</summary>
    protected override void OnEnabled()
    {
        SceneObject?[] buttons = [btnBuy, btnDisabled, btnReceive, btnComplete];
        Show(null);
        if (this.Bound<rk.CashProduct>() is not { } pass)
            return;
        var isHeld = pass.USER_PAYMENT_SEQ != 0;
        var isUsedUp = pass is { TRY_CNT_IDX: > 0, TryRow: { } limit, Counter: { } used } && used.CNT >= limit.CNT;
        Show(isHeld ? pass.IS_RECEIVABLE >= 1 ? btnReceive : btnComplete : isUsedUp ? btnDisabled : btnBuy);
        if (BuyDesc.Alive())
            BuyDesc.SetActive(isHeld);
        if (NoneBuyDesc.Alive())
            NoneBuyDesc.SetActive(!isHeld);

        void Show(SceneObject? only)
        {
            foreach (var button in buttons)
                if (button.Alive())
                    button.SetActive(ReferenceEquals(button, only));
        }
    }

    public void ReceiveFlatrate()
    {
        if (this.Bound<rk.CashProduct>() is { } pass)
            MainDataManager.getCashProductDataManager()?.SupplyPaymentFlatRate(pass.USER_PAYMENT_SEQ);
    }
}

/// <summary>The page of a level package, a product that gives rewards when the hero reaches certain levels.</summary>
public class CashProductLevelupListController : Component
{
    public SceneObject? goBtnBuy, goBtnDisable;
    public Sprite? paymentTypeSprite;
    public string BuyPopup = "";
    public DataMapper? dm;
    [State] public int cashProductSeq;
    [State] public rk.CashProduct? purchasedPrd;

    static CashProductDataManager? Manager => MainDataManager.getCashProductDataManager();

    protected override void OnEnabled()
    {
        cashProductSeq = Manager?.GetPopLevelupPackageCashProductSeq() ?? 0;
        load();
    }

    public void load()
    {
        if (cashProductSeq != 0)
            Manager?.LoadSuppliedUserPaymentLv(cashProductSeq);
    }

    /// <summary>Shows the button for buying the level package or, if the player has already bought it, a disabled
    /// one.</summary>
    public void SetBtns()
    {
        var package = Manager?.GetValCashProduct();
        dm.OrNull()?.setData(package);
        var isThere = package is { CASH_PRODUCT_SEQ: not 0 };
        if (isThere && paymentTypeSprite.Alive())
            paymentTypeSprite.spriteName = package!.PAYMENT_RES_SPRITE ?? "";
        Show(goBtnBuy, isThere && !Manager!.GetIsPay());
        Show(goBtnDisable, isThere && Manager!.GetIsPay());
    }

    static void Show(SceneObject? button, bool isShown)
    {
        if (button.Alive())
            button.SetActive(isShown);
    }

    public void BuyCashProduct()
    {
        if (dm.Alive())
            CashProductPurchase.Ask(purchasedPrd = dm.getData<rk.CashProduct>(), BuyPopup, () =>
            {
                Show(goBtnBuy, false);
                Manager?.BuyCashProduct(purchasedPrd!, null, () => Show(goBtnBuy, true));
            });
    }

    public void PurchaseEvent()
    {
        if (purchasedPrd == null)
            return;
        load();
        purchasedPrd = null;
    }
}

/// <summary>A reward of a level package, which the player can claim when the hero reaches a certain level.</summary>
public class CashProductLevelupInfoController : Component
{
    public SceneObject? goBtnReceive, goBtnComplete;
    [State] public DataMapper? dm;

    protected override void OnCreated() => dm = GetComponent<DataMapper>();

    public void SupplyUserPaymentLv()
    {
        if (dm.OrNull()?.getData<rk.CASH_PRODUCT_VAL>() is not { } step)
            return;
        MainDataManager.getCashProductDataManager()?.SupplyUserPaymentLv(step.CASH_PRODUCT_SEQ, step.VAL, () =>
        {
            if (goBtnReceive.Alive())
                goBtnReceive.SetActive(false);
            if (goBtnComplete.Alive())
                goBtnComplete.SetActive(true);
            step.STATUS = "COMPLETE";
        });
    }
}

/// <summary>A popup with the rewards that the player has just received from a pass or a level package.</summary>
public class CashProductItemReceivePopupController : Component
{
    public GridMapper? _RewardGridMapper;

    public void SetRewards(rk.Reward[] rewards) => _RewardGridMapper.OrNull()?.setData(rewards.ToList(), false);
}
