using System.Collections.Concurrent;
using System.Text;

namespace Larkfield;

/// <summary>Implemented by records that process their fields after `FromJsonOverwrite` has set them.</summary>
public interface IAfterJsonOverwrite
{
    void OnAfterDeserialize();
}

/// <summary>Converts objects to JSON text and back. Thread-safe.</summary>
public static class VLJson
{
    static readonly VLToJson toJson = new();
    static readonly ConcurrentDictionary<Type, RecordFields> overwritten = new();

    public static void ToJson(TextWriter w, object? o) => toJson.ToJsonAny(w, o);

    public static string ToJson(object? o)
    {
        using var text = JsonText.Rent();
        toJson.Write(text, o);
        return text.ToString();
    }

    /// <summary>Writes an object as JSON in UTF-8, without a byte-order mark.</summary>
    public static byte[] ToJsonBytes(object? o)
    {
        using var text = JsonText.Rent();
        toJson.Write(text, o);
        var bytes = new byte[Encoding.UTF8.GetByteCount(text.Written)];
        Encoding.UTF8.GetBytes(text.Written, bytes);
        return bytes;
    }

    /// <summary>Reads one value. Ignores any text after it.</summary>
    public static object? ToObject(Type t, TextReader reader) => VLFromJson.CreateParser(t)(new JsonStreamReader(reader));

    public static T ToObject<T>(TextReader reader) => Read<T>(new JsonStreamReader(reader));
    public static T ToObject<T>(string json) => ToObject<T>(new StringReader(json));

    /// <summary>Reads one value and interns its strings permanently. Use it only for data that is needed until the
    /// program ends.</summary>
    public static T ToObjectInterned<T>(TextReader reader) => Read<T>(new JsonStreamReaderInterned(reader));
    public static T ToObjectInterned<T>(string json) => ToObjectInterned<T>(new StringReader(json));

    static T Read<T>(JsonStreamReader reader)
    {
        if (default(T) == null)
            return JsonParser<T>.Shared.Read(reader);
        // A value type can't be null, so null in the JSON text is an error.
        return JsonParser<T>.Shared.ReadObject(reader) is T value
            ? value : throw new JsonParseError($"null where a {typeof(T)} is expected");
    }

    /// <summary>Sets the public fields that the JSON text contains and leaves the others unchanged. An empty text
    /// changes nothing. Unlike `ToObject`, it ignores JSON attributes and uses the fields' own names.</summary>
    public static void FromJsonOverwrite(string? json, object record)
    {
        if (string.IsNullOrEmpty(json))
            return;
        var reader = new JsonStreamReader(new StringReader(json));
        if (VLFromJson.IsNull(reader, '{'))
            return;
        overwritten.GetOrAdd(record.GetType(), RecordFields.ByName).Fill(record, reader);
        (record as IAfterJsonOverwrite)?.OnAfterDeserialize();
    }

    public sealed class WrapperJsonArray<T>
    {
        public T[]? array;
    }

    public static T[]? ToJsonArray<T>(string json)
    {
        var wrapper = new WrapperJsonArray<T>();
        FromJsonOverwrite($"{{\"array\":{json}}}", wrapper);
        return wrapper.array;
    }

    public static List<T>? ToJsonList<T>(string? json) => string.IsNullOrEmpty(json) ? null : [.. ToJsonArray<T>(json) ?? []];
}
