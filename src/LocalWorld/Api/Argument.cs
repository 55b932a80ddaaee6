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

/// <summary>Sets how many characters a text, or entries a list, in a handler's parameter may have. Without it that is
/// 1,000.</summary>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class LongestAttribute(int length) : Attribute
{
    public int Length => length;
}

/// <summary>Reads one argument of a call for its handler. The call is refused when the argument is of another type, a
/// number in it is outside its range, or a text or list is too long. Null becomes an empty text or list.</summary>
sealed class Argument(ParameterInfo parameter)
{
    readonly Type type = parameter.ParameterType;
    readonly BetweenAttribute range = parameter.GetCustomAttribute<BetweenAttribute>() ?? new(0, long.MaxValue);
    readonly int longest = parameter.GetCustomAttribute<LongestAttribute>()?.Length ?? 1000;

    public object Read(JsonElement sent)
    {
        try
        {
            var value = sent.ValueKind == JsonValueKind.Null ? ClientCall.Empty(type)
                : IsWithinLimits(sent) ? sent.Deserialize(type, Json.Wire)
                : null;
            return value ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)   // the latter: broken Unicode
        {
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
    }

    bool IsWithinLimits(JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.Number => value.TryGetInt64(out var number) && number >= range.Least && number <= range.Most,
        JsonValueKind.String => value.GetString()!.Length <= longest,
        JsonValueKind.Array => value.GetArrayLength() <= longest
            && value.EnumerateArray().All(entry => entry.ValueKind != JsonValueKind.Null && IsWithinLimits(entry)),
        JsonValueKind.Object => value.GetPropertyCount() <= longest
            && value.EnumerateObject().All(member => member.Name.Length <= longest && IsWithinLimits(member.Value)),
        _ => true,
    };
}
