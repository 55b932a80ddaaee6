namespace Larkfield;

// Replacements for two services that track which advertisement a player came from. They write their events to the local
// log.

public class TuneManager : SDKComponent
{
    public string AdvertiserID = ServiceKeys.Current.tuneAdvertiserId;
    public string ConversionKey = ServiceKeys.Current.tuneConversionKey;

    public override void Init()
    {
        ServiceLog.Write("tune", "init", ("advertiserId", AdvertiserID), ("debugMode", false));
        MeasureSession();
    }

    public void SetUserId(string pid)
    {
        Log.Info("[Tamsin] Tune SetPid " + pid);
        ServiceLog.Write("tune", "setUserId", ("userId", pid));
    }

    public void SendEvent(string id)
    {
        Log.Info("[Tamsin] Tune MeasureEvent " + id);
        ServiceLog.Write("tune", "measureEvent", ("name", id));
    }

    public void FireEvent(rk.Product product, string trasactionID)
    {
        double revenue = product.PAYMENT_VALUE;
        ServiceLog.Write("tune", "setUserId", ("userId", SDKManager.instance!.halvernMgr!.nPlayerId));
        ServiceLog.Write("tune", "measureEvent", ("name", "Purchase"), ("revenue", revenue),
            ("currencyCode", product.PAYMENT_TYPE),
            ("advertiserRefId", trasactionID), ("items", new[]
            {
                new { name = product.TITLE, unitPrice = revenue, quantity = 1, revenue }
            }));
    }

    protected override void OnPause(bool paused)
    {
        if (!paused)
            MeasureSession();
    }

    static void MeasureSession() => ServiceLog.Write("tune", "measureSession");
}

public class KochavaManager : SDKComponent
{
    public string kochavaGUIDandroid = ServiceKeys.Current.kochavaAppGuidAndroid;
    public string kochavaGUIDios = ServiceKeys.Current.kochavaAppGuidIos;

    public override void Init() => ServiceLog.Write("kochava", "init", ("appGuid", kochavaGUIDandroid), ("logLevel", "none"));

    /// <summary>Writes an analytics event to `ServiceLog`. Does nothing if the publisher's SDK isn't
    /// available.</summary>
    public void KochavaFireEvent(string event_key)
    {
        if (SDKManager.instance.OrNull()?.halvernMgr.Alive() == true)
            ServiceLog.Write("kochava", "sendEvent", ("name", event_key), ("data", new { userId = SDKManager.GetPID() }));
    }
}
