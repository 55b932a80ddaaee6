using System.Collections.Concurrent;
using System.Globalization;

namespace Larkfield;

/// <summary>Reads objects from JSON text. The parser for each type is created once, from the parsers of its members.
/// Thread-safe if each thread uses its own `JsonStreamReader`.</summary>
public sealed partial class VLFromJson : VLJsonBase
{
    static readonly ConcurrentDictionary<Type, Func<JsonStreamReader, object?>> parserByType = new();

    VLFromJson() { }

    /// <summary>Returns a function that reads a value of this type. For a JSON null, the function returns null if the
    /// type is stored as an object, an array or a string.</summary>
    public static Func<JsonStreamReader, object?> CreateParser(Type t)
        => parserByType.GetOrAdd(t, static t => JsonParser.Of(t).ReadObject);

    public static object? ParseAny(JsonStreamReader reader)
    {
        var c = reader.GetNonBlankC();
        reader.Push(c);
        return c switch
        {
            '"' => ParseString(reader),
            '[' => JsonParser<object?[]>.Shared.Read(reader),
            '{' => JsonParser<Dictionary<string, object?>>.Shared.Read(reader),
            '-' or (>= '0' and <= '9') => ParseDigit2(reader),
            _ => Word(reader) switch
            {
                "true" => true,
                "false" => false,
                "null" => null,
                var word => throw new JsonParseError(new(word))
            },
        };
    }

    /// <summary>Reads a value of any type and ignores it.</summary>
    internal static void Skip(JsonStreamReader reader)
    {
        var c = reader.GetNonBlankC();
        switch (c)
        {
            case '"':
                reader.TextToQuote();
                break;
            case '{':
                reader.Open();
                while (reader.Next('}'))
                {
                    ParseKeyString(reader, out _);
                    ExpectColon(reader);
                    Skip(reader);
                }
                break;
            case '[':
                reader.Open();
                while (reader.Next(']'))
                    Skip(reader);
                break;
            case '-' or (>= '0' and <= '9'):
                reader.Push(c);
                NumberText(reader, out _);
                break;
            default:
                reader.Push(c);
                if (Word(reader) is not ("true" or "false" or "null") and var word)
                    throw new JsonParseError(new(word));
                break;
        }
    }

    internal static void ExpectColon(JsonStreamReader reader)
    {
        if (reader.GetNonBlankC() != ':')
            throw new JsonParseError("Expected :");
    }

    /// <summary>Reads the opening bracket and returns false, or reads null and returns true.</summary>
    public static bool IsNull(JsonStreamReader reader, char expectedChar)
    {
        var c = reader.GetNonBlankC();
        if (c == expectedChar)
        {
            reader.Open();
            return false;
        }
        if (c == 'n' && Word(reader.Push(c)) is "null")
            return true;
        throw new JsonParseError($"Exceptected '{expectedChar}': {c}");
    }

    public static string? ParseString(JsonStreamReader reader)
    {
        var text = ParseKeyString(reader, out var isNull);
        return isNull ? null : reader.Intern(text);
    }

    /// <summary>Reads a string and returns it as a slice of the buffer, valid until the next read. Returns an empty
    /// slice for null and at the end of the input.</summary>
    internal static ReadOnlySpan<char> ParseKeyString(JsonStreamReader reader, out bool isNull)
    {
        isNull = false;
        if (reader.AtEnd())
            return "";
        var c = reader.GetC();
        if (c == '"')
            return reader.TextToQuote();
        var word = Word(reader.Push(c));
        isNull = word is "null";
        return isNull ? "" : throw new JsonParseError($"Unexpected : {word}");
    }

    // Reads a word such as "true": the next character, and all letters and digits after it.
    static ReadOnlySpan<char> Word(JsonStreamReader reader)
    {
        if (reader.AtEnd())
            return "";
        var length = 1;
        while (reader.begin + length < reader.end || reader.Fill())
        {
            if (!IsAlphaDigit(reader.buf[reader.begin + length]))
                break;
            length++;
        }
        reader.begin += length;
        return reader.buf.AsSpan(reader.begin - length, length);
    }

    public static bool ParseBool(JsonStreamReader reader)
    {
        reader.SkipBlank();
        if (IsFirstDigit(reader.buf[reader.begin]))
            return ParseReal<double>(reader) != 0;
        return Word(reader) switch
        {
            "true" => true,
            "false" => false,
            var word => throw new JsonParseError($"Illegal bool type: {word}"),
        };
    }

    internal static char ParseChar(JsonStreamReader reader)
    {
        reader.SkipBlank();
        if (reader.buf[reader.begin] != '"')
            return (char)ParseInteger<ushort>(reader);
        var text = ParseKeyString(reader, out _);
        return text.Length == 1 ? text[0] : throw new JsonParseError($"Not one character: {text}");
    }

    /// <summary>Reads a date. Converts it to local time if the text contains a time zone. Returns the current time for
    /// null.</summary>
    public static DateTime ParseDateTime(JsonStreamReader reader)
    {
        var text = ParseKeyString(reader, out var isNull);
        return isNull ? DateTime.Now : ToDate(text);
    }

    /// <summary>Parses a date. Servers send the last second of 9999 in UTC for "never". East of Greenwich this exceeds
    /// the latest local date, so that date is returned instead.</summary>
    internal static DateTime ToDate(ReadOnlySpan<char> text)
        => DateTime.TryParse(text, CultureInfo.InvariantCulture, out var date)
            ? date : DateTimeOffset.Parse(text, CultureInfo.InvariantCulture).LocalDateTime;

    public static UUID? ParseUUID(JsonStreamReader reader)
    {
        var text = ParseKeyString(reader, out var isNull);
        return isNull ? null : new UUID(new string(text));
    }

    public static byte[]? ParseByteArray(JsonStreamReader reader)
    {
        var text = ParseKeyString(reader, out var isNull);
        return isNull ? null : Convert.FromBase64String(new string(text));
    }

    /// <summary>Returns the hash by which an `IFJsonObject` recognizes the name of a member.</summary>
    public static int QHash(ReadOnlySpan<char> key)
    {
        var h = 0u;
        for (var i = 0; i < key.Length; i++)
            h = (h + key[i]) << 7 | (h - (uint)i) >> 25;
        return (int)h;
    }

    public static bool IsAlpha(char c) => char.IsAsciiLetter(c) || c == '_';
    public static bool IsDigit(char c) => char.IsAsciiDigit(c);
    public static bool IsFirstDigit(char c) => IsDigit(c) || c == '-';
    public static bool IsAlphaDigit(char c) => IsAlpha(c) || IsDigit(c);

    public static int HexToInt(char ch) => ch switch
    {
        >= '0' and <= '9' => ch - '0',
        >= 'A' and <= 'F' => ch - 'A' + 10,
        >= 'a' and <= 'f' => ch - 'a' + 10,
        _ => -1,
    };
}
