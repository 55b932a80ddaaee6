using System.Reflection;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Sets the allowed range for the numbers in a handler's parameter, including those inside a list or record.
/// The default is 0 or more.</summary>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class BetweenAttribute(long least, long most) : Attribute
{
    public long Least => least;
    public long Most => most;
}

/// <summary>Sets the maximum length of a string in a handler's parameter, or the maximum number of entries in a list,
/// including nested lists. The defaults are 1,000 characters and 400 entries. No client sends more entries than a full
/// bag has, and long lists could slow down the server for all players.</summary>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class LongestAttribute(int length) : Attribute
{
    public const int Text = 1000, List = 400;
    public int Length => length;
}

/// <summary>Reads one argument of a call for its handler. Rejects the call if the argument has the wrong type, a number
/// is out of range, or a string or list is too long. Converts null to an empty string or list.</summary>
sealed class Argument(ParameterInfo parameter)
{
    readonly Type type = parameter.ParameterType;
    readonly BetweenAttribute range = parameter.GetCustomAttribute<BetweenAttribute>() ?? new(0, long.MaxValue);
    readonly int? longest = parameter.GetCustomAttribute<LongestAttribute>()?.Length;

    public object Read(JsonElement sent)
    {
        try
        {
            var value = sent.ValueKind == JsonValueKind.Null ? ClientCall.Empty(type)
                : CountEntries(sent) <= (longest ?? LongestAttribute.List) ? sent.Deserialize(type, Json.Wire)
                : null;
            return value ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
        // `InvalidOperationException` is thrown for invalid Unicode.
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
    }

    // Counts the entries of a list or record, including nested ones. Rejects the call if a number is out of range, a
    // string is too long, or an entry is null.
    int CountEntries(JsonElement value)
    {
        var isAllowed = value.ValueKind switch
        {
            JsonValueKind.Number => value.TryGetInt64(out var number) && number >= range.Least && number <= range.Most,
            JsonValueKind.String => IsShort(value.GetString()!),
            JsonValueKind.Array => value.EnumerateArray().All(entry => entry.ValueKind != JsonValueKind.Null),
            JsonValueKind.Object => value.EnumerateObject().All(member => IsShort(member.Name)),
            _ => true,
        };
        if (!isAllowed)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        return value.ValueKind switch
        {
            JsonValueKind.Array => value.EnumerateArray().Sum(entry => 1 + CountEntries(entry)),
            JsonValueKind.Object => value.EnumerateObject().Sum(member => 1 + CountEntries(member.Value)),
            _ => 0,
        };
    }

    bool IsShort(string text) => text.Length <= (longest ?? LongestAttribute.Text);
}
