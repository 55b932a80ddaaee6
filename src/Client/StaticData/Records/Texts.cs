using System.Globalization;
using Larkfield;

namespace rk;

/// <summary>Texts that records show.</summary>
static class Texts
{
    /// <summary>The translated format with its values, and with the particles that fit these; without values it is a plain
    /// text.</summary>
    public static string Fill(string format, params object?[] values)
        => L.T(format) is var text && values.Length == 0 ? text ?? "" : LangUtil.Fill(text ?? "", values);

    /// <summary>A waiting time as "01:15" or "01:02:03"; empty from a day on.</summary>
    public static string WaitingTime(TimeSpan time) => time.Days > 0 ? ""
        : time.ToString(time.Hours > 0 ? @"hh\:mm\:ss" : @"mm\:ss", CultureInfo.InvariantCulture);

    public static string Number(long value) => value.ToString("#,0", CultureInfo.InvariantCulture);
}
