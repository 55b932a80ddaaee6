using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Pvp;

/// Matches between players, from the arena's screen to the way home, with lantern dolls as companions and opponents.
public sealed class DuelPlayTests() : PlayTest(draws: true)
{
    readonly FieldTime time = new();

    static MatchDataManager Matches => MainDataManager.getMatchDataManager()!;
    static string? StageType => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };

    protected override void OnWorldStep() => time.Advance();

    static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(10);
    }

    [Fact]
    public void A_duel_is_applied_for_fought_and_ends_at_home()
    {
        Enter("veteran");
        Open("UI_PVP2");
        Step(30);
        Save("Duel-1-screen");
        Click("UI_PVP2/UI Root (PVP2)/Arena/Ask/Idle/Match");
        Play(2);
        Save("Duel-2-waiting");
        PlayUntil(() => Matches.MATCHED_MODE != null, "match");
        Play(1.5);
        Save("Duel-3-matched");
        PlayUntil(() => StageType == "PVP", "arena");
        Play(0.5);
        Save("Duel-4-loading");
        PlayUntil(() => IsInField, "field");
        Play(0.6);
        Save("Duel-5-intro");
        Play(4);
        Save("Duel-6-fight");
        PlayUntil(() => Shown("PvpResultPopup") != null, "result", seconds: 240);
        Play(1);
        Save("Duel-7-result");
        PlayUntil(() => Shown("FieldResultRewardPopup") != null, "rewards");
        Play(1.5);
        Save("Duel-8-rewards");
    }
}
