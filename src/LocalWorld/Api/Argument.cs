using System.Reflection;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>Sets the range of the numbers in a handler's parameter, also inside a list or record. Without it they must
/// be 0 or more.</summary>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class BetweenAttribute(long least, long most) : Attribute
{
    public long Least => least;
    public long Most => most;
}

/// <summary>Sets how many characters a text in a handler's parameter may have, or how many entries a list, together
/// with those of lists inside it. Without it that is 1,000 characters and 400 entries: no client sends more than the
/// fullest bag, and each entry may cost all players time.</summary>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class LongestAttribute(int length) : Attribute
{
    public const int Text = 1000, List = 400;
    public int Length => length;
}

/// <summary>Reads one argument of a call for its handler. The call is refused when the argument is of another type, a
/// number in it is outside its range, or a text or list is too long. Null becomes an empty text or list.</summary>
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
        catch (Exception e) when (e is JsonException or InvalidOperationException)   // the latter: broken Unicode
        {
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
    }

    // Counts the entries of a list or record, and of those inside it. Refuses the call for a number outside the range,
    // a text that is too long, or an absent entry.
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
