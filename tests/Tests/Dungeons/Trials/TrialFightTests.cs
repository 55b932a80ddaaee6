using System.Numerics;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Dungeons;

/// <summary>The challenges' stages, played by a plain hero of their level who hunts what is nearest and steps out of
/// warnings.</summary>
public sealed class TrialFightTests
{
    // Seconds. No challenge may take longer.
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
        var (hero, field) = (seat.Hero, seat.Hero.Field);
        if (field.Blows.MarkedPlace(hero) is { } danger)
            seat.TravelTo(hero.Position + Vector3.Normalize(hero.Position - danger + Vector3.UnitX / 10) * 6);
        else if (hero.Target is not { IsAlive: true } && field.Units.Where(hero.CanAttack)
            .MinBy(foe => (foe.Position - hero.Position).LengthSquared()) is { } next)
            seat.Track(next);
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

    // The flood and the kings overrun the hero, the golden beast gets away, and nobody protects the porter.
    [Theory]
    [MemberData(nameof(Stages))]
    public void Who_does_nothing_loses_it(int stage) => Assert.False(Play(stage, Haram, isIdle: true).IsWon);
}
