using System.Diagnostics;

namespace Larkfield.Tests;

/// <summary>Waits for other threads and processes. Only a failing test waits for the whole time limit, so it can be
/// very long to suit a busy machine.</summary>
static class Patience
{
    public static readonly TimeSpan Limit = TimeSpan.FromMinutes(3);

    public static void Until(Func<bool> isSo, string otherwise = "Nothing happens.")
        => Assert.True(SpinWait.SpinUntil(isSo, Limit), otherwise);

    /// <summary>Runs frames until a condition is true. The game clock never runs faster than real time; otherwise the
    /// game's timeouts would expire before a reply could arrive.</summary>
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
