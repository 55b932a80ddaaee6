namespace HalvernS.IAP;

/// <summary>The kinds of replies that a store sends.</summary>
public enum CallbackType
{
    CREATE, INITIALIZE, GETREMAIN, CONSUME, PURCHASE, SKULIST, REPLACESUBS = 7, SKULISTCUSTOM, STARTPURCHASE,
    REGISTERDELEGATE, GETPROMOORDER, SETPROMOORDER, GETPROMOVISIBILITY, SETPROMOVISIBILITY, STARTPROMOPURCHASE,
}

public enum PromoVisibility { HIDE = 1, SHOW, DEFAULT, ERROR = 999 }

/// <summary>Receives the replies of an app store as JSON.</summary>
public interface OnCallback
{
    void onResponse(CallbackType type, string? response);
}

/// <summary>A store in which players buy products for real money.</summary>
public interface IIAP
{
    void setZone(string zone);
    void setUseHvsLog(bool isUsed);
    void setUseSkuAlert(bool isUsed);
    void setHvsLogUrl(string url);
    void createIAP(string storeType, bool debuggable, string? gameCode, OnCallback listener);
    void getRemainTransactions(OnCallback listener);
    void consumeItems(ConsumeData consumeData, OnCallback listener);
    void purchase(PurchaseData purchaseData, OnCallback listener);
    void skuList(SkuData skuData, OnCallback listener);
    void replaceSubscription(string oldSubsItem, string newSubsItem, OnCallback listener);
    void skuListCustom(SkuData skuData, OnCallback listener);
    void registerGooglePromoListener(OnIabBroadcastDelegate? receiver, OnCallback listener);
    void unregisterGooglePromoListener();
    void setIapObserver(OnCallback listener);
    void getPromotionOrder(OnCallback listener);
    void setPromotionOrder(List<string> productIds, OnCallback listener);
    void getPromotionVisibility(string productId, OnCallback listener);
    void setPromotionVisibility(string productId, PromoVisibility visibility, OnCallback listener);
}

public delegate void OnCreateIAPDelegate(IAPResult result);
public delegate void OnPurchaseDelegate(IAPResult result, Purchase? purchase);
public delegate void OnGetRemainTransactionsDeleate(IAPResult result, List<Purchase>? purchases);
public delegate void OnConsumeItemsDelegate(IAPResult result);
public delegate void OnSkuDelegate(IAPResult result, List<IAPSku>? skuList);
public delegate void OnReplaceSubscriptionDelegate(IAPResult result, Purchase? purchase);
public delegate void OnSkuCustomDelegate(IAPResult result, List<IAPSkuCustom>? skuList);
public delegate void OnRegisterGooglePromoDelegate(IAPResult result);
public delegate void OnStartPurchaseDelegate(PurchaseStartData purchaseStartData);
public delegate void OnGetPromotionOrderDelegate(IAPResult result, List<string>? productIdList);
public delegate void OnSetPromotionOrderDelegate(IAPResult result);
public delegate void OnGetPromotionVisibilityDelegate(IAPResult result, PromoVisibility visibility);
public delegate void OnSetPromotionVisibilityDelegate(IAPResult result);
public delegate void OnPromotionIAPDelegate(string? itemId);
public delegate void OnIabBroadcastDelegate();
