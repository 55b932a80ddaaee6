namespace Larkfield.Tests.StaticData;

/// "Go to this monster", from guides and achievements.
public sealed class MonsterTraceTests : StaticDataTest
{
    readonly List<string> happened = [];

    public MonsterTraceTests()
    {
        MainDataManager.areaNpcData = new();
        PopupManager.showConfirmPopup = (title, message, ok, cancel, popupName, noClose) =>
        {
            happened.Add(message);
            ok();
        };
        PopupManager.ToastAlert = (message, popupName, duration, closeOthers, noDuplicate) =>
        {
            happened.Add(message);
            return null;
        };
        MainSceneItem.LoadScenes = (name, stacked, callback, check) => happened.Add(name);
        TraceUtil.BeginTraceMob = (stage, monsters, explicitCancel, isWithFighting, cancelQuest) =>
        {
            happened.Add($"walk to {monsters.Single()} in {stage}");
            return true;
        };
    }

    public override void Dispose()
    {
        MainDataManager.areaNpcData = null;
        base.Dispose();
    }

    [Theory]
    [InlineData(1, "해당 몬스터에게 이동하시겠습니까?", "walk to 5 in 1", "done")]
    [InlineData(2, "해당 [DUNGEON]페이지로 이동하시겠습니까?", "UI_Raid", "done")]
    [InlineData(3, "해당 [SINGLE]페이지로 이동하시겠습니까?", "UI_Challenge2", "done")]
    [InlineData(4, "해당 [HERO_RAID]페이지로 이동하시겠습니까?", "곧 열립니다", "done")]
    [InlineData(5)]
    public void The_way_depends_on_the_stage(int stage, params string[] expected)
    {
        Load("STAGE: STAGE_IDX,STAGE_TYPE; 1,NORMAL; 2,DUNGEON; 3,SINGLE; 4,HERO_RAID", "DISPLAY_CONDITION: SYSTEM_TYPE,CHECK_TYPE,LOCKED_STRING; HARDMODE,NEVER,곧 열립니다");
        MainDataProvider.getStageMonsterProvider()!.MobTraceHelper(new() { STAGE_IDX = stage, MOB_IDX = 5 }, () => happened.Add("done"));
        Assert.Equal(expected, happened);
    }
}
