using System.Globalization;

namespace Larkfield.Tests.Core;

/// <summary>What is stored or sent must read the same whatever the player's language.</summary>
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
                // Without the system's culture data all three are the same.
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
