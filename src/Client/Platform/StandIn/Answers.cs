using System.Text.Json;
using System.Text.Json.Nodes;

namespace Larkfield;

/// <summary>Scripted replies of the simulated publisher services. The setting PUBLISHER_ANSWERS contains them as JSON.
/// For each call, it lists the fields that differ from the usual reply:
/// <code>
///     { "hvg_session_signIn": { "code": 65539, "message": "offline" }, "hvg_uiview_show": { "states": [0, 1] } }
/// </code>
/// The optional field "times" limits how often a scripted reply is used.</summary>
public static class Answers
{
    public const string Setting = "PUBLISHER_ANSWERS";

    /// <summary>Sets the reply that the simulated SDK gives to calls of this name. Null restores the usual
    /// reply.</summary>
    public static void Script(string call, JsonObject? answer)
    {
        var all = Read();
        if (answer == null)
            all.Remove(call);
        else
            all[call] = answer;
        KeyValueStore.Set(Setting, all.ToJsonString());
    }

    public static bool IsScripted(string call) => Read().ContainsKey(call);

    /// <summary>Returns the reply that a developer or test has prepared for this call of the simulated SDK. Null means
    /// the usual reply.</summary>
    public static JsonObject? Take(string call)
    {
        var all = Read();
        if (all[call] is not JsonObject answer)
            return null;
        if (answer["times"] is { } times)
        {
            var left = times.GetValue<int>() - 1;
            answer.Remove("times");
            Script(call, left > 0 ? new(answer.DeepClone().AsObject()) { ["times"] = left } : null);
        }
        return answer;
    }

    static JsonObject Read()
    {
        var text = KeyValueStore.GetText(Setting);
        if (text == "")
            return [];
        try
        {
            return JsonNode.Parse(text) as JsonObject ?? [];
        }
        catch (JsonException e)
        {
            Log.Error($"The setting {Setting} is no JSON: {e.Message}");
            return [];
        }
    }
}
