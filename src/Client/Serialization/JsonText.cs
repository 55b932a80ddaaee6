using System.Buffers;
using System.Globalization;
using System.Text;

namespace Larkfield;

/// <summary>The output buffer for JSON text. It is a `TextWriter`, because types with custom writers need one. Numbers
/// use the invariant culture.</summary>
sealed class JsonText : TextWriter
{
    static readonly SearchValues<char> escaped = SearchValues.Create(
        [.. Enumerable.Range(0, 32).Select(i => (char)i), '"', '\\']);

    [ThreadStatic] static JsonText? spare;

    char[] chars = new char[1024];
    int count;
    int depth;

    JsonText() : base(CultureInfo.InvariantCulture) { }

    /// <summary>Returns an empty buffer. Call `Dispose` to return it. Each thread keeps one for reuse, to avoid
    /// allocations for short texts.</summary>
    public static JsonText Rent()
    {
        var text = spare ?? new JsonText();
        spare = null;
        text.count = text.depth = 0;
        return text;
    }

    protected override void Dispose(bool disposing)
    {
        if (chars.Length <= 1 << 16)
            spare = this;
    }

    public override Encoding Encoding => Encoding.Unicode;
    public ReadOnlySpan<char> Written => chars.AsSpan(0, count);
    public override string ToString() => new(Written);

    public override void Write(char value)
    {
        if (count == chars.Length)
            Grow(1);
        chars[count++] = value;
    }

    public override void Write(string? value) => Write(value.AsSpan());
    public override void Write(char[] buffer, int index, int count) => Write(buffer.AsSpan(index, count));

    public override void Write(ReadOnlySpan<char> value)
    {
        if (chars.Length - count < value.Length)
            Grow(value.Length);
        value.CopyTo(chars.AsSpan(count));
        count += value.Length;
    }

    public void Value<T>(T value, ReadOnlySpan<char> format = default) where T : ISpanFormattable
    {
        int written;
        while (!value.TryFormat(chars.AsSpan(count), out written, format, CultureInfo.InvariantCulture))
            Grow(64);
        count += written;
    }

    public void Quoted(ReadOnlySpan<char> text)
    {
        Write('"');
        for (int stop; (stop = text.IndexOfAny(escaped)) >= 0; text = text[(stop + 1)..])
        {
            Write(text[..stop]);
            Escape(text[stop]);
        }
        Write(text);
        Write('"');
    }

    void Escape(char c)
    {
        Write('\\');
        switch (c)
        {
            case '\b': Write('b'); break;
            case '\t': Write('t'); break;
            case '\n': Write('n'); break;
            case '\f': Write('f'); break;
            case '\r': Write('r'); break;
            case '"' or '\\': Write(c); break;
            default:
                Write('u');
                Value((int)c, "x4");
                break;
        }
    }

    public void Open(char bracket)
    {
        if (++depth > VLJsonBase.MaxDepth)
            throw new InvalidOperationException("Nested too deeply for JSON: does an object hold itself?");
        Write(bracket);
    }

    /// <summary>Called before each member or element. Writes the separator, except before the first one.</summary>
    public void Separate(string separator)
    {
        if (chars[count - 1] is not ('{' or '['))
            Write(separator);
    }

    /// <summary>Writes a member's name. `key` has the form `,"name":`, and its comma is omitted for the first
    /// member.</summary>
    public void Key(string key) => Write(chars[count - 1] == '{' ? key.AsSpan(1) : key);

    public void Close(char bracket)
    {
        depth--;
        Write(bracket);
    }

    void Grow(int more) => Array.Resize(ref chars, Math.Max(chars.Length * 2, count + more));
}
