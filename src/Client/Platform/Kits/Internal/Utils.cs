global using EngineLog = Larkfield.Engine.Log;   // the publisher's kits have a Log of their own

using System.Text.Encodings.Web;
using System.Text.Json;

namespace HalvernS.Internal;

public static class Utils
{
    static readonly JsonSerializerOptions Plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>Writes an object as JSON: maps as objects, lists as arrays, records by their properties, enumerations
    /// as numbers.</summary>
    public static string? ToJson(object? obj) => obj == null ? null : JsonSerializer.Serialize(obj, Plain);
}
