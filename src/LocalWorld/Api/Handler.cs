using System.Reflection;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>
/// Marks a static method as the handler of a client call. The return type determines which call it handles:
/// <code>
///   [Handler] static post.get_post_attach_res TakeOne(Call call, long seq) => new() { _0 = true };
/// </code>
/// The parameters after `call` receive the client's arguments in their order. The last ones can be omitted.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class HandlerAttribute : Attribute
{
    /// <summary>The name of a call that has no response record, such as "news.next__lua__". Its handler returns the
    /// reply as a JSON string.</summary>
    public string? Script { get; init; }

    /// <summary>Whether the call is allowed before the login.</summary>
    public bool BeforeLogin { get; init; }

    /// <summary>Whether null lists and strings stay null in the reply. Needed where the client distinguishes null from
    /// an empty list.</summary>
    public bool KeepsNull { get; init; }
}

sealed class Handler
{
    readonly MethodInvoker invoker;
    readonly Argument[] arguments;
    readonly ClientCall? declared;
    readonly bool keepsNull;

    public Handler(MethodInfo method, HandlerAttribute mark)
    {
        declared = mark.Script == null ? ClientCall.Of(method.ReturnType) : null;
        (Name, IsBeforeLogin, keepsNull) = (mark.Script ?? declared!.Name, mark.BeforeLogin, mark.KeepsNull);
        var taken = method.GetParameters();
        var offered = (declared?.Parameters ?? taken.Skip(1)).Select(sent => sent.ParameterType).Prepend(typeof(Call));
        if (taken.Length == 0 || !taken.Select(p => p.ParameterType).SequenceEqual(offered.Take(taken.Length)))
            throw new InvalidOperationException($"{method.DeclaringType!.Name}.{method.Name} must take, as far as it "
                + $"needs them: {string.Join(", ", offered.Select(type => type.Name))}.");
        arguments = [.. taken.Skip(1).Select(parameter => new Argument(parameter))];
        invoker = MethodInvoker.Create(method);
    }

    public string Name { get; }
    public bool IsBeforeLogin { get; }

    /// <summary>Runs the handler with the client's arguments and returns its response record.</summary>
    public object Run(Call call, JsonElement sent)
    {
        var values = new object?[1 + arguments.Length];
        values[0] = call;
        call.Method = Name;
        if (arguments.Length > 0 && (sent.ValueKind != JsonValueKind.Array || sent.GetArrayLength() < arguments.Length))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        for (var i = 0; i < arguments.Length; i++)
            values[1 + i] = arguments[i].Read(sent[i]);
        var reply = invoker.Invoke(null, values.AsSpan())!;
        return declared == null ? new ScriptReply((string)reply) : keepsNull ? reply : declared.Complete(reply);
    }
}

/// <summary>The reply to a server call from a Lua script: a single JSON string.</summary>
sealed record ScriptReply(string _0);
