using System.Collections;
using System.Collections.Frozen;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>One of the client's calls, as the client declares it: `RC.user.get_field` with its response record
/// `get_field_res`.</summary>
sealed class ClientCall
{
    const string Suffix = "_res";

    /// <summary>All calls by name, such as "user.get_field". Names that clients send are looked up here, and never
    /// searched by reflection.</summary>
    public static readonly FrozenDictionary<string, ClientCall> All = typeof(RC.user).Assembly.GetTypes()
        .Where(type => type is { IsNested: true, Namespace: "RC" } && type.Name.EndsWith(Suffix, StringComparison.Ordinal))
        .Select(type => new ClientCall(type)).ToFrozenDictionary(call => call.Name);

    readonly FieldInfo[] fields;

    ClientCall(Type reply)
    {
        Reply = reply;
        Name = NameOf(reply);
        fields = reply.GetFields();
    }

    public string Name { get; }
    public Type Reply { get; }

    /// <summary>The parameters that the client sends: those between the session and the callback.</summary>
    public ParameterInfo[] Parameters => Reply.DeclaringType!.GetMethod(Reply.Name[..^Suffix.Length])!.GetParameters()[1..^1];

    public static ClientCall Of(Type reply) => All.GetValueOrDefault(NameOf(reply))
        ?? throw new InvalidOperationException($"{reply.Name} is no response record of the client.");

    public object EmptyReply() => Complete(Activator.CreateInstance(Reply)!);

    /// <summary>Replaces absent lists and texts by empty ones, because the client reads them without checking for null.
    /// Records stay absent: an empty one would say that the player has such a thing.</summary>
    public object Complete(object reply)
    {
        foreach (var field in fields)
            if (field.GetValue(reply) == null)
                field.SetValue(reply, Empty(field.FieldType));
        return reply;
    }

    public static object? Empty(Type type)
        => type == typeof(string) ? ""
        : type.IsArray ? Array.CreateInstance(type.GetElementType()!, 0)
        : type.IsAssignableTo(typeof(ICollection)) ? Activator.CreateInstance(type)
        : null;

    static string NameOf(Type reply) => $"{reply.DeclaringType?.Name}.{reply.Name[..^Suffix.Length]}";
}
