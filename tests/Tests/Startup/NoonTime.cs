namespace Larkfield.Tests.Startup;

/// <summary>Real time, moved so that each test begins at a minute past noon, on a Wednesday. Guild battles and ancient
/// dungeons open at certain minutes of every hour, and are announced over whatever is on show; weekdays have their own
/// prizes and days off. None of that must depend on when the tests run.</summary>
sealed class NoonTime : TimeProvider
{
    readonly TimeSpan ahead = Noon.AddMinutes(1) - DateTimeOffset.UtcNow;

    /// <summary>Of today, if it is a Wednesday, or else of the last one.</summary>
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
