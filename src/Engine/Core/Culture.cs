using System.Globalization;

namespace Larkfield.Engine;

public static class Culture
{
    /// <summary>Sets one culture for all threads, whatever the system's language: invariant numbers and dates, Korean
    /// sorting.</summary>
    public static void Fix()
    {
        var culture = (CultureInfo)CultureInfo.GetCultureInfo("ko-KR").Clone();
        culture.NumberFormat = NumberFormatInfo.InvariantInfo;
        culture.DateTimeFormat = DateTimeFormatInfo.InvariantInfo;
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = culture;
    }
}
