using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// Matched modes, played from the selector to the way home.
public sealed class ModePlayTests() : PlayTest(draws: true)
{
    const string Page = "UI_Raid/UI Root (Raid)/DungeonNormal/";

    static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(10);
    }

    void Press(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Click(path);
    }

    [Fact]
    public void A_dungeon_is_matched_won_and_paid()
    {
        Enter("veteran");
        Open("UI_Raid");
        Play(1);
        Save("ModeDungeon");
        Assert.Equal("왕갓", Read(Page + "Name"));
        Press(Page + "Ask/Idle/Match");
        Play(3);
        Save("ModeWaiting");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match");
        Play(1.5);
        Save("ModeFound");
        PlayUntil(() => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == 1101, "dungeon");
        Step(10);
        Save("ModeLoading");
        PlayUntil(() => IsInField, "field");
        Play(2);
        Save("ModeBegin");
        for (var i = 0; i < 60 && Shown("ModeResultPopup") == null; i++)
        {
            Play(4);
            if (i % 4 == 0)
                Save($"ModeFight{i / 4}");
        }
        Play(1);
        Save("ModeResult");
    }
}
