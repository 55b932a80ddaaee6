using System.Globalization;
using System.Numerics;

namespace Larkfield;

public sealed partial class VLFromJson
{
    /// <summary>Reads any number. Returns a long, or a double if the number has a fraction or an exponent or exceeds 64
    /// bits.</summary>
    public static object ParseDigit2(JsonStreamReader reader)
    {
        var text = NumberText(reader, out var real);
        return !real && long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var whole)
            ? (object)whole : Real<double>(text);
    }

    internal static T ParseReal<T>(JsonStreamReader reader) where T : IFloatingPointIeee754<T>
        => Real<T>(NumberText(reader, out _));

    static T Real<T>(ReadOnlySpan<char> text) where T : IFloatingPointIeee754<T>
    {
        if (text is "-" or "+")
            return T.Zero;
        return T.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var value)
            ? value : throw new JsonParseError(new(text));
    }

    /// <summary>Reads an integer. Rounds a number with a fraction to the nearest integer, and halves to the nearest
    /// even one.</summary>
    internal static T ParseInteger<T>(JsonStreamReader reader) where T : IBinaryInteger<T>
    {
        if (Digits(reader, out var plain))
            return T.CreateChecked(plain);
        var text = NumberText(reader, out var real);
        if (real)
            return T.CreateChecked(Math.Round(Real<double>(text)));
        if (text is "-" or "+")
            return T.Zero;
        return T.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value)
            ? value : throw new OverflowException($"{text} is out of range.");
    }

    // A fast path for numbers that consist only of digits and are completely in the buffer. Returns false and reads
    // nothing for all others.
    static bool Digits(JsonStreamReader reader, out long value)
    {
        reader.SkipBlank();
        var window = reader.buf.AsSpan(reader.begin, reader.end - reader.begin);
        var sign = window[0] == '-' ? 1 : 0;
        var i = sign;
        value = 0;
        for (; i < window.Length && IsDigit(window[i]); i++)
            value = value * 10 + (window[i] - '0');
        if (i == sign || i > 18 || i == window.Length || window[i] is '.' or 'e' or 'E' or '-')
            return false;
        reader.begin += i;
        value = sign == 0 ? value : -value;
        return true;
    }

    // Reads a number and returns its characters as a slice of the buffer, valid until the next read.
    static ReadOnlySpan<char> NumberText(JsonStreamReader reader, out bool real)
    {
        reader.SkipBlank();
        var first = reader.buf[reader.begin];
        if (!IsFirstDigit(first) && first != '+')
            throw new JsonParseError("Unexpected number char: " + first);
        real = false;
        var dots = 0;
        var length = 1;
        while (reader.begin + length < reader.end || reader.Fill())
        {
            var c = reader.buf[reader.begin + length];
            if (!IsDigit(c))
            {
                var exponentSign = c == '+' && reader.buf[reader.begin + length - 1] is 'e' or 'E';
                if (!exponentSign && c is not ('.' or 'e' or 'E' or '-'))
                    break;
                if (c == '.' && dots++ > 0)
                    throw new JsonParseError("Duplicated dot in number");
                real = true;
            }
            length++;
        }
        reader.begin += length;
        return reader.buf.AsSpan(reader.begin - length, length);
    }
}
