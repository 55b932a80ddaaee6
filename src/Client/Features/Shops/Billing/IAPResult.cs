using System.Globalization;
using System.Text.Json;
using Larkfield;

namespace HalvernS.IAP;

public static class ResultCode
{
    public const int OK = 0, INITIALIZE_FAIL = 1, PARAMETER_INVALIDATE = 2, MARKET_ERROR = 3, NO_SUPPORTED_API = 4,
        EXCEPTION_OCCURE = 6, NO_SUPPORTED_GOOGLEPLAY = 8, ITEM_INVALIDATE = 8, PURCHASE_INCOMPLETE = 9;
}

public interface IResult
{
    int getResponse();
    string getMessage();
    bool isSuccess();
    string toJSONString();
}

/// <summary>The result of a billing request. Code 0 means success; other codes are defined by the store.</summary>
public sealed class IAPResult : IResult
{
    const string KEY_CODE = "code", KEY_MSG = "msg";

    readonly int response;
    readonly string message;

    public IAPResult(int response, string message) => (this.response, this.message) = (response, message);

    /// <summary>Reads a reply of the billing SDK. An unreadable one counts as a failure.</summary>
    public IAPResult(string? json)
    {
        try
        {
            var answer = JSONParser.Parse(json);
            (response, message) = (answer.Int(KEY_CODE), answer.Text(KEY_MSG));
            EngineLog.Info($"result : code > {response} , msg > {message}");
        }
        catch (Exception e) when (JSONParser.IsFault(e))
        {
            EngineLog.Error("The billing kit's answer can't be read: " + e.Message);
            (response, message) = (Unreadable.response, Unreadable.message);
        }
    }

    internal static IAPResult Unreadable { get; } = new(ResultCode.EXCEPTION_OCCURE, "Exception occured");
    internal static IAPResult NotSupported { get; }
        = new(ResultCode.NO_SUPPORTED_API, "This API is not supported in this market.");

    public int getResponse() => response;
    public string getMessage() => message;
    public bool isSuccess() => response == ResultCode.OK;

    public string toJSONString() => JSONParser.Write((KEY_CODE, response), (KEY_MSG, message));
}

/// <summary>Reads and writes the JSON about purchases that the game exchanges with its server and the billing
/// SDK.</summary>
public static class JSONParser
{
    public static bool hasKey(JsonElement value, string key)
        => value.ValueKind == JsonValueKind.Object && value.TryGetProperty(key, out _);

    internal static JsonElement Parse(string? json) => JsonElement.Parse(json ?? throw new FormatException("There is no text"));

    /// <summary>Returns the value of a required key as text. Throws if the key is missing.</summary>
    internal static string Text(this JsonElement value, string key)
        => value.ValueKind == JsonValueKind.Object && value.TryGetProperty(key, out var found) ? found.Text()
            : throw new FormatException($"There is no {key}");

    internal static string Text(this JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.String => value.GetString()!,
        JsonValueKind.Number or JsonValueKind.True or JsonValueKind.False => value.GetRawText(),
        _ => throw new FormatException("A text or a number is missing"),
    };

    internal static string Text(this JsonElement value, string key, string otherwise)
        => hasKey(value, key) ? value.Text(key) : otherwise;
    internal static int Int(this JsonElement value, string key) => int.Parse(value.Text(key), CultureInfo.InvariantCulture);
    internal static long Long(this JsonElement value, string key) => long.Parse(value.Text(key), CultureInfo.InvariantCulture);

    /// <summary>Whether an exception can be caused by invalid JSON.</summary>
    internal static bool IsFault(Exception e)
        => e is JsonException or FormatException or OverflowException or KeyNotFoundException or InvalidOperationException;

    /// <summary>Fills a record from JSON. If a field is invalid, it and all following fields keep their
    /// defaults.</summary>
    internal static void Fill(string? json, Action<JsonElement> read)
    {
        if (json == null)
            return;
        try
        {
            read(Parse(json));
        }
        catch (Exception e) when (IsFault(e))
        {
            EngineLog.Error("A billing record can't be read whole: " + e.Message);
        }
    }

    internal static string Write(params ReadOnlySpan<(string Key, object? Value)> members)
    {
        var all = new Dictionary<string, object?>();
        foreach (var (key, value) in members)
            all.Add(key, value);
        return Internal.Utils.ToJson(all)!;
    }
}

[UnusedHere]
public static class Utility
{
    public static bool jsonDataContainsKey(JsonElement value, string key) => JSONParser.hasKey(value, key);
}
