namespace Larkfield.Tests.Startup;

/// <summary>A clock that runs in real time but starts each test at one minute past noon on a Wednesday. Otherwise,
/// tests would depend on when they run: some events open and are announced at certain minutes of every hour, and
/// rewards differ by weekday.</summary>
sealed class NoonTime : TimeProvider
{
    readonly TimeSpan ahead = Noon.AddMinutes(1) - DateTimeOffset.UtcNow;

    /// <summary>Noon (UTC) on a Wednesday in the middle of a month. All tests start at this time or just after it,
    /// because events and rewards depend on the time, the weekday and the day of the month.</summary>
    public static DateTimeOffset Noon { get; } = new(2025, 1, 15, 12, 0, 0, TimeSpan.Zero);

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UtcNow + ahead;
}
