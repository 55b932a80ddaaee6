using System.Buffers;
using System.Globalization;
using System.Text;

namespace Larkfield;

/// <summary>Reads UTF-8 JSON from a stream, using the type metadata of `VLReflectMgr`. Stricter than `VLFromJson`:
/// rejects missing and extra commas. Never runs in this program, nor does any `FromJson…` that takes one: its JSON is
/// parsed by `JsonStreamReader`.</summary>
public sealed class JsonToken(Stream stream)
{
    enum Brace_t { NIL, EMPTY, OPEN }

    public sealed class JsonError(string message) : JsonParseError(message);

    static readonly SearchValues<byte> textStops = SearchValues.Create("\"\\"u8);

    byte[] buf = new byte[1024];
    int s, e;
    int depth;

    // Skips whitespace and returns the next byte without reading it.
    char PeekTokenFirstC()
    {
        while (true)
        {
            for (; s < e; s++)
                if (buf[s] is not ((byte)' ' or (byte)'\t' or (byte)'\n' or (byte)'\r'))
                    return (char)buf[s];
            Need(1);
        }
    }

    // Makes sure that the buffer contains the next `count` bytes. Enlarges it for long tokens.
    void Need(int count)
    {
        while (e - s < count)
            if (!Fill())
                throw new JsonEofError();
    }

    bool Fill()
    {
        buf.AsSpan(s, e - s).CopyTo(buf);
        (s, e) = (0, e - s);
        if (e == buf.Length)
            Array.Resize(ref buf, buf.Length * 2);
        var read = stream.Read(buf, e, buf.Length - e);
        e += read;
        return read > 0;
    }

    void ExpectChar(char c, string error = "")
    {
        if (PeekTokenFirstC() != c)
            throw new JsonError(error);
        s++;
    }

    void ExpectWord(ReadOnlySpan<byte> word)
    {
        Need(word.Length);
        if (!buf.AsSpan(s, word.Length).SequenceEqual(word))
            throw new JsonError("...");
        s += word.Length;
    }

    public bool ParseBool()
    {
        var c = PeekTokenFirstC();
        if (c is not ('t' or 'f'))
            throw new JsonError("");
        ExpectWord(c == 't' ? "true"u8 : "false"u8);
        return c == 't';
    }

    // Returns 0 for a number that doesn't fit the type.
    public int ParseInt()
    {
        if (PeekTokenFirstC() is var c && !VLFromJson.IsFirstDigit(c))
            throw new JsonError($"! {c} {s}");
        return int.TryParse(Number(), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var n) ? n : 0;
    }

    public long ParseLong()
        => long.TryParse(Number(), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var n) ? n : 0;
    public float ParseFloat() => float.TryParse(Number(), NumberStyles.Float, CultureInfo.InvariantCulture, out var n) ? n : 0;
    public double ParseDouble() => double.TryParse(Number(), NumberStyles.Float, CultureInfo.InvariantCulture, out var n) ? n : 0;

    // Reads a number and returns its bytes as a slice of the buffer, valid until the next read.
    ReadOnlySpan<byte> Number()
    {
        if (!VLFromJson.IsFirstDigit(PeekTokenFirstC()))
            throw new JsonError("!");
        var length = 1;
        while (s + length < e || Fill())
        {
            if (!VLFromJson.IsDigit((char)buf[s + length])
                && buf[s + length] is not ((byte)'+' or (byte)'-' or (byte)'.' or (byte)'e' or (byte)'E'))
                break;
            if (++length > 1024)
                throw new JsonError("too long");
        }
        s += length;
        return buf.AsSpan(s - length, length);
    }

    // Returns the bytes between the quotation marks, without decoding escapes. The slice is valid until the next read.
    Span<byte> Quoted()
    {
        if (PeekTokenFirstC() != '"')
            throw new JsonError("--");
        for (var i = 1; ; i++)
        {
            Need(i + 1);
            var stop = buf.AsSpan(s + i, e - s - i).IndexOfAny(textStops);
            i = stop < 0 ? e - s - 1 : i + stop;
            if (buf[s + i] == '"')
            {
                s += i + 1;
                return buf.AsSpan(s - i, i - 1);
            }
            if (stop >= 0)
                i++;   // Skip the escaped character: it can't end the string.
        }
    }

