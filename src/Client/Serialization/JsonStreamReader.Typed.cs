using System.Globalization;

namespace Larkfield;

/// <summary>The key of a JSON member. It refers to the reader's buffer, so it is valid only until the next
/// read.</summary>
public readonly struct JsonKeyString(ReadOnlyMemory<char> k)
{
    public bool CheckEqual(string other) => k.Span.SequenceEqual(other);
    internal int Hash => VLFromJson.QHash(k.Span);
}

/// <summary>An object that reads its own members from JSON. `__FastSet` is called once for each member and must skip
/// unknown ones with `ParseAny`.</summary>
public interface IFJsonObject
{
    void __FastSet(JsonStreamReader r, int hash, JsonKeyString key);
}

/// <summary>A reader for objects that set their members by a string key. `FJSONSample` is an example.</summary>
[UnusedHere]
public sealed class FastJsonStream(TextReader reader) : JsonStreamReader(reader);

/// <summary>An example of an object that is read with `FastJsonStream`.</summary>
[UnusedHere]
public class FJSONSample
{
    public int maxvalue;

    public void FastSet(string key, FastJsonStream r)
    {
        if (key == "maxvalue")
            maxvalue = r.ParseNumber<int>();
        else
            r.ParseAny();
    }
}

/// <summary>Methods for code that knows the type of the next value. They accept missing commas between members and
/// elements.</summary>
public partial class JsonStreamReader
{
    public static bool IsDigit(char ch) => VLFromJson.IsDigit(ch);

    // Truncates a fraction: 2.7 becomes 2. `ParseNumber<int>` rounds it to 3.
    public int ParseInt() => checked((int)ParseLong());
    public long ParseLong()
        => VLFromJson.ParseDigit2(this) is var number && number is long whole ? whole : checked((long)(double)number);
    public T ParseNumber<T>() where T : struct => JsonParser<T>.Shared.Read(this);
    public bool ParseBool() => VLFromJson.ParseBool(this);
    public string? ParseString() => VLFromJson.ParseString(this);
    public DateTime ParseDateTime() => VLFromJson.ParseDateTime(this);
    public UUID? ParseUUID() => VLFromJson.ParseUUID(this);
    public JsonKeyString ParseKeyString() => new(Keep(VLFromJson.ParseKeyString(this, out _)));
    public void ParseAny() => VLFromJson.Skip(this);

    public List<T>? ParseList<T>(Func<T> parse)
    {
        if (!IsBeginWith('['))
            return null;
        var list = new List<T>();
        if (!IsEmpty(']'))
            do
                list.Add(parse());
            while (!IsTerminate(']'));
        return list;
    }

    public T[]? ParseArray<T>(Func<T> parse) => ParseList(parse)?.ToArray();
    public List<T?>? ParseListObjectWithType<T>() where T : IFJsonObject, new() => ParseList(ParseObject<T>);

    public Dictionary<string, T>? ParseDict<T>(Func<T> v) => Members(key => key, v);
    public Dictionary<int, T>? ParseDictInt<T>(Func<T> v) => Members(Number<int>, v);
    public Dictionary<long, T>? ParseDictLong<T>(Func<T> v) => Members(Number<long>, v);

    static K Number<K>(string key) where K : IParsable<K>
        => K.TryParse(key, CultureInfo.InvariantCulture, out var number)
            ? number : throw new JsonParseError("Exceped Number: " + key);

    Dictionary<K, T>? Members<K, T>(Func<string, K> keyOf, Func<T> v) where K : notnull
    {
        if (!IsBeginWith('{'))
            return null;
        var members = new Dictionary<K, T>();
        if (!IsEmpty('}'))
            do
            {
                var key = keyOf(ParseString() ?? "");
                ExpectColon();
                members[key] = v();
            }
            while (!IsTerminate('}'));
        return members;
    }

    public T? ParseObject<T>() where T : IFJsonObject, new()
    {
        if (!IsBeginWith('{'))
            return default;
        var o = new T();
        if (!IsEmpty('}'))
            do
            {
                var key = ParseKeyString();
                ExpectColon();
                o.__FastSet(this, key.Hash, key);
            }
            while (!IsTerminate('}'));
        return o;
    }

    // Copies the text to a second buffer, because further reading may overwrite the first one.
    ReadOnlyMemory<char> Keep(ReadOnlySpan<char> text)
    {
        if (text.Length > xbuf.Length)
            xbuf = new char[1024];
        text.CopyTo(xbuf);
        return xbuf.AsMemory(0, text.Length);
    }

    /// <summary>Reads the opening bracket `cBegin` and returns true, or reads `null` and returns false. Throws if
    /// anything else comes next.</summary>
    public bool IsBeginWith(char cBegin)
    {
        var c = GetNonBlankC();
        if (c == 'n')
        {
            foreach (var expected in "ull")
                if ((c = GetC()) != expected)
                    throw ParseError("Exceped null?? " + c);
            return false;
        }
        if (c != cBegin)
            throw ParseError($"Exceped: {cBegin} found:{c}");
        Open();
        return true;
    }

    /// <summary>Skips a comma if one comes next. Then reads the closing bracket `cEnd` and returns true, or returns
    /// false if something else follows.</summary>
    public bool IsTerminate(char cEnd)
    {
        if (GetNonBlankC() is var c && c == ',')
            c = GetNonBlankC();
        opened = false;
        if (c == cEnd)
            depth--;
        else
            Push(c);
        return c == cEnd;
    }

    bool IsEmpty(char close)
    {
        SkipBlank();
        return buf[begin] == close && IsTerminate(close);
    }

    void ExpectColon()
    {
        if (GetNonBlankC() != ':')
            throw ParseError("Exceped : ");
    }
}
