using System.Numerics;

namespace Larkfield;

public static class TypedNumber
{
    /// <summary>Reads a whole number that a player typed, cut to the range of an int. Null for any other
    /// text.</summary>
    public static int? Parse(string? text) => BigInteger.TryParse(text, out var number) ? int.CreateSaturating(number) : null;
}
