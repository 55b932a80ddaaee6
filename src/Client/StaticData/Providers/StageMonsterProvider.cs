namespace Larkfield;

/// Where monsters spawn.
public partial class StageMonsterProvider() : DataProviderDicIntPK<rk.StageMonster>("MOB_SEQ")
{
    public override string RESOURCE_NAME => "STAGE_MONSTER";
}
