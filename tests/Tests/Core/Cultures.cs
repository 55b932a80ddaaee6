using System.Globalization;

namespace Larkfield.Tests.Core;

/// <summary>Runs tests under different cultures, because stored and sent data must not depend on the player's
/// language.</summary>
static class Cultures
{
    public static void Each(Action test)
    {
        var before = CultureInfo.CurrentCulture;
        try
        {
            foreach (var (name, sample) in new[] { ("", "1.5 Monday"), ("de-DE", "1,5 Montag"), ("ko-KR", "1.5 월요일") })
            {
                CultureInfo.CurrentCulture = new CultureInfo(name);
                // Check that the culture's data is installed. Without it, the test would run with the same formats each
                // time.
                Assert.Equal(sample, $"{1.5} {DateTime.MinValue:dddd}");
                test();
            }
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
    }
}
