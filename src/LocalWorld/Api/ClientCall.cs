using System.Collections;
using System.Collections.Frozen;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>One of the client's calls, as the client declares it: `RC.user.get_field` with its response record
/// `get_field_res`.</summary>
sealed class ClientCall
{
    const string Suffix = "_res";

    /// <summary>By name, such as "user.get_field". A name from a client is only ever looked up here.</summary>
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

    /// <summary>What the client sends: the parameters between the session and the callback.</summary>
    public ParameterInfo[] Parameters => Reply.DeclaringType!.GetMethod(Reply.Name[..^Suffix.Length])!.GetParameters()[1..^1];

    public static ClientCall Of(Type reply) => All.GetValueOrDefault(NameOf(reply))
        ?? throw new InvalidOperationException($"{reply.Name} is no response record of the client.");

    public object EmptyReply() => Complete(Activator.CreateInstance(Reply)!);

    /// <summary>Fills absent lists and texts with empty ones, for the client walks them without asking whether they are
    /// there. Records stay absent: an empty one would say that the player has such a thing.</summary>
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