    public string? ParseString()
    {
        if (PeekTokenFirstC() == 'n')
        {
            ExpectWord("null"u8);
            return null;
        }
        return Encoding.UTF8.GetString(Unescape(Quoted()));
    }

    public string? ParseValueString() => SoftStringIntern.Intern(ParseString());

    /// <summary>Reads a date. Returns the current time for null.</summary>
    public DateTime ParseDateTime() => ParseString() is { } text ? VLFromJson.ToDate(text) : DateTime.Now;

    public void ParseStringTo(Stream wr) => wr.Write(Unescape(Quoted()));

    // Decodes the escapes in place. The result is a shorter slice of `text`.
    static ReadOnlySpan<byte> Unescape(Span<byte> text)
    {
        var read = text.IndexOf((byte)'\\');
        if (read < 0)
            return text;
        var write = read;
        while (read < text.Length)
        {
            if (text[read] != '\\')
            {
                text[write++] = text[read++];
                continue;
            }
            var c = (char)text[read + 1];
            read += 2;
            if (c == 'u')
                write += Unicode(text, ref read).EncodeToUtf8(text[write..]);
            else
                text[write++] = (byte)(c switch
                {
                    '"' or '/' or '\\' => c,
                    'b' => '\b',
                    'f' => '\f',
                    'n' => '\n',
                    'r' => '\r',
                    't' => '\t',
                    _ => throw new JsonError("..."),
                });
        }
        return text[..write];
    }

    // Decodes the hex digits after \u. A character beyond 16 bits consists of two such escapes.
    static Rune Unicode(ReadOnlySpan<byte> text, ref int read)
    {
        var high = Code(text, read);
        read += 4;
        if (char.IsHighSurrogate(high) && text[read..] is [(byte)'\\', (byte)'u', ..] && Code(text, read + 2) is var low
            && char.IsLowSurrogate(low))
        {
            read += 6;
            return new Rune(high, low);
        }
        return Rune.TryCreate(high, out var rune) ? rune : Rune.ReplacementChar;
    }

    static char Code(ReadOnlySpan<byte> text, int start)
        => text.Length >= start + 4 && ushort.TryParse(text.Slice(start, 4), NumberStyles.AllowHexSpecifier,
            CultureInfo.InvariantCulture, out var code)
            ? (char)code : throw new JsonError("...");

    Brace_t ExpectOpen(char open)
    {
        var c = PeekTokenFirstC();
        if (c == 'n')
        {
            ExpectWord("null"u8);
            return Brace_t.NIL;
        }
        if (c != open)
            throw new JsonError($" {c}");
        s++;
        if (PeekTokenFirstC() == (open == '{' ? '}' : ']'))
        {
            s++;
            return Brace_t.EMPTY;
        }
        if (++depth > VLJsonBase.MaxDepth)
            throw new JsonError("Nested too deeply");
        return Brace_t.OPEN;
    }

    // Reads what follows a member or element. Returns true for the closing bracket and false for a comma.
    bool ExpectClose(char close, string? error = null)
    {
        var c = PeekTokenFirstC();
        if (c != close && c != ',')
            throw new JsonError(error ?? $"Expected Close: {c}");
        s++;
        if (c == ',')
            return false;
        depth--;
        return true;
    }

    /// <summary>Reads a value of any type. Returns whole numbers as int if they fit, and an empty object as a plain
    /// `object`.</summary>
    public object? ParseAny()
    {
        var c = PeekTokenFirstC();
        return c switch
        {
            '"' or 'n' => ParseString(),
            't' or 'f' => ParseBool(),
            '[' => AnyArray(),
            '{' => AnyObject(),
            _ when VLFromJson.IsFirstDigit(c) => AnyNumber(Number()),
            _ => throw new JsonError("Unexpected "),
        };
    }

    object?[] AnyArray()
    {
        var elements = new List<object?>();
        if (ExpectOpen('[') == Brace_t.OPEN)
            do
                elements.Add(ParseAny());
            while (!ExpectClose(']', "!"));
        return [.. elements];
    }

