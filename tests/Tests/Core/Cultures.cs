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
                // Fails if the culture's data isn't installed, because all cultures would then format texts alike.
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
