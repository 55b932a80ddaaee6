using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using ServerField = Larkfield.LocalWorld.Battle.Field;

namespace Larkfield.Tests.Dungeons;

/// <summary>The party dungeons on the server: who may go in, what it costs and pays, and that they can be won.</summary>
public sealed class DungeonRulesTests
{
    // Heroes in plain clothes who fight as lantern dolls do.
    [Theory]
    [InlineData(1101, 11)]
    [InlineData(1102, 26)]
    [InlineData(1105, 26)]
    public void A_party_of_four_wins_in_time(int stage, int level)
    {
        var content = Arena.Built;
        var field = new ServerField(content, content.Stages[stage], seed: 5);
        var heroes = Enumerable.Range(0, 4).Select(i => field.Enter(
            HeroSheet.Plain(content, i + 1, $"b{i}", 101 + i % 3, level), new(field.Stage.StartOf(1)), null)).ToList();
        var brains = heroes.ConvertAll(hero => new CompanionBrain(hero));
        field.Rules.Start();
        var ends = new List<Fact>();
        while (ends.Count == 0 && field.Now < 300_000)
        {
            field.Step();
            brains.ForEach(brain => brain.Step());
            ends.AddRange(field.Facts.Where(fact => fact.Kind == FactKind.Ended));
            field.Facts.Clear();
        }
        Assert.True(ends[0].Result!.IsWon, $"lost after {field.Now / 1000} s");
        Assert.InRange(field.Now / 1000, 60, 225);
    }
}
