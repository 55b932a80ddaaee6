using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using ServerField = Larkfield.LocalWorld.Battle.Field;

namespace Larkfield.Tests.Dungeons;

/// <summary>Simulates battles in the party dungeons on the server, and checks that they can be won.</summary>
public sealed class DungeonRulesTests
{
    // Uses heroes with basic equipment that fight like the dolls. They may lose sometimes, but must win most battles.
    [Theory]
    [InlineData(1101, 11)]
    [InlineData(1102, 26)]
    [InlineData(1105, 26)]
    public void A_party_of_four_wins_in_time(int stage, int level)
    {
        var fights = Enumerable.Range(1, 12).Select(seed => Fight(stage, level, seed)).ToList();
        Assert.True(fights.Count(fight => fight.IsWon) > fights.Count / 2, string.Join(", ", fights));
        Assert.All(fights.Where(fight => fight.IsWon), fight => Assert.InRange(fight.Seconds, 60, 225));
    }

    // The simulated party members stay near the player, so they can't win the dungeon alone.
    [Fact]
    public void A_dungeon_is_not_won_for_somebody_who_stands_still_at_its_door()
        => Assert.False(Fight(1101, 11, seed: 1, standsStill: true).IsWon);

    static (bool IsWon, long Seconds) Fight(int stage, int level, int seed, bool standsStill = false)
    {
        var content = Arena.Built;
        var field = new ServerField(content, content.Stages[stage], seed);
        var heroes = Enumerable.Range(0, 4).Select(i => field.Enter(HeroSheet.Plain(content, i + 1, $"b{i}", 101 + i % 3, level),
            new(field.Stage.StartOf(1)), standsStill && i == 0 ? new() : null)).ToList();
        heroes[0].Obey(new vq.CLoadedLevel());
        var brains = heroes.Skip(standsStill ? 1 : 0).Select(hero => new CompanionBrain(hero)).ToList();
        field.Rules.Start();
        while (field.Now < 300_000)
        {
            field.Step();
            brains.ForEach(brain => brain.Step());
            if (field.Facts.Find(fact => fact.Kind == FactKind.Ended).Result is { } result)
                return (result.IsWon, field.Now / 1000);
            field.Facts.Clear();
        }
        return (false, field.Now / 1000);
    }
}
