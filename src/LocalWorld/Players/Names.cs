namespace Larkfield.LocalWorld;

/// <summary>The rules for names that players choose, for themselves or for a guild.</summary>
static class Names
{
    // Those who speak for the game, in front of a name or anywhere in it.
    static readonly string[] officialPrefixes = ["GM", "ADMIN"], officialWords = ["운영자", "운영팀", "관리자"];

    public static bool IsHangul(char letter) => letter is >= '가' and <= '힣';

    /// <summary>Latin letters, digits and whole Hangul syllables. Letters of other scripts would make names that look like
    /// somebody else's.</summary>
    public static bool IsReadable(string name) => name.All(letter => char.IsAsciiLetterOrDigit(letter) || IsHangul(letter));

    public static bool IsOfficial(string name)
        => officialPrefixes.Any(word => name.StartsWith(word, StringComparison.OrdinalIgnoreCase))
            || officialWords.Any(word => name.Contains(word, StringComparison.Ordinal));
}