    object AnyObject()
    {
        if (ExpectOpen('{') != Brace_t.OPEN)
            return new object();
        var members = new Dictionary<string, object?>();
        do
        {
            var key = Key<string>();
            ExpectChar(':');
            members[key] = ParseAny();
        }
        while (!ExpectClose('}', "!"));
        return members;
    }

    static object AnyNumber(ReadOnlySpan<byte> text)
    {
        if (int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var small))
            return small;
        if (long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var large))
            return large;
        return double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var real)
            ? real : throw new JsonError("...");
    }

    /// <summary>Reads the next value and writes it to `w` as JSON text without whitespace.</summary>
    public void ParseToRaw(Stream w)
    {
        var c = PeekTokenFirstC();
        if (c == '"')
        {
            w.WriteByte((byte)'"');
            w.Write(Quoted());
            w.WriteByte((byte)'"');
        }
        else if (VLFromJson.IsFirstDigit(c))
            w.Write(Number());
        else if (c is 't' or 'f')
            w.Write(ParseBool() ? "true"u8 : "false"u8);
        else if (c is '{' or '[' or 'n')
            StructureToRaw(w, c);
        else
            throw new JsonError("!");
    }

    void StructureToRaw(Stream w, char open)
    {
        var close = open == '{' ? '}' : ']';
        var brace = ExpectOpen(open);
        if (brace == Brace_t.NIL)
        {
            w.Write("null"u8);
            return;
        }
        w.WriteByte((byte)open);
        while (brace == Brace_t.OPEN)
        {
            if (open == '{')
            {
                w.WriteByte((byte)'"');
                w.Write(Quoted());
                w.Write("\":"u8);
                ExpectChar(':', "!");
            }
            ParseToRaw(w);
            if (ExpectClose(close, ""))
                break;
            w.WriteByte((byte)',');
        }
        w.WriteByte((byte)close);
    }

    public void SkipElement() => ParseToRaw(Stream.Null);

    public object? Parse(Type ty) => VLReflectMgr.Get(ty).FromJson(this);
    public T? ParseT<T>() => VLReflectMgr.Get<T>().FromJsonT(this);

    public C? ParseCollectionDirectE<C, E>(Func<JsonToken, E?> element) where C : ICollection<E?>
    {
        var brace = ExpectOpen('[');
        if (brace == Brace_t.NIL)
            return default;
        var collection = Activator.CreateInstance<C>();
        if (brace == Brace_t.OPEN)
            do
                collection.Add(element(this));
            while (!ExpectClose(']'));
        return collection;
    }

    public D? ParseDicDirectV<D, K, V>(Func<JsonToken, V?> element) where D : IDictionary<K, V?>
    {
        var brace = ExpectOpen('{');
        if (brace == Brace_t.NIL)
            return default;
        var dictionary = Activator.CreateInstance<D>();
        if (brace == Brace_t.OPEN)
            do
            {
                var key = Key<K>();
                ExpectChar(':');
                dictionary[key] = element(this);
            }
            while (!ExpectClose('}'));
        return dictionary;
    }

    /// <summary>Reads a JSON object into a new record. Skips members that have no matching field.</summary>
    public T? ParseClassDirectT<T>(IVLRMetaT<T> mt)
    {
        var brace = ExpectOpen('{');
        if (brace == Brace_t.NIL)
            return default;
        var instance = mt.NewInstanceT()!;
        if (brace == Brace_t.OPEN)
            do
            {
                var field = mt.GetFieldMetaT(Key<string>());
                ExpectChar(':');
                if (field != null)
                    instance = field.SetFromJsonT(instance, this);
                else
                    SkipElement();
            }
            while (!ExpectClose('}'));
        return instance;
    }

    K Key<K>()
    {
        if (typeof(K) == typeof(string))
            return (K)(object)SoftStringIntern.Intern(Encoding.UTF8.GetString(Unescape(Quoted())));
        ExpectChar('"');
        var key = ParseInt();
        ExpectChar('"');
        return (K)(object)key;
    }
}
