using System.Globalization;
using System.Text;

namespace Larkfield;

/// <summary>A text with formulas in braces, such as "HP {A}". Their results are shown as whole numbers, or with up to
/// one or two decimals if the formula begins with (f1) or (f2), such as "{(f1)RATE}%".</summary>
public class VLStringWithExpression
{
    // The text with `string.Format` placeholders ({0}, {1}) in place of the formulas.
    readonly string fmt;
    readonly List<VLExpression> expressions;

    public VLStringWithExpression(string fmt, List<VLExpression> expressions)
    {
        this.fmt = fmt;
        this.expressions = expressions;
    }

    public VLStringWithExpression(string text)
    {
        var format = new StringBuilder();
        expressions = [];
        for (var at = 0; at < text.Length; at++)
        {
            if (text[at] != '{')
            {
                format.Append(text[at], text[at] == '}' ? 2 : 1);
                continue;
            }
            var start = at + 1;
            var pattern = Pattern(ReadTag(text, ref start));
            at = EndOfFormula(text, start);
            format.Append($"{{{expressions.Count}:{pattern}}}");
            expressions.Add(new VLExpression(text[start..at]));
        }
        fmt = format.ToString();
    }

    public VLStringWithExpression Bind(keyFinder_t finder) => new(fmt, expressions.ConvertAll(e => e.Bind(finder)));

    /// <summary>Formats the text with the current values of the formulas. Converts them to double, because formatting a
    /// float would lose digits above 16,777,216.</summary>
    public override string ToString()
        => string.Format(CultureInfo.InvariantCulture, fmt, expressions.Select(e => (object)(double)e.Eval()).ToArray());

    static string? ReadTag(string text, ref int start)
    {
        if (start == text.Length || text[start] != '(') return null;
        var close = text.IndexOf(')', start);
        if (close < 0) throw Bad(text);
        var tag = text[(start + 1)..close];
        start = close + 1;
        return tag;
    }

    // Returns the index of the "}" that ends the formula. The formula's first character can itself be a "}".
    static int EndOfFormula(string text, int start)
    {
        var end = start < text.Length ? text.IndexOf('}', start + 1) : -1;
        return end >= 0 ? end : throw Bad(text);
    }

    // Returns the .NET number format for up to one decimal ("f1"), up to two ("f2") or none. Its third section shows a
    // value that rounds to zero as "0", not "-0".
    static string Pattern(string? tag) => tag switch
    {
        "f1" => "0.#;-0.#;0",
        "f2" => "0.##;-0.##;0",
        _ => "0;-0;0",
    };

    static VLExParseError Bad(string text) => new("Bad " + text);
}
