namespace Larkfield;

/// How often things can be entered or claimed.
public partial class TryCountProvider() : DataProviderDicInt<rk.TryCnt>(row => row.TRY_CNT_IDX)
{
    public override string RESOURCE_NAME => "TRY_CNT";
}
