namespace Larkfield;

/// Named time windows.
public partial class TimeConditionProvider() : DataProviderDicString<rk.TimeCondition>(row => row.TIME_KEY)
{
    public override string RESOURCE_NAME => "TIME_CONDITION";
}
