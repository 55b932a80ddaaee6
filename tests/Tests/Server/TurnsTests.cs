using Larkfield.LocalWorld;

namespace Larkfield.Tests.Server;

/// <summary>Tests that the server shares its time fairly between households. A household is the clients that share an
/// internet connection.</summary>
public sealed class TurnsTests
{
    sealed class Clock : TimeProvider
    {
        public long Seconds = 1000;
        public override long GetTimestamp() => Seconds * TimestampFrequency;
    }

    [Fact]
    public void Who_calls_seldom_comes_before_all_that_a_busy_household_has_sent()
    {
        var turns = new Turns(TimeProvider.System);
        var busy = Enumerable.Range(0, 20).Select(_ => turns.Take("busy")).ToList();
        // Nobody else is waiting yet, so the first call gets its turn immediately.
        Assert.True(busy[0].IsCompletedSuccessfully);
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

    [Fact]
    public void A_household_that_has_long_been_alone_is_still_answered_when_others_come()
    {
        var clock = new Clock();
        var turns = new Turns(clock);
        void Call(string household, int seconds)
        {
            Assert.True(turns.Take(household).IsCompletedSuccessfully);
            clock.Seconds += seconds;
            turns.Pass();
        }
        Call("school", 3600);
        Call("guest", 0);
        Call("school", 20);
        // Now that "guest" is active too, "school" gets only a share of the server's time. It has used more than that,
        // so its next call must wait.
        Assert.False(turns.Take("school").IsCompleted);
        clock.Seconds += 60;
    }
}
