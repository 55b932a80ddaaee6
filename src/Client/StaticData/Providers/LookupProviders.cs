namespace Larkfield;

/// Names and icons of type codes.
public partial class TypeInfoProvider() : DataProviderDicString<rk.TypeInfo>(row => row.TYPE)
{
    public override string RESOURCE_NAME => "TYPE_INFO";
}

/// Tips of the loading screen.
public partial class LoadingTipProvider() : DataProviderDicInt<rk.LoadingTip>(row => row.TIP_IDX)
{
    public override string RESOURCE_NAME => "LOADING_TIP";
}

/// The numbers of global key names, both ways.
public partial class GuidProvider : DataProvider
{
    public override string RESOURCE_NAME => "GUID";
}

/// The stats.
public partial class StatDefProvider() : DataProviderDicInt<rk.StatDef>(row => row.STAT_IDX)
{
    public override string RESOURCE_NAME => "STAT_DEF";
}
