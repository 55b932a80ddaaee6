namespace Larkfield.Tests.Startup;

/// <summary>A clock that runs in real time but starts each test at one minute past noon on a Wednesday. Otherwise,
/// tests would depend on when they run: some events open and are announced at certain minutes of every hour, and
/// rewards differ by weekday.</summary>
sealed class NoonTime : TimeProvider
{
    readonly TimeSpan ahead = Noon.AddMinutes(1) - DateTimeOffset.UtcNow;

    /// <summary>Noon (UTC) on the most recent Wednesday, which may be today. All tests start just after it, because
    /// events and rewards depend on the time and the weekday.</summary>
    public static DateTimeOffset Noon
    {
        get
        {
            var today = new DateTimeOffset(DateTime.UtcNow.Date, TimeSpan.Zero);
            return today.AddDays(-((today.DayOfWeek - DayOfWeek.Wednesday + 7) % 7)).AddHours(12);
        }
    }

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UtcNow + ahead;
}
