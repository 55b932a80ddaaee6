using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>An object that writes its own JSON. It can use `toJson` to write its parts.</summary>
public interface IVLToJsonMarshaler
{
    void Marshal(VLToJson toJson, TextWriter w);
}

/// <summary>An object that updates its fields before it is written to JSON.</summary>
public interface IVLToJsonPreProcess
{
    void PreProcess();
}

/// <summary>A string that already contains JSON and is written unchanged.</summary>
public class JsonRawMessage
{
    public string? rawMessage;
}

/// <summary>Writes objects as JSON without whitespace. Members and elements are written by their declared type, or by
/// their actual type if they are declared as `object`. Thread-safe.</summary>
public sealed class VLToJson : VLJsonBase
{
    readonly ConcurrentDictionary<Type, JsonWriter> cache = new();

    /// <summary>Returns a custom writer for a type, or null to use the built-in one.</summary>
    public Func<Type, Action<TextWriter, object?>?>? customJson;

    public void ToJsonAny(TextWriter w, object? o)
    {
        if (w is JsonText text)
        {
            Write(text, o);
            return;
        }
        using var rented = JsonText.Rent();
        Write(rented, o);
        w.Write(rented.Written);
    }

    public void ToJsonAny(JsonRawMessage raw, object? o)
    {
        using var text = JsonText.Rent();
        Write(text, o);
        raw.rawMessage = text.ToString();
    }

    public Action<TextWriter, object?> CreateToJson(Type type)
    {
        var writer = Writer(type);
        return (w, o) =>
        {
            if (w is JsonText text)
            {
                writer.WriteObject(text, o);
                return;
            }
            using var rented = JsonText.Rent();
            writer.WriteObject(rented, o);
            w.Write(rented.Written);
        };
    }

    /// <summary>Makes `f` write all values of this type.</summary>
    public void RegisterType(Type type, Action<TextWriter, object?> f) => Writer(type).Replace(f);

    /// <summary>Writes dictionaries of this type with one entry per line.</summary>
    public void RegisterPrettyDic(Type type) => Writer(type).ReplaceByPrettyDictionary();

    public static void EscapeString(TextWriter w, string s)
    {
        using var text = JsonText.Rent();
        text.Quoted(s);
        w.Write(text.Written);
    }

    internal void Write(JsonText text, object? o)
    {
        if (o == null)
            text.Write("null");
        // A plain `object` has no members. Its writer would call this method again, and so on forever.
        else if (o.GetType() == typeof(object))
            text.Write("{}");
        else
            Writer(o.GetType()).WriteObject(text, o);
    }

    internal JsonWriter<V> Writer<V>() => (JsonWriter<V>)Writer(typeof(V));

    JsonWriter Writer(Type type) => cache.GetOrAdd(type, static (type, json) => JsonWriter.Of(type, json), this);
}
