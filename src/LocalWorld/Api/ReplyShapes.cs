using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// What a reply holds when no handler says more: an empty value for each field of the call's response record.
/// The client walks lists without asking whether they are there.
static class ReplyShapes
{
    static readonly Assembly Records = typeof(ClientStateAttribute).Assembly;
    static readonly ConcurrentDictionary<string, object?[]> Known = new();

    public static object?[] Of(string method) => Known.GetOrAdd(method, Find);

    static object?[] Find(string method)
    {
        var (area, name) = method.Split('.') is [var a, var n] ? (a, n) : ("", method);
        var record = Records.GetType($"RC.{area}")?.GetNestedType($"{name}_res", BindingFlags.Public | BindingFlags.NonPublic);
        var shape = new List<object?>();
        while (record?.GetField($"_{shape.Count}") is { } field)
            shape.Add(Empty(field.FieldType));
        return [.. shape];
    }

    /// Records stay absent: an empty one would say that the player has such a thing.
    static object? Empty(Type type)
        => type == typeof(string) ? ""
        : type.IsArray ? Array.CreateInstance(type.GetElementType()!, 0)
        : type.IsValueType || type.IsAssignableTo(typeof(ICollection)) ? Activator.CreateInstance(type)
        : null;
}
