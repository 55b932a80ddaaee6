using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Pvp;

/// Matches between players, from the arena's screen to the way home, with lantern dolls as companions and opponents.
public abstract class DuelTest(bool draws = false) : PlayTest(draws)
{
    /// The world's clock goes with the field. The dolls think in real time, as they do in a real world.
    sealed class FieldTime : TimeProvider
    {
        long ticks = DateTimeOffset.UtcNow.Date.AddHours(12).Ticks;

        public void Advance()
            => Interlocked.Add(ref ticks, TimeSpan.TicksPerMillisecond * Larkfield.LocalWorld.Battle.Field.StepTime);

        public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
    }

    readonly FieldTime time = new();

    protected static MatchDataManager Matches => MainDataManager.getMatchDataManager()!;
    protected static PvpDataManager Pvp => MainDataManager.getPvpDataManager()!;
    protected static string? StageType => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_TYPE;

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true, Seed = 1 };
    protected override void OnWorldStep() => time.Advance();

    protected List<HeroUnit> Rivals => [.. ServerHero.Field.Heroes.Where(hero => hero.Camp != ServerHero.Camp)];

    protected static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(10);
    }

    /// Lets the hero fight as its player would.
    protected void Fight(double seconds)
    {
        for (; seconds > 0; seconds--)
        {
            if (ServerHero is { IsAlive: true, Target: null } hero
                && hero.Field.Units.Where(hero.CanAttack).MinBy(hero.GapTo) is { } foe)
            {
                hero.Obey(new vq.CMsgSetAutoMode { Auto = 2 });
                hero.Obey(new vq.CMsgSetTrackTarget { TargetId = foe.Id });
            }
            Play(1);
        }
    }

    /// Presses the button on the page that is shown, and returns when the fight has begun.
    protected void FindOpponents(string page, string stageType)
    {
        Click($"UI_PVP2/UI Root (PVP2)/{page}/Ask/Idle/Match");
        PlayUntil(() => StageType == stageType, "match", seconds: 90);
        PlayUntil(() => IsInField, "field");
    }
}

public sealed class DuelPictureTests() : DuelTest(draws: true)
{
    [Fact]
    public void The_battlefield()
    {
        Enter("veteran");
        Open("UI_PVP2");
        Click("UI_PVP2/UI Root (PVP2)/FieldTab");
        Step(30);
        Save("Field-1-screen");
        Click("UI_PVP2/UI Root (PVP2)/Field/Ask/Idle/Match");
        PlayUntil(() => Matches.MATCHED_MODE != null, "match");
        Play(1.5);
        Save("Field-2-matched");
        PlayUntil(() => StageType == "PVP2", "field", seconds: 90);
        Play(1);
        Save("Field-3-loading");
        PlayUntil(() => IsInField, "field");
        Play(0.6);
        Save("Field-4-intro");
        Play(9);
        Save("Field-5-start");
        for (var i = 0; i < 10; i++)
        {
            Fight(8);
            Save($"Field-6-fight{i}");
        }
    }
}
