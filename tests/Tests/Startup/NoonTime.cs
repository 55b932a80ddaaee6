namespace Larkfield.Tests.Startup;

/// <summary>Real time, moved so that each test begins at a minute past noon. Guild battles and ancient dungeons open at
/// certain minutes of every hour, and are announced over whatever is on show: that must not depend on when the tests
/// run.</summary>
sealed class NoonTime : TimeProvider
{
    readonly TimeSpan ahead = DateTimeOffset.UtcNow.Date.AddHours(12).AddMinutes(1) - DateTime.UtcNow;

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UtcNow + ahead;
}
