using System.Globalization;
using System.Text;

namespace Larkfield;

/// <summary>A display text with formulas in braces: "HP {A}", "{(f1)RATE}%". The tags f1 and f2 allow that many
/// decimals.</summary>
public class VLStringWithExpression
{
    // The plain text with a numbered placeholder for each formula, as string.Format takes it.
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

    /// <summary>The text with the formulas' present values. They are doubles, because whole numbers above 16,777,216
    /// would lose digits as floats.</summary>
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

    // The index of the bracket that ends the formula. The formula's first character always belongs to it, even a "}".
    static int EndOfFormula(string text, int start)
    {
        var end = start < text.Length ? text.IndexOf('}', start + 1) : -1;
        return end >= 0 ? end : throw Bad(text);
    }

    // The number format of a tag. Its last section keeps a small negative value from being shown as "-0".
    static string Pattern(string? tag) => tag switch
    {
        "f1" => "0.#;-0.#;0",
        "f2" => "0.##;-0.##;0",
        _ => "0;-0;0",
    };

    static VLExParseError Bad(string text) => new("Bad " + text);
}
