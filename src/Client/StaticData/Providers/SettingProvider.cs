namespace Larkfield;

/// The tuned settings of the game.
public partial class SettingProvider : DataProvider<rk.Setting>
{
    public static rk.GlobalSettingStruct GlobalSetting = new();

    public override string RESOURCE_NAME => "SETTING";
}
