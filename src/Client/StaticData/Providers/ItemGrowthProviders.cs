namespace Larkfield;

/// Rates of item enhancement.
public partial class BuildupRateProvider() : DataProviderDicInt<rk.BuildupRate>(row => row.RATE_IDX)
{
    public override string RESOURCE_NAME => "BUILDUP_RATE";
}

/// Effects that weapons show.
public partial class WeaponEffProvider : DataProviderQueryCached<rk.WeaponEff>
{
    public override string RESOURCE_NAME => "WEAPON_EFF";
}

/// The stats that awakening raises.
public partial class AwStoneProvider() : DataProviderDicInt<rk.AwStone>(row => row.AWAKENING_IDX)
{
    public override string RESOURCE_NAME => "AW_STONE";
}

/// The levels of unique passives.
public partial class UniqPassiveProvider() : DataProviderDicInt<rk.UniquePassive>(row => row.UNIQ_PASSIVE_IDX)
{
    public override string RESOURCE_NAME => "UNIQUE_PASSIVE";
}
