using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Dungeons;

/// <summary>Plays each challenge stage with a hero of the recommended level in automatic mode. The test selects the
/// nearest enemy, as the client would.</summary>
public sealed class TrialFightTests
{
    // The maximum duration of a challenge in seconds.
    const int Longest = 240;

    static StageResult Play(int stage, int heroIdx, bool isIdle = false)
    {
        var arena = new Arena(stage);
        var seat = arena.Join(heroIdx, arena.Field.Stage.Row.RECOMMENDED_LEVEL);
        seat.Say(new CMsgSetAutoMode { Auto = 2 });
        arena.PlayUntil(() =>
        {
            if (!isIdle && arena.Field.Now % 300 == 0 && seat.Hero.IsAlive)
                Hunt(seat);
            return arena.Field.Facts.Exists(fact => fact.Kind == FactKind.Ended);
        }, Longest);
        return arena.Field.Facts.Last(fact => fact.Kind == FactKind.Ended).Result!;
    }

    static void Hunt(Seat seat)
    {
        var hero = seat.Hero;
        if (hero.Target is not { IsAlive: true } && hero.Field.Units.Where(hero.CanAttack).MinBy(hero.GapTo) is { } next)
            seat.Say(new CMsgSetTarget { TargetId = next.Id });
    }

    public static TheoryData<int> Stages =>
        [.. Built.Stages.Values.Where(stage => stage.Idx is > 1200 and < 1300).Select(stage => stage.Idx).Order()];

    [Theory]
    [MemberData(nameof(Stages))]
    public void A_hero_of_its_level_wins_it(int stage)
    {
        var winners = new[] { Haram, Dodam, Mirinae }.Where(hero => Play(stage, hero).IsWon).ToList();
        Assert.True(winners.Count >= 2, $"Only {string.Join(", ", winners)} can win it.");
    }

    // An idle hero must lose every challenge, whether its goal is to survive, to catch the golden beast or to protect
    // the porter.
    [Theory]
    [MemberData(nameof(Stages))]
    public void Who_does_nothing_loses_it(int stage) => Assert.False(Play(stage, Haram, isIdle: true).IsWon);

    [Fact]
    public void An_automatic_hero_stays_with_the_porter()
    {
        const int road = 1204;
        var arena = new Arena(road);
        var seat = arena.Join(Haram, 20);
        seat.Say(new CMsgSetAutoMode { Auto = 2 });
        arena.Play(1);
        var porter = arena.Field.Units.Single(unit => unit.Camp == seat.Hero.Camp && unit != seat.Hero);
        arena.PlayUntil(() =>
        {
            Hunt(seat);
            Assert.InRange(seat.Hero.GapTo(porter), -1, 20);
            return arena.Field.Facts.Exists(fact => fact.Kind == FactKind.Ended);
        }, Longest);
        Assert.True(arena.Field.Facts.Last(fact => fact.Kind == FactKind.Ended).Result!.IsWon);
    }
}
