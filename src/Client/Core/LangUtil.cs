namespace Larkfield;

/// <summary>Korean particles, chosen by the last Hangul syllable of the word before them. What follows that syllable is
/// passed over.</summary>
public static class LangUtil
{
    const char hangul_start = '가', hangul_gae = '개', hangul_end = '힣';

    // The number of syllables with the same vowel: one without a final consonant, then one for each of them.
    const int mo_interval = hangul_gae - hangul_start;
    const int _jong_r = 8;   // the index of ㄹ among the final consonants

    public static string Get_ro(string? text) => Particle(text, "로", "로", "으로", "로");
    public static string Get_ga(string? text) => Particle(text, "가", "이", "이", "가");
    public static string Get_lul(string? text) => Particle(text, "를", "을", "을", "을");
    public static string Get_eun(string? text) => Particle(text, "는", "은", "은", "은");

    /// <summary>The text between the link tags of a chat message; a message without a link is returned as it
    /// is.</summary>
    public static string FilterUrlex(string org)
    {
        foreach (var line in org.AsSpan().EnumerateLines())
        {
            var start = line.IndexOf("[url=");
            if (start < 0) continue;
            var end = line[start..].LastIndexOf("[/url]");
            if (end < 0) continue;
            var open = line[start..].IndexOf(']');
            return open < end ? line[start..][(open + 1)..end].ToString() : org;
        }
        return org;
    }

    static string Particle(string? text, string open, string afterR, string closed, string noHangul)
    {
        if (string.IsNullOrEmpty(text)) return "";
        var last = text.AsSpan().LastIndexOfAnyInRange(hangul_start, hangul_end);
        if (last < 0) return noHangul;
        return ((text[last] - hangul_start) % mo_interval) switch
        {
            0 => open,
            _jong_r => afterR,
            _ => closed,
        };
    }
}
