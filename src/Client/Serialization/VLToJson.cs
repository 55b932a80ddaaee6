using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>An object that writes its whole JSON value itself, with the writer's help for its parts.</summary>
public interface IVLToJsonMarshaler
{
    void Marshal(VLToJson toJson, TextWriter w);
}

/// <summary>An object that brings its fields up to date before it is written.</summary>
public interface IVLToJsonPreProcess
{
    void PreProcess();
}

/// <summary>A value that is JSON text already and is written as it stands.</summary>
public class JsonRawMessage
{
    public string? rawMessage;
}

/// <summary>Writes objects as JSON without blanks. Members, elements and values are written by their declared type,
/// and by their own type where object is declared. Any thread may write.</summary>
public sealed class VLToJson : VLJsonBase
{
    readonly ConcurrentDictionary<Type, JsonWriter> cache = new();

    /// <summary>Gives the writer of a type, or null for the built-in one. Asked before the built-in rules.</summary>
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

    /// <summary>Registers a function that writes a type, also as a field of records that were written before.</summary>
    public void RegisterType(Type type, Action<TextWriter, object?> f) => Writer(type).Replace(f);

    /// <summary>Has dictionaries of this type written with a line for each entry.</summary>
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
        else if (o.GetType() == typeof(object))   // the writer of that type would come back here for ever
            text.Write("{}");
        else
            Writer(o.GetType()).WriteObject(text, o);
    }

    internal JsonWriter<V> Writer<V>() => (JsonWriter<V>)Writer(typeof(V));

    JsonWriter Writer(Type type) => cache.GetOrAdd(type, static (type, json) => JsonWriter.Of(type, json), this);
}
