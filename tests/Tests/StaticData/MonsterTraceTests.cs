using Larkfield.Tests.Screens;

namespace Larkfield.Tests.StaticData;

/// "Go to this monster", from guides and achievements.
public sealed class MonsterTraceTests : GameTest
{
    readonly List<string> happened = [];

    public MonsterTraceTests() => TraceUtil.BeginTraceMob = (stage, monsters, explicitCancel, isWithFighting, cancelQuest) =>
    {
        happened.Add($"walk to {monsters.Single()} in {stage}");
        return true;
    };

    [Theory]
    [InlineData(1, "해당 몬스터에게 이동하시겠습니까?", "walk to 5 in 1", "done")]
    [InlineData(2, "해당 [DUNGEON]페이지로 이동하시겠습니까?", "done", "UI_Raid")]
    [InlineData(3, "해당 [SINGLE]페이지로 이동하시겠습니까?", "done", "UI_Challenge2")]
    [InlineData(4, "해당 [HERO_RAID]페이지로 이동하시겠습니까?", "done", "곧 열립니다")]
    [InlineData(5)]
    public void The_way_depends_on_the_stage(int stage, params string[] expected)
    {
        TestTables.Use("STAGE: STAGE_IDX,STAGE_TYPE; 1,NORMAL; 2,DUNGEON; 3,SINGLE; 4,HERO_RAID", "DISPLAY_CONDITION: SYSTEM_TYPE,CHECK_TYPE,LOCKED_STRING; HARDMODE,NEVER,곧 열립니다");
        MainDataProvider.getStageMonsterProvider()!.MobTraceHelper(new() { STAGE_IDX = stage, MOB_IDX = 5 }, () => happened.Add("done"));
        if (PopupManager.LastPopup() is { } question)
        {
            happened.Add(question.GetComponent<NormalAlertMsg>()!.MsgLabel!.text);
            Step(20);
            Click("TraceConfirmPopup/Body/Window/Ok");
        }
        if (MainSceneItem.sceneStack.TryPeek(out var screen))
            happened.Add(screen);
        happened.AddRange(PopupManager.listToast.Where(t => t.Alive()).Select(t => t.GetComponent<ToastAlertMsg>()!.MsgLabel!.text));
        Assert.Equal(expected, happened);
    }
}
