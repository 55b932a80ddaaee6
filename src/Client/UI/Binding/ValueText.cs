using System.Globalization;

namespace Larkfield;

static class ValueText
{
    /// <summary>Converts a value to text, for display and for conditions. The result doesn't depend on the system's
    /// language.</summary>
    public static string Write(object? value) => value switch
    {
        null => "",
        string text => text,
        bool flag => flag ? bool.TrueString : bool.FalseString,
        IFormattable number => number.ToString(null, CultureInfo.InvariantCulture),
        _ => value.ToString() ?? "",
    };
}
