using Larkfield;

namespace rk;

public partial class ListSource
{
    bool IsBoss => SYSTEM_TYPE == "FIELD_BOSS";

    public StageMonster? FIELD_BOSS => MainDataProvider.getStageMonsterProvider()?.getMobByMobIdx(SYSTEM_KEY);

    public Stage? STAGE => (IsBoss ? FIELD_BOSS?.STAGE_IDX ?? 0 : SYSTEM_KEY) is not 0 and var stage
        ? MainDataProvider.getStageProvider()?.getInfo(stage) : null;

    public List<StageMonster>? MONSTER_LIST => SYSTEM_KEY == 0 ? null
        : MainDataProvider.getStageMonsterProvider()?.getStageMonsterNoDuplicateByStageIdx(SYSTEM_KEY, true).ToList();

    public string NAME_DP => DISPLAY?.Contains("{0}") != true ? DISPLAY ?? ""
        : (IsBoss ? FIELD_BOSS?.MONSTER?.MOB_NAME : STAGE?.STAGE_NAME) is { } name ? DISPLAY.Replace("{0}", name) : "";
}
