using System.Globalization;
using Larkfield;

namespace rk;

/// Texts that records show.
static class Texts
{
    /// The translated format with its values; without values it is a plain text.
    public static string Fill(string format, params object?[] values)
        => L.T(format) is var text && values.Length == 0
            ? text ?? "" : string.Format(CultureInfo.InvariantCulture, text ?? "", values);

    public static string Number(long value) => value.ToString("#,0", CultureInfo.InvariantCulture);
}
