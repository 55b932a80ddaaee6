using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// The challenges in the whole game, against the real server.
public sealed class TrialPlayTests() : PlayTest(draws: true)
{
    const string Root = "UI_Challenge2/UI Root (Challenge)/";

    static void Open()
    {
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        UntilShown("UI_Challenge2");
        Step(10);
    }

    [Theory]
    [InlineData(1, "Week")]
    [InlineData(2, "Training")]
    [InlineData(3, "Gold")]
    [InlineData(4, "Supply")]
    [InlineData(5, "Kings")]
    [InlineData(6, "Tower")]
    public void Look(int tab, string page)
    {
        Enter("veteran");
        Open();
        Play(0.5);
        Click(Root + "Tab" + tab);
        Play(0.7);
        Save("Trial" + tab);
        Click(Root + page + (tab == 6 ? "/Ask/Enter" : "/Ask/Open/Enter"));
        PlayUntil(() => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX > 1200, "stage");
        PlayUntil(() => IsInField, "field");
        Play(3);
        Save("TrialField" + tab);
        MainDataManager.getQuestDataManager();
        KBattleScript.s_instance.OrNull()?.SetAutoAttack(PlayerAutoMode.AUTO, true);
        Play(12);
        Save("TrialFight" + tab);
        Play(12);
        Save("TrialFought" + tab);
    }
}
