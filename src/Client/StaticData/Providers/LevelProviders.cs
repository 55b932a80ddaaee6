namespace Larkfield;

/// Experience by levelling track and level.
public partial class LevelExpProvider() : DataProviderDicInt<rk.LevelExp>(row => row.LVEXP_IDX)
{
    public override string RESOURCE_NAME => "LEVEL_EXP";
}

/// What levels grant.
public partial class LevelStatProvider : DataProviderDicInt<rk.LevelSt>
{
    public override string RESOURCE_NAME => "LEVEL_ST";
}
