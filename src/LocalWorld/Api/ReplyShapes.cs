using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// One field of a reply: its type in the client's response record, and what it holds when no handler says more.
sealed record ReplyField(Type Type, object? Empty)
{
    /// Handlers give plain numbers; anything else that the client could not read is a mistake of the handler.
    public object? Fit(object? value) => value switch
    {
        null => Empty,
        _ when ReferenceEquals(value, Call.Nothing) => null,
        IConvertible when Type.IsPrimitive => Convert.ChangeType(value, Type),
        _ when Type.IsInstanceOfType(value) => value,
        _ => throw new InvalidCastException($"A reply has {value.GetType().Name} where the client expects {Type.Name}."),
    };
}

/// The fields of each call's reply, taken from the client's response records.
static class ReplyShapes
{
    static readonly Assembly Records = typeof(ClientStateAttribute).Assembly;
    static readonly ConcurrentDictionary<string, ReplyField[]> Known = new();

    /// None when the client has no such call; those names are not kept, for there is no end of them.
    public static ReplyField[] Of(string method)
        => Known.TryGetValue(method, out var known) ? known : Find(method) is { Length: > 0 } found ? Known.GetOrAdd(method, found) : [];

    static ReplyField[] Find(string method)
    {
        var record = method.Split('.') is [var area, var name] ? Records.GetType($"RC.{area}")?.GetNestedType($"{name}_res") : null;
        var fields = new List<ReplyField>();
        while (record?.GetField($"_{fields.Count}") is { FieldType: var type })
            fields.Add(new(type, Empty(type)));
        return [.. fields];
    }

    /// The client walks lists without asking whether they are there. Records stay absent: an empty one would say that
    /// the player has such a thing.
    static object? Empty(Type type)
        => type == typeof(string) ? ""
        : type.IsArray ? Array.CreateInstance(type.GetElementType()!, 0)
        : type.IsValueType || type.IsAssignableTo(typeof(ICollection)) ? Activator.CreateInstance(type)
        : null;
}
