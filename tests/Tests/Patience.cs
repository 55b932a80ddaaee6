using System.Diagnostics;

namespace Larkfield.Tests;

/// <summary>Waiting for what other threads and programs do. Only a test that fails waits to the end, so the limit can
/// be far more than anything takes on a busy machine.</summary>
static class Patience
{
    public static readonly TimeSpan Limit = TimeSpan.FromMinutes(1);

    public static void Until(Func<bool> isSo, string otherwise = "Nothing happens.")
        => Assert.True(SpinWait.SpinUntil(isSo, Limit), otherwise);

    /// <summary>Steps frames until something has happened. The game's clock never runs ahead of the one on the wall:
    /// its time-outs would end before anybody could answer.</summary>
    public static void StepUntil(Func<bool> isSo)
    {
        for (long start = Stopwatch.GetTimestamp(), last = start; !isSo();)
        {
            Assert.True(Stopwatch.GetElapsedTime(start) < Limit, "Nothing happens.");
            Thread.Sleep(1);
            var now = Stopwatch.GetTimestamp();
            Frame.Step(Math.Min(Stopwatch.GetElapsedTime(last, now).TotalSeconds, 1.0 / 60));
            last = now;
        }
    }
}
