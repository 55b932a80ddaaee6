using System.Buffers;

namespace Larkfield;

/// <summary>Thrown when JSON text is invalid.</summary>
public class JsonParseError(string message) : Exception(message);

/// <summary>Thrown when JSON text ends too early.</summary>
public class JsonEofError() : JsonParseError("End of stream");

/// <summary>Reads the characters of a JSON text through a buffer that is filled in blocks. buf[begin..end] contains the
/// unread characters. VLFromJson returns strings and numbers as slices of this buffer, which are valid only until the
/// next read.</summary>
public partial class JsonStreamReader(TextReader reader)
{
    static readonly SearchValues<char> textStops = SearchValues.Create("\"\\");

    internal readonly char[] buf = new char[1024];
    internal int begin, end;
    char[] xbuf = [];
    int depth;
    bool opened;

    /// <summary>Moves the unread characters to the start of the buffer and reads more. Returns false at the end of the
    /// input.</summary>
    public bool Fill()
    {
        end -= begin;
        buf.AsSpan(begin, end).CopyTo(buf);
        begin = 0;
        var read = reader.ReadBlock(buf, end, buf.Length - end);
        end += read;
        return read > 0;
    }

    public char GetC()
    {
        if (begin >= end && !Fill())
            throw new JsonEofError();
        return buf[begin++];
    }

    /// <summary>Skips whitespace. Afterwards buf[begin] is the next character.</summary>
    public void SkipBlank()
    {
        if (AtEnd())
            throw new JsonEofError();
    }

    /// <summary>Skips whitespace. Returns whether the end of the input has been reached.</summary>
    internal bool AtEnd()
    {
        do
        {
            for (; begin < end; begin++)
                if (buf[begin] is not (' ' or '\t' or '\n' or '\r'))
                    return false;
        }
        while (Fill());
        return true;
    }

    public char GetNonBlankC()
    {
        if (begin >= end || buf[begin] <= ' ')
            SkipBlank();
        return buf[begin++];
    }

    public JsonStreamReader Push(char c)
    {
        if (begin == 0)
            throw new InvalidOperationException("Nothing was read that could be pushed back.");
        buf[--begin] = c;
        return this;
    }

    public JsonParseError ParseError(string message) => new(message);

    /// <summary>Returns the shared string with this text, so that equal strings are stored only once.</summary>
    public virtual string Intern(ReadOnlySpan<char> text) => SoftStringIntern.Intern(text);

    /// <summary>Must be called after each opening bracket. Throws an exception if the JSON is nested too
    /// deeply.</summary>
    internal void Open()
    {
        if (++depth > VLJsonBase.MaxDepth)
            throw new JsonParseError("Nested too deeply");
        opened = true;
    }

    /// <summary>Returns whether another member or element follows, and skips the comma before it. Otherwise reads the
    /// closing bracket.</summary>
    internal bool Next(char close)
    {
        var c = GetNonBlankC();
        if (!opened && c == ',')
            c = GetNonBlankC();
        else if (!opened && c != close)
            throw new JsonParseError("Unexpected " + c);
        opened = false;
        if (c == close)
        {
            depth--;
            return false;
        }
        begin--;
        return true;
    }

    /// <summary>Reads the rest of a string, after its opening quotation mark, and decodes its escapes.</summary>
    internal ReadOnlySpan<char> TextToQuote()
    {
        do
        {
            var window = buf.AsSpan(begin, end - begin);
            var stop = window.IndexOfAny(textStops);
            if (stop >= 0 && window[stop] == '"')
            {
                begin += stop + 1;
                return window[..stop];
            }
            if (stop >= 0)
                break;
        }
        // The string may continue after the end of the buffer. So move it to the start, read more, and try again.
        while (begin > 0 && Fill());
        return DecodedToQuote();
    }

    ReadOnlySpan<char> DecodedToQuote()
    {
        var n = 0;
        while (true)
        {
            if (begin >= end && !Fill())
                throw new JsonEofError();
            var window = buf.AsSpan(begin, end - begin);
            var stop = window.IndexOfAny(textStops);
            var plain = stop < 0 ? window : window[..stop];
            if (n + plain.Length >= xbuf.Length)
                Array.Resize(ref xbuf, Math.Max(1024, (n + plain.Length) * 2));
            plain.CopyTo(xbuf.AsSpan(n));
            n += plain.Length;
            begin += plain.Length;
            if (stop < 0)
                continue;
            if (GetC() == '"')
                return xbuf.AsSpan(0, n);
            xbuf[n++] = Escaped();
        }
    }

    char Escaped()
    {
        var c = GetC();
        return c switch
        {
            'r' => '\r',
            't' => '\t',
            'b' => '\b',
            'f' => '\f',
            'n' => '\n',
            'u' => (char)(Hex() << 12 | Hex() << 8 | Hex() << 4 | Hex()),
            _ => c,
        };
    }

    int Hex()
    {
        var digit = VLFromJson.HexToInt(GetC());
        return digit >= 0 ? digit : throw new JsonParseError("Illegal char in hex: " + digit);
    }
}

/// <summary>A reader whose strings are interned by the runtime, and therefore never freed.</summary>
public sealed class JsonStreamReaderInterned(TextReader reader) : JsonStreamReader(reader)
{
    public override string Intern(ReadOnlySpan<char> text) => string.Intern(new string(text));
}
