using System.Collections;
using System.Collections.Frozen;
using System.Reflection;

namespace Larkfield.LocalWorld;

/// <summary>A call declared in the client's code, such as `RC.user.get_field` with its response record
/// `get_field_res`.</summary>
sealed class ClientCall
{
    const string Suffix = "_res";

    /// <summary>All calls by name, such as "user.get_field". Names from clients are only looked up here, so they can't
    /// reach other methods through reflection.</summary>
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

    /// <summary>The parameters that the client sends. Excludes the first one, the session, and the last one, the
    /// callback.</summary>
    public ParameterInfo[] Parameters => Reply.DeclaringType!.GetMethod(Reply.Name[..^Suffix.Length])!.GetParameters()[1..^1];

    public static ClientCall Of(Type reply) => All.GetValueOrDefault(NameOf(reply))
        ?? throw new InvalidOperationException($"{reply.Name} is no response record of the client.");

    public object EmptyReply() => Complete(Activator.CreateInstance(Reply)!);

    /// <summary>Replaces null lists and strings with empty ones, because the client doesn't check them for null. Null
    /// records stay null, because an empty record would count as existing data.</summary>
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
