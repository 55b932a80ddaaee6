using Larkfield;

namespace HalvernS.IAP;

/// <summary>
/// The game's access to the publisher's billing SDK. Call `createIAP` first, and use it only on the main thread.
///
/// It keeps one listener per kind of request. A second request of the same kind replaces the listener of the first
/// and receives both replies.
/// </summary>
public sealed partial class IAP
{
    public const string VERSION = "4.2.0_r2";

    static readonly object lockInstance = new();
    static readonly Response response = new();
    static readonly string mApplicationId = "";
    static string mStoreType = "";
    static IAP? _instance;

    static OnCreateIAPDelegate? createIAPListener;
    static OnPurchaseDelegate? purchaseListener;
    static OnGetRemainTransactionsDeleate? getRemainTransactionListener;
    static OnConsumeItemsDelegate? consumeListener;
    static OnSkuDelegate? skuListener;
    static OnReplaceSubscriptionDelegate? replaceSubscriptionListener;
    static OnSkuCustomDelegate? skuCustomListener;
    static OnRegisterGooglePromoDelegate? registerGooglePromoDelegate;
    static OnStartPurchaseDelegate? startPurchaseDelegate;
    static OnGetPromotionOrderDelegate? getPromotionOrderDelegate;
    static OnSetPromotionOrderDelegate? setPromotionOrderDelegate;
    static OnGetPromotionVisibilityDelegate? getPromotionVisibilityDelegate;
    static OnSetPromotionVisibilityDelegate? setPromotionVisibilityDelegate;
    static OnPromotionIAPDelegate? promotionIAPDelegate;

    IIAP? iap;

    public static IAP instance
    {
        get
        {
            if (_instance == null)
                lock (lockInstance)
                    _instance ??= new();
            return _instance;
        }
    }

    // Returns the store for purchases with real money, and creates it again if its object has been destroyed.
    static IIAP checkIAP()
    {
        if (instance.iap is not Component { } store || !store.Alive())
        {
            instance.iap = AndroidPellam.Instance;
            EngineLog.Info("HalvernS.IAP.Motive_v" + VERSION);
        }
        return instance.iap!;
    }

    static IIAP Selected => instance.iap ?? throw new InvalidOperationException("createIAP comes first.");

    [ResetAt(Moment.Exit)]
    internal static void Forget()
    {
        _instance = null;
        mStoreType = "";
        (createIAPListener, purchaseListener, getRemainTransactionListener, consumeListener) = (null, null, null, null);
        (skuListener, replaceSubscriptionListener, skuCustomListener, startPurchaseDelegate) = (null, null, null, null);
        (registerGooglePromoDelegate, promotionIAPDelegate) = (null, null);
        (getPromotionOrderDelegate, setPromotionOrderDelegate) = (null, null);
        (getPromotionVisibilityDelegate, setPromotionVisibilityDelegate) = (null, null);
    }

    public static string getStoreType() => mStoreType;
    public static string getApplicationId() => mApplicationId;
    public static string getVersion() => VERSION;

    public static void setZone(string zone) => checkIAP().setZone(zone);
    public static void setUseHvsLog(bool isUsed) => checkIAP().setUseHvsLog(isUsed);
    public static void setUseSkuAlert(bool isUsed) => checkIAP().setUseSkuAlert(isUsed);
    public static void setHvsLogUrl(string url) => checkIAP().setHvsLogUrl(url);

    /// <summary>Initialises the billing SDK. Always returns true; the listener receives the actual result.</summary>
    public static bool createIAP(string type, bool debuggable, string? gameCode, OnCreateIAPDelegate? listener)
    {
        (mStoreType, createIAPListener) = (type, listener);
        checkIAP().createIAP(type, debuggable, gameCode, response);
        return true;
    }

    public static void getRemainTransactions(OnGetRemainTransactionsDeleate? listener)
    {
        getRemainTransactionListener = listener;
        Selected.getRemainTransactions(response);
    }

    public static void consumeItems(ConsumeData consumeData, OnConsumeItemsDelegate? listener)
    {
        consumeListener = listener;
        Selected.consumeItems(consumeData, response);
    }

    public static void purchase(PurchaseData purchaseData, OnPurchaseDelegate? listener)
    {
        purchaseListener = listener;
        Selected.purchase(purchaseData, response);
    }

    public static void skuList(SkuData skuData, OnSkuDelegate? listener)
    {
        skuListener = listener;
        checkIAP().skuList(skuData, response);
    }

    public static void replaceSubscription(string oldSubsItem, string newSubsItem, OnReplaceSubscriptionDelegate? listener)
    {
        replaceSubscriptionListener = listener;
        Selected.replaceSubscription(oldSubsItem, newSubsItem, response);
    }

    public static void skuListCustom(SkuData skuData, OnSkuCustomDelegate? listener)
    {
        skuCustomListener = listener;
        checkIAP().skuListCustom(skuData, response);
    }

    public static bool setStartPurchaseDelegate(OnStartPurchaseDelegate? listener)
    {
        if (listener != null)
            startPurchaseDelegate = listener;
        return listener != null;
    }

    public static void registerGooglePromoListener(OnRegisterGooglePromoDelegate? listener, OnIabBroadcastDelegate? receiver)
    {
        registerGooglePromoDelegate = listener;
        checkIAP().registerGooglePromoListener(receiver, response);
    }

    public static void unregisterGooglePromoListener() => checkIAP().unregisterGooglePromoListener();

    public static void setIapObserver(OnPromotionIAPDelegate? listener)
    {
        var store = checkIAP();
        if (listener == null)
            return;
        promotionIAPDelegate = listener;
        store.setIapObserver(response);
    }

    public static void getPromotionOrder(OnGetPromotionOrderDelegate? listener)
    {
        getPromotionOrderDelegate = listener;
        checkIAP().getPromotionOrder(response);
    }

    public static void setPromotionOrder(List<string> productIds, OnSetPromotionOrderDelegate? listener)
    {
        setPromotionOrderDelegate = listener;
        checkIAP().setPromotionOrder(productIds, response);
    }

    public static void getPromotionVisibility(string productId, OnGetPromotionVisibilityDelegate? listener)
    {
        getPromotionVisibilityDelegate = listener;
        checkIAP().getPromotionVisibility(productId, response);
    }

    public static void setPromotionVisibility(string productId, PromoVisibility visibility,
        OnSetPromotionVisibilityDelegate? listener)
    {
        setPromotionVisibilityDelegate = listener;
        checkIAP().setPromotionVisibility(productId, visibility, response);
    }
}
