using Larkfield;

namespace rk;

/// <summary>Caches the short texts on item slots, so that scrolling a bag doesn't allocate strings. Main thread
/// only.</summary>
static class SlotTexts
{
    const int LargestCount = 999;

    static readonly Dictionary<(string Format, int Number), string> made = [];

    public static string Count(int count) => count > LargestCount ? "999+" : Of("{0}", count);

    public static string Of(string format, int number)
        => made.TryGetValue((format, number), out var text) ? text : made[(format, number)] = Texts.Fill(format, number);

    public static string Fusion(int level) => made.TryGetValue(("융합 {0}", level), out var text) ? text
        : made[("융합 {0}", level)] = Texts.Fill("융합 {0}", ItemProvider.GetRomanNumber(level));
}
