using Larkfield;

// Stand-ins for what the heroes' and the quest list's own files will bring.

namespace rk
{
    public partial class UnitInfo
    {
        public string CURRENT_MAIN_QUEST_DIFFICULTY => "";
        public bool IS_RECOMMEND_BATTLE_POWER_OVER => true;
    }
}

namespace Larkfield
{
    public partial class DefaultQuestController : Component
    {
        public rk.UserQuest? main_quest;
        public bool IS_FOCUSED() => false;
    }

    public partial class UnitDataManager
    {
        public void LoadUnitBattlePowerInfo(Action? cb) => cb?.Invoke();
        public rk.UnitBattlePower? getUnitBattlePower() => null;
        public List<rk.GrowthGuide> getUnitGrowthGuideList() => [];
        public bool IsRankChecked() => true;
        public void SetRankChecked() { }
    }
}
