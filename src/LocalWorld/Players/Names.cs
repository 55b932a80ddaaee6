namespace Larkfield.LocalWorld;

/// <summary>The rules for names that players choose, for themselves or for a guild.</summary>
static class Names
{
    // Words for the game's staff, which no name may begin with or contain.
    static readonly string[] officialPrefixes = ["GM", "ADMIN"], officialWords = ["운영자", "운영팀", "관리자"];

    public static bool IsHangul(char letter) => letter is >= '가' and <= '힣';

    /// <summary>Whether a name has only Latin letters, digits and whole Hangul syllables. With letters of other scripts
    /// a name could look like somebody else's.</summary>
    public static bool IsReadable(string name) => name.All(letter => char.IsAsciiLetterOrDigit(letter) || IsHangul(letter));

    public static bool IsOfficial(string name)
        => officialPrefixes.Any(word => name.StartsWith(word, StringComparison.OrdinalIgnoreCase))
            || officialWords.Any(word => name.Contains(word, StringComparison.Ordinal));
}
