namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class CashProductDataManager
{
    public enum GetRemainTransactionCallType { MANUAL, PURCHASE, AUTO }

    public void ExecGetRemainTransactions(GetRemainTransactionCallType callType)
        => Log.Info($"[IAP] getRemainTransactions : callType:{callType}");
    public void ProcessStoreKitCashProduct() => Awaited.Tell();
}

/// Billing.
public partial class HalvernIAP : SDKComponent
{
    public string? GetZone() => SDKManager.instance.OrNull()?.halvernMgr.OrNull()?.nGameZone;
    public string GetMarketType() => "googleplay";
}
