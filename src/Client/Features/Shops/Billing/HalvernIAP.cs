using HalvernS.IAP;

namespace Larkfield;

/// <summary>Initialises the billing SDK. Also holds the store's name and zone, which purchase requests send to the
/// server.</summary>
public class HalvernIAP : SDKComponent
{
    const string marketType = "googleplay";
    static string zone = "dev";

    readonly OnCreateIAPDelegate onCreated = result =>
    {
        EngineLog.Info($"[IAP] onCreateIAP{result.getResponse()}");
        EngineLog.Info($"[IAP] message{result.getMessage()}");
        if (result.isSuccess())
            EngineLog.Info("[IAP] createIAP Success");
    };

    bool isInited;

    public static string GetZone() => zone;
    public static string GetMarketType() => marketType;

    [ResetAt(Moment.Exit)]
    static void Forget() => zone = "dev";

    /// <summary>Called when the publisher's SDK has started.</summary>
    public override void Init()
    {
        if (isInited)
        {
            EngineLog.Info($"HalvernIAP Alerady Init {isInited}");
            return;
        }
        zone = SDKManager.instance!.halvernMgr!.nGameZone ?? zone;
        IAP.setZone(zone);
        IAP.setUseSkuAlert(true);
        IAP.createIAP(marketType, true, HalvernS.Configuration.GetGameCode(), onCreated);
        IAP.setIapObserver(onStartPurchaseFlow);
        isInited = true;
        EngineLog.Info($"HalvernIAP Init {isInited}");
    }

    /// <summary>Called when the player has started a purchase in the platform's store. The purchase continues after the
    /// player has entered a field.</summary>
    public void onStartPurchaseFlow(string? itemId)
    {
        EngineLog.Info($"[onStartPurchaseFlow] itemId:{itemId}");
        CashProductDataManager.StoreKitItemId = itemId ?? "";
    }
}
