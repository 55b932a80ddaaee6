using Larkfield;

namespace HalvernS.IAP;

/// <summary>Base class of the components that connect the game to a store. The component's object survives scene
/// changes, because the store sends its replies to the object's name.</summary>
public abstract class Pellam<T> : Component where T : Pellam<T>, new()
{
    static T? _instance;

    protected static T Find(string objectName)
    {
        if (_instance.Alive())
            return _instance;
        if (World.FindComponents<T>().FirstOrDefault() is { } found)
            return _instance = found;
        var holder = new SceneObject(objectName);
        World.Keep(holder);
        return _instance = holder.AddComponent<T>();
    }
}

/// <summary>Sends the game's purchases to the publisher's store, the native class named by `NativeProxy`. On a desktop,
/// a simulated store replaces it.</summary>
public sealed class AndroidPellam : Pellam<AndroidPellam>, IIAP
{
    public const string objectName = "AndroidPellam", NativeProxy = "com.halvern.iap.NativeProxy",
        Activity = "com.halvern.ardentVL.VLMainActivity";

    static OnIabBroadcastDelegate? iabBroadcastDelegate;

    OnCallback? callback;
    NativeClass? pellamJava;

    public static AndroidPellam Instance => Find(objectName);

    [ResetAt(Moment.Exit)]
    static void Forget() => iabBroadcastDelegate = null;

    // Queues a call of a native method for a later frame. `arguments` is only evaluated then.
    void runOnUiThread(string method, Func<object?[]> arguments) => PublisherSdk.Later(() =>
    {
        pellamJava ??= NativeClass.Find(NativeProxy);
        pellamJava.Call(method, arguments());
    });

    // Sends a request to the native side, which replies by calling the method named by `receiver`.
    void Ask(OnCallback listener, string method, string receiver, params object?[] arguments)
    {
        callback = listener;
        runOnUiThread(method, () => [NativeClass.Find(Activity).Target, .. arguments.Select(Written), objectName, receiver]);
    }

    static object? Written(object? argument) => argument is Func<string?> json ? json() : argument;

    public void setZone(string zone) => runOnUiThread("setZone", () => [zone]);
    public void setUseHvsLog(bool isUsed) => runOnUiThread("setUseHvsLog", () => [isUsed]);
    public void setUseSkuAlert(bool isUsed) => runOnUiThread("setUseSkuAlert", () => [isUsed]);
    public void setHvsLogUrl(string url) => runOnUiThread("setHvsLogUrl", () => [url]);

    public void createIAP(string storeType, bool debuggable, string? gameCode, OnCallback listener)
    {
        callback = listener;
        runOnUiThread("createIAP", () => [storeType, debuggable, objectName, nameof(onCreateIAP)]);
    }

    public void getRemainTransactions(OnCallback listener)
        => Ask(listener, "getRemainTransactions", nameof(onGetRemainTransactions));

    public void consumeItems(ConsumeData consumeData, OnCallback listener)
    {
        EngineLog.Info("AndroidPellam : " + consumeData.toJSONString());
        Ask(listener, "consumeItems", nameof(onConsumeItems), (Func<string?>)consumeData.toJSONString);
    }

    public void purchase(PurchaseData purchaseData, OnCallback listener)
        => Ask(listener, "purchase", nameof(onPurchase), (Func<string?>)purchaseData.toJSONString);
    public void skuList(SkuData skuData, OnCallback listener)
        => Ask(listener, "skuList", nameof(onSkuList), (Func<string?>)skuData.toJSONString);
    public void replaceSubscription(string oldSubsItem, string newSubsItem, OnCallback listener)
        => Ask(listener, "replaceSubscription", nameof(onReplaceSubscription), oldSubsItem, newSubsItem);
    public void skuListCustom(SkuData skuData, OnCallback listener)
        => Ask(listener, "skuListCustom", nameof(onSkuListCustom), (Func<string?>)skuData.toJSONString);

    public void registerGooglePromoListener(OnIabBroadcastDelegate? receiver, OnCallback listener)
    {
        callback = listener;
        if (receiver == null)
        {
            onRegisterGooglePromoListener(IAPResult.NotSupported.toJSONString());
            return;
        }
        iabBroadcastDelegate = receiver;
        runOnUiThread("registerGooglePromoListener", () => [NativeClass.Find(Activity).Target, objectName,
            nameof(onIabBroadcastDelegate), nameof(onRegisterGooglePromoListener)]);
    }

    public void unregisterGooglePromoListener()
    {
        if (iabBroadcastDelegate == null)
            return;
        iabBroadcastDelegate = null;
        runOnUiThread("unregisterGooglePromoListener", () => [NativeClass.Find(Activity).Target]);
    }

    // --- Promotions in the platform's store. They aren't supported, so requests for them fail.

    public void setIapObserver(OnCallback listener) => callback = listener;
    public void getPromotionOrder(OnCallback listener) => Refuse(CallbackType.GETPROMOORDER, listener);
    public void setPromotionOrder(List<string> productIds, OnCallback listener) => Refuse(CallbackType.SETPROMOORDER, listener);
    public void getPromotionVisibility(string productId, OnCallback listener)
        => Refuse(CallbackType.GETPROMOVISIBILITY, listener);
    public void setPromotionVisibility(string productId, PromoVisibility visibility, OnCallback listener)
        => Refuse(CallbackType.SETPROMOVISIBILITY, listener);

    void Refuse(CallbackType request, OnCallback listener)
    {
        callback = listener;
        listener.onResponse(request, IAPResult.NotSupported.toJSONString());
    }

    // --- Replies of the native store, which calls these methods by name

    public void onCreateIAP(string answer) => callback?.onResponse(CallbackType.CREATE, answer);
    public void onGetRemainTransactions(string answer) => callback?.onResponse(CallbackType.GETREMAIN, answer);
    public void onConsumeItems(string answer) => callback?.onResponse(CallbackType.CONSUME, answer);
    public void onPurchase(string answer) => callback?.onResponse(CallbackType.PURCHASE, answer);
    public void onSkuList(string answer) => callback?.onResponse(CallbackType.SKULIST, answer);
    public void onReplaceSubscription(string answer) => callback?.onResponse(CallbackType.REPLACESUBS, answer);
    public void onSkuListCustom(string answer) => callback?.onResponse(CallbackType.SKULISTCUSTOM, answer);
    public void onStartPurchase(string answer) => callback?.onResponse(CallbackType.STARTPURCHASE, answer);
    public void onRegisterGooglePromoListener(string answer) => callback?.onResponse(CallbackType.REGISTERDELEGATE, answer);
    public void onIabBroadcastDelegate(string _) => iabBroadcastDelegate?.Invoke();
}
