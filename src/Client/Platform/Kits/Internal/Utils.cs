global using EngineLog = Larkfield.Engine.Log;   // An alias, because the namespace `HalvernS` has its own class `Log`.

using System.Text.Encodings.Web;
using System.Text.Json;

namespace HalvernS.Internal;

public static class Utils
{
    static readonly JsonSerializerOptions Plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>Serializes an object as JSON: dictionaries as objects, lists as arrays, records by their properties,
    /// enums as numbers.</summary>
    public static string? ToJson(object? obj) => obj == null ? null : JsonSerializer.Serialize(obj, Plain);
}
