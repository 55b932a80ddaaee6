using System.Globalization;

namespace Larkfield;

static class ValueText
{
    /// <summary>A value as players and conditions see it: the same on every system.</summary>
    public static string Write(object? value) => value switch
    {
        null => "",
        string text => text,
        bool flag => flag ? bool.TrueString : bool.FalseString,
        IFormattable number => number.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString() ?? "",
    };
}
