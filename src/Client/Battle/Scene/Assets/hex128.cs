using System.Globalization;

namespace Larkfield;

/// <summary>The name under which an asset bundle stores a template for the field, such as an effect. It has 32
/// hexadecimal digits; `a` holds the first 16.</summary>
public struct hex128
{
    public ulong a, b;

    public void Set(string? h)
    {
        if (h is not { Length: 32 } || !Parse(h[..16], out a) || !Parse(h[16..], out b))
            Log.Error("! 2");
    }

    public readonly string GetHexCode() => $"{a:x16}{b:x16}";

    static bool Parse(string digits, out ulong half)
        => ulong.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out half);
}
