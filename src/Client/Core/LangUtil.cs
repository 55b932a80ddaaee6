using System.Globalization;
using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>Chooses the form of a Korean particle by the last Hangul syllable of the word before it. Ignores any
/// characters after that syllable.</summary>
public static partial class LangUtil
{
    const char hangul_start = '가', hangul_gae = '개', hangul_end = '힣';

    // The number of Hangul syllables that share an initial consonant and a vowel: one without a final consonant, and
    // one for each final consonant.
    const int mo_interval = hangul_gae - hangul_start;
    // The number of the final consonant ㄹ (r), after which some particles have a form of their own.
    const int _jong_r = 8;

    // The Korean readings of the digits 0 to 9. A number's last digit decides which form of a particle follows it. 영
    // (zero) ends in a consonant, as do the readings of 10, 100, 1,000 and 10,000.
    const string Digits = "영일이삼사오육칠팔구";

    [GeneratedRegex("""(?<before>(?<value>\{\d[^{}]*\})[\])>'"]*)(?<particle>[을를이가은는과와]|으?로)(?![가-힣])""")]
    private static partial Regex ParticleOfValue();

    public static string Get_ro(string? text) => Particle(text, "로", "로", "으로", "로");
    public static string Get_ga(string? text) => Particle(text, "가", "이", "이", "가");
    public static string Get_lul(string? text) => Particle(text, "를", "을", "을", "을");
    public static string Get_eun(string? text) => Particle(text, "는", "은", "은", "은");

    /// <summary>Formats a text like `string.Format`. Replaces a Korean particle after a placeholder, as in "[{0}]을
    /// 받았습니다." ("received [{0}]"), with the form that fits the value.</summary>
    public static string Fill(string format, params object?[] values) => string.Format(CultureInfo.InvariantCulture,
        ParticleOfValue().IsMatch(format) ? WithFittingParticles(format, values) : format, values);

    static string WithFittingParticles(string format, object?[] values) => ParticleOfValue().Replace(format, found =>
    {
        var value = string.Format(CultureInfo.InvariantCulture, found.Groups["value"].Value, values);
        return found.Groups["before"].Value + Fit(found.Groups["particle"].Value, value);
    });

    /// <summary>Returns the form of a Korean particle that fits `word`, the word or number before it. `particle` may be
    /// any of its forms. If `word` ends in a digit, the digit's Korean reading decides.</summary>
    public static string Fit(string particle, string word)
    {
        if (word.Length > 0 && char.IsAsciiDigit(word[^1]))
            word = $"{Digits[word[^1] - '0']}";
        return particle switch
        {
            "을" or "를" => Get_lul(word),
            "이" or "가" => Get_ga(word),
            "은" or "는" => Get_eun(word),
            "과" or "와" => Particle(word, "와", "과", "과", "와"),
            _ => Get_ro(word),
        };
    }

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
