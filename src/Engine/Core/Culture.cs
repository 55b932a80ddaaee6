using System.Globalization;

namespace Larkfield.Engine;

public static class Culture
{
    /// <summary>Sets the same culture for all threads, regardless of the system's language: invariant number and date
    /// formats with Korean sorting.</summary>
    public static void Fix()
    {
        var culture = (CultureInfo)CultureInfo.GetCultureInfo("ko-KR").Clone();
        culture.NumberFormat = NumberFormatInfo.InvariantInfo;
        culture.DateTimeFormat = DateTimeFormatInfo.InvariantInfo;
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = culture;
    }
}
