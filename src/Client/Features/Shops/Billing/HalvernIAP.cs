using HalvernS.IAP;

namespace Larkfield;

/// <summary>Initialises the publisher's billing SDK. Purchase requests take the name of the app store from
/// here.</summary>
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

    /// <summary>Called when the player has started a purchase outside the game, in the platform's store. The game
    /// continues the purchase once the player's hero has entered the game world.</summary>
    public void onStartPurchaseFlow(string? itemId)
    {
        EngineLog.Info($"[onStartPurchaseFlow] itemId:{itemId}");
        CashProductDataManager.StoreKitItemId = itemId ?? "";
    }
}
