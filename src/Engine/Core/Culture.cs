using System.Globalization;

namespace Larkfield.Engine;

public static class Culture
{
    /// <summary>Numbers and dates read the same on every machine, and texts sort as Korean. For all threads, whatever
    /// the system's language.</summary>
    public static void Fix()
    {
        var culture = (CultureInfo)CultureInfo.GetCultureInfo("ko-KR").Clone();
        culture.NumberFormat = NumberFormatInfo.InvariantInfo;
        culture.DateTimeFormat = DateTimeFormatInfo.InvariantInfo;
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = culture;
    }
}
