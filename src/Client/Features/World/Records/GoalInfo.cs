using Larkfield;

namespace rk;

public partial class GoalInfo
{
    public string GOAL_STATUS => Done ? "DONE" : Step == KBattleScript.s_instance.OrNull()?.GetStepCount() ? "CURRENT" : "OPEN";
    public Monster? MOB => MainDataProvider.getMonsterProvider()?.getInfo(RefId);
}
