using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using MoonSharp.Interpreter;
using Table = MoonSharp.Interpreter.Table;

namespace Larkfield;

/// <summary>The functions `json.parse(text)` and `json.serialize(table)` for scripts. A table with elements from index
/// 1 on becomes an array, and JSON null becomes nil.</summary>
static class LuaJson
{
    public static Table Library(Script state) => new(state)
    {
        ["parse"] = DynValue.NewCallback(
            (context, a) => Parse(context.GetScript(), a.AsType(0, "parse", DataType.String).String)),
        ["serialize"] = DynValue.NewCallback((_, a) => DynValue.NewString(Serialize(a[0]))),
    };

    static DynValue Parse(Script state, string text)
    {
        try
        {
            using var json = JsonDocument.Parse(text);
            return Read(state, json.RootElement);
        }
        catch (JsonException e)
        {
            throw new ScriptRuntimeException("This is no JSON: " + e.Message);
        }
    }

    static DynValue Read(Script state, JsonElement json)
    {
        switch (json.ValueKind)
        {
            case JsonValueKind.String: return DynValue.NewString(json.GetString());
            case JsonValueKind.Number: return DynValue.NewNumber(json.GetDouble());
            case JsonValueKind.True: return DynValue.True;
            case JsonValueKind.False: return DynValue.False;
            case JsonValueKind.Null: return DynValue.Nil;
        }
        var table = new Table(state);
        if (json.ValueKind == JsonValueKind.Array)
            // an enumerator, because access by index would search from the start each time
            foreach (var (i, element) in json.EnumerateArray().Index())
                table.Set(i + 1, Read(state, element));
        else
            foreach (var member in json.EnumerateObject())
                table.Set(member.Name, Read(state, member.Value));
        return DynValue.NewTable(table);
    }

    static string Serialize(DynValue value)
    {
        var buffer = new MemoryStream();
        using (var json = new Utf8JsonWriter(buffer, new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping }))
            Write(json, value);
        return Encoding.UTF8.GetString(buffer.ToArray());
    }

    static void Write(Utf8JsonWriter json, DynValue value)
    {
        if (json.CurrentDepth > 64)
            throw new ScriptRuntimeException("The table is too deep for JSON, or contains itself");
        // A small table can produce a huge text if it refers to the same inner table many times.
        if (json.BytesCommitted + json.BytesPending > LuaSandbox.LongestText)
            throw new ScriptRuntimeException("The table is too large for JSON");
        switch (value.Type)
        {
            case DataType.String: json.WriteStringValue(value.String); break;
            case DataType.Boolean: json.WriteBooleanValue(value.Boolean); break;
            case DataType.Number when double.IsFinite(value.Number): json.WriteNumberValue(value.Number); break;
            case DataType.Table when value.Table.Length > 0:
                json.WriteStartArray();
                for (var i = 1; i <= value.Table.Length; i++)
                    Write(json, value.Table.Get(i));
                json.WriteEndArray();
                break;
            case DataType.Table:
                json.WriteStartObject();
                foreach (var pair in value.Table.Pairs)
                {
                    json.WritePropertyName(pair.Key.ToPrintString());
                    Write(json, pair.Value);
                }
                json.WriteEndObject();
                break;
            default: json.WriteNullValue(); break;
        }
    }
}
