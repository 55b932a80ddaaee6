using System.Globalization;
using System.Text.Json;

namespace HalvernS.Internal;

/// <summary>A reply from the SDK, as a JSON object. A missing member is read as null, 0 or false.</summary>
public sealed class CallbackMessage
{
    readonly string message;
    readonly Dictionary<string, JsonElement> messageDic;

    public CallbackMessage(string message)
    {
        this.message = message;
        messageDic = DicExtension.Read(message);
    }

    public int GetHandlerNum() => GetInt("handlerNum");

    public Result? GetResult()
    {
        if (!messageDic.TryGetValue("result", out var value))
            return null;
        var result = DicExtension.Members(value);
        return new(result.GetString("domain"), result.GetInt("code"), result.GetInt("detailCode"), result.GetString("message"));
    }

    public string? GetString(string key) => messageDic.GetString(key);
    public int GetInt(string key) => messageDic.GetInt(key);
    public bool GetBool(string key) => messageDic.GetBool(key);

    public List<JsonElement>? GetList(string key)
        => Find(key) is { ValueKind: JsonValueKind.Array } list ? [.. list.EnumerateArray()] : null;

    public Dictionary<string, JsonElement>? GetDictionary(string key)
        => Find(key) is { ValueKind: JsonValueKind.Object } o ? DicExtension.Members(o) : null;

    /// <summary>Reads a list of JSON objects and converts each with `make`. Returns null if the list is
    /// missing.</summary>
    public List<T>? GetList<T>(string key, Func<Dictionary<string, JsonElement>, T> make)
        => GetList(key)?.ConvertAll(element => make(DicExtension.Members(element)));

    public T? GetRecord<T>(string key, Func<Dictionary<string, JsonElement>, T> make) where T : class
        => GetDictionary(key) is { } members ? make(members) : null;

    JsonElement? Find(string key)
    {
        if (messageDic.TryGetValue(key, out var value))
            return value;
        Log.Warning("[CallbackMessage] Key not found : " + key);
        return null;
    }

    public override string ToString() => message;
}

/// <summary>Reads typed values from a JSON object. Numbers and booleans may also be given as strings.</summary>
public static class DicExtension
{
    /// <summary>Parses a JSON object. Throws a JsonException if the text is anything else.</summary>
    internal static Dictionary<string, JsonElement> Read(string text)
    {
        using var document = JsonDocument.Parse(text);
        return Members(document.RootElement.Clone());
    }

    internal static Dictionary<string, JsonElement> Members(JsonElement element)
    {
        if (element.ValueKind != JsonValueKind.Object)
            throw new JsonException($"An object is expected, not {element.ValueKind}");
        var members = new Dictionary<string, JsonElement>();
        foreach (var member in element.EnumerateObject())
            members[member.Name] = member.Value;
        return members;
    }

    public static string? GetString(this Dictionary<string, JsonElement> data, string key) => Text(data, key);
    public static int GetInt(this Dictionary<string, JsonElement> data, string key)
        => Text(data, key) is { } text ? int.Parse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture) : 0;
    public static bool GetBool(this Dictionary<string, JsonElement> data, string key)
        => Text(data, key) is { } text && bool.Parse(text);

    static string? Text(Dictionary<string, JsonElement> data, string key)
    {
        if (data.TryGetValue(key, out var value))
            return AsText(value);
        EngineLog.Info("key not found : " + key);
        return null;
    }

    internal static string? AsText(JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.Null => null,
        JsonValueKind.String => value.GetString(),
        _ => value.GetRawText(),
    };
}
