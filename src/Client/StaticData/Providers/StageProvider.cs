namespace Larkfield;

/// Fields, dungeons and battlegrounds.
public partial class StageProvider() : DataProviderDicIntPK<rk.Stage>("STAGE_IDX")
{
    public override string RESOURCE_NAME => "STAGE";
}
