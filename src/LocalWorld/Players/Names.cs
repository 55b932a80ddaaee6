namespace Larkfield.LocalWorld;

/// <summary>The rules for names chosen by players, for themselves or for a guild.</summary>
static class Names
{
    // Words reserved for the game's staff. Names must not start with the first group or contain any of the second
    // (Korean for operator, operations team and administrator).
    static readonly string[] officialPrefixes = ["GM", "ADMIN"], officialWords = ["운영자", "운영팀", "관리자"];

    public static bool IsHangul(char letter) => letter is >= '가' and <= '힣';

    /// <summary>Whether a name consists only of Latin letters, digits and complete Korean syllables. Letters from other
    /// scripts could be used to imitate another player's name.</summary>
    public static bool IsReadable(string name) => name.All(letter => char.IsAsciiLetterOrDigit(letter) || IsHangul(letter));

    public static bool IsOfficial(string name)
        => officialPrefixes.Any(word => name.StartsWith(word, StringComparison.OrdinalIgnoreCase))
            || officialWords.Any(word => name.Contains(word, StringComparison.Ordinal));
}
