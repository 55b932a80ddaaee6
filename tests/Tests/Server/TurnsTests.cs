using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

/// <summary>The order in which the calls of different households are answered.</summary>
public sealed class TurnsTests
{
    [Fact]
    public void Who_calls_seldom_comes_before_all_that_a_busy_household_has_sent()
    {
        var turns = new Turns();
        var busy = Enumerable.Range(0, 20).Select(_ => turns.Take("busy")).ToList();
        Assert.True(busy[0].IsCompletedSuccessfully);   // nobody else has called yet
        var quiet = turns.Take("quiet");
        turns.Pass();
        Patience.Until(() => quiet.IsCompletedSuccessfully);
        Assert.Single(busy, turn => turn.IsCompleted);
        foreach (var turn in busy[1..])
        {
            turns.Pass();
            Patience.Until(() => turn.IsCompletedSuccessfully);
        }
        turns.Pass();
        Assert.True(turns.Take("another").IsCompletedSuccessfully);
    }
}
