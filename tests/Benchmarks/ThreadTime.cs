using System.Runtime.InteropServices;

namespace Larkfield.Benchmarks;

/// <summary>The processor time of the calling thread. Unlike the time on the clock, it stands still while other
/// processes have the core.</summary>
static partial class ThreadTime
{
    const int OfThisThread = 3;

    /// <summary>Returns the processor time in milliseconds.</summary>
    public static double Now
        => GetTime(OfThisThread, out var time) == 0 ? time.Seconds * 1000.0 + time.Nanoseconds / 1e6
            : throw new PlatformNotSupportedException("The system has no clock for each thread");

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int GetTime(int clock, out Time time);

    struct Time
    {
        public nint Seconds, Nanoseconds;
    }
}
