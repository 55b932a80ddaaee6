using System.Globalization;
using Larkfield;

namespace rk;

/// <summary>Formats numbers, times and translated sentences for display.</summary>
static class Texts
{
    /// <summary>Translates the format and inserts the values, with the Korean particles that fit them. Without values,
    /// returns the translated text unchanged.</summary>
    public static string Fill(string format, params object?[] values)
        => L.T(format) is var text && values.Length == 0 ? text ?? "" : LangUtil.Fill(text ?? "", values);

    /// <summary>Formats a waiting time as "01:15" or "01:02:03". Returns "" for a day or more.</summary>
    public static string WaitingTime(TimeSpan time) => time.Days > 0 ? ""
        : time.ToString(time.Hours > 0 ? @"hh\:mm\:ss" : @"mm\:ss", CultureInfo.InvariantCulture);

    public static string Number(long value) => value.ToString("#,0", CultureInfo.InvariantCulture);
}
