using Larkfield;

namespace HalvernS.IAP;

/// <summary>The store of iOS devices. Its methods do nothing here.</summary>
[UnusedHere]
public sealed class IOSPellam : Pellam<IOSPellam>, IIAP
{
    public const string objectName = "IOSPellam";

    static readonly OnCallback? callback = null;

    public static IOSPellam Instance => Find(objectName);

    public void setZone(string zone) { }
    public void setUseHvsLog(bool isUsed) { }
    public void setUseSkuAlert(bool isUsed) { }
    public void setHvsLogUrl(string url) { }
    public void createIAP(string storeType, bool debuggable, string? gameCode, OnCallback listener) { }
    public void getRemainTransactions(OnCallback listener) { }
    public void consumeItems(ConsumeData consumeData, OnCallback listener) { }
    public void purchase(PurchaseData purchaseData, OnCallback listener) { }
    public void skuList(SkuData skuData, OnCallback listener) { }
    public void replaceSubscription(string oldSubsItem, string newSubsItem, OnCallback listener) { }
    public void skuListCustom(SkuData skuData, OnCallback listener) { }
    public void registerGooglePromoListener(OnIabBroadcastDelegate? receiver, OnCallback listener) { }
    public void unregisterGooglePromoListener() { }
    public void setIapObserver(OnCallback listener) { }
    public void getPromotionOrder(OnCallback listener) { }
    public void setPromotionOrder(List<string> productIds, OnCallback listener) { }
    public void getPromotionVisibility(string productId, OnCallback listener) { }
    public void setPromotionVisibility(string productId, PromoVisibility visibility, OnCallback listener) { }

    public void onCreateIAP(string answer) => callback?.onResponse(CallbackType.CREATE, answer);
    public void onGetRemainTransactions(string answer) => callback?.onResponse(CallbackType.GETREMAIN, answer);
    public void onConsumeItems(string answer) => callback?.onResponse(CallbackType.CONSUME, answer);
    public void onPurchase(string answer) => callback?.onResponse(CallbackType.PURCHASE, answer);
    public void onSkuList(string answer) => callback?.onResponse(CallbackType.SKULIST, answer);
    public void onSkuListCustom(string answer) => callback?.onResponse(CallbackType.SKULISTCUSTOM, answer);
    public void onStartPurchase(string answer) => callback?.onResponse(CallbackType.STARTPURCHASE, answer);
    public void onGetPromotionOrder(string answer) => callback?.onResponse(CallbackType.GETPROMOORDER, answer);
    public void onSetPromotionOrder(string answer) => callback?.onResponse(CallbackType.SETPROMOORDER, answer);
    public void onGetPromotionVisibility(string answer) => callback?.onResponse(CallbackType.GETPROMOVISIBILITY, answer);
    public void onSetPromotionVisibility(string answer) => callback?.onResponse(CallbackType.SETPROMOVISIBILITY, answer);
    public void onStartPromoPurchase(string answer) => callback?.onResponse(CallbackType.STARTPROMOPURCHASE, answer);
}

/// <summary>A social network's store. The game never uses it.</summary>
[UnusedHere]
public sealed class FacebookPellam : Pellam<FacebookPellam>, IIAP
{
    public const string objectName = "FacebookPellam";

    readonly string storeType = "", applicationId = "";
    OnCallback? callback;
    long transactionId;
    string userId = "", itemId = "";

    public static FacebookPellam Instance => Find(objectName);

    public void setZone(string zone) { }
    public void setUseHvsLog(bool isUsed) { }
    public void setUseSkuAlert(bool isUsed) { }
    public void setHvsLogUrl(string url) { }
    public void unregisterGooglePromoListener() { }

    public void createIAP(string storeType, bool debuggable, string? gameCode, OnCallback listener)
    {
        callback = listener;
        listener.onResponse(CallbackType.CREATE, IAPResult.NotSupported.toJSONString());
    }

    public void purchase(PurchaseData purchaseData, OnCallback listener)
    {
        callback = listener;
        (transactionId, userId, itemId) =
            (purchaseData.getTransactionId(), purchaseData.getAccountSeq(), purchaseData.getProductId());
        if (transactionId == 0 || userId == "" || itemId == "")
            listener.onResponse(CallbackType.PURCHASE, new IAPResult(ResultCode.PARAMETER_INVALIDATE,
                "Invailid intent data on purchase request activity. Check your parameter.").toJSONString());
    }

    /// <summary>Converts the social network's reply to a payment into the JSON text of a `Purchase`.</summary>
    public string makePurchaseData(string payment)
    {
        var answer = JSONParser.Parse(payment);
        var request = answer.Text("signed_request");
        var data = JSONParser.Write(("applicationId", applicationId), ("userId", userId), ("amount", answer.Text("amount")),
            ("currency", answer.Text("currency")), ("quantity", answer.Text("quantity")), ("status", answer.Text("status")));
        return new Purchase(storeType, applicationId, transactionId, itemId, answer.Text("payment_id"), data, request, request,
            answer.Text("currency"), answer.Text("amount"), "0.0.0.0", "N", "", userId, "").toJSONString();
    }

    public void getRemainTransactions(OnCallback listener) => callback = listener;
    public void consumeItems(ConsumeData consumeData, OnCallback listener) => callback = listener;
    public void skuList(SkuData skuData, OnCallback listener) => callback = listener;
    public void replaceSubscription(string oldSubsItem, string newSubsItem, OnCallback listener) => callback = listener;
    public void skuListCustom(SkuData skuData, OnCallback listener) => callback = listener;
    public void registerGooglePromoListener(OnIabBroadcastDelegate? receiver, OnCallback listener) => callback = listener;
    public void setIapObserver(OnCallback listener) => callback = listener;
    public void getPromotionOrder(OnCallback listener) => callback = listener;
    public void setPromotionOrder(List<string> productIds, OnCallback listener) => callback = listener;
    public void getPromotionVisibility(string productId, OnCallback listener) => callback = listener;
    public void setPromotionVisibility(string productId, PromoVisibility visibility, OnCallback listener) => callback = listener;
}
