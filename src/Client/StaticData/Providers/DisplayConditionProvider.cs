namespace Larkfield;

/// When menus, maps and modes open.
public partial class DisplayConditionProvider : DataProvider<rk.DisplayCondition>
{
    public override string RESOURCE_NAME => "DISPLAY_CONDITION";
}
