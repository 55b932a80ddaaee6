using System.Globalization;

namespace Larkfield.Tests.Core;

/// What is stored or sent must read the same whatever the player's language.
static class Cultures
{
    public static void Each(Action test)
    {
        var before = CultureInfo.CurrentCulture;
        try
        {
            foreach (var name in new[] { "", "de-DE", "ko-KR" })
            {
                CultureInfo.CurrentCulture = new CultureInfo(name);
                test();
            }
        }
        finally
        {
            CultureInfo.CurrentCulture = before;
        }
    }
}
