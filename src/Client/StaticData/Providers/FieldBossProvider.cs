namespace Larkfield;

/// When field bosses come.
public partial class FieldBossProvider() : DataProviderDicInt<rk.FieldBossSetting>(row => row.STAGE_IDX)
{
    public override string RESOURCE_NAME => "FIELDBOSS";
}
