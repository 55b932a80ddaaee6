using System.Numerics;

namespace Larkfield;

public static class TypedNumber
{
    /// The whole number that a player typed, cut to the range of an int. Null for any other text.
    public static int? Parse(string? text) => BigInteger.TryParse(text, out var number) ? int.CreateSaturating(number) : null;
}
