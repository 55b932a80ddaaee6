namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class QuestDataManager
{
    public rk.Achievement? SELECTED_ACHIEVE { get; set; }
    public List<rk.UserAchievement> getCollectionRewardDoneList() => [];

    // The end of a quest scene has yet to remove its units.
    readonly Dictionary<string, NPCUnitObject> sceneUnits = [];
    public NPCUnitObject? getHeroUnit(string key) => sceneUnits.GetValueOrDefault(key);
    public void setHeroUnit(NPCUnitObject unit, string key, bool is_delete) => sceneUnits[key] = unit;

    public void UserAchiveRewardListReset() { }
    public void checkAchivementUpdate(int achievement, long value) => Awaited.Tell();
    public void checkAchivementDone(int achievement, long value) => Awaited.Tell();
    public void checkGuildAchivementDone(int achievement, long value) => Awaited.Tell();
}

public partial class QuestDialogueController : Component
{
    public string cb_type = "";
}

public partial class FieldBossController
{
    public void StopHunt() { }
}

public partial class CutSceneManager : Component
{
    public void AddLoadingHero() { }
    public void StartAnimation() { }
}

public partial class TutorialCloser : Component;

public partial class TutorialHoldController : Component;

public partial class OpenTutorialController : Component
{
    public void setTypeInfo(List<rk.TypeInfo> opened) { }
}
