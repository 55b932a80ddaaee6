using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>The system has no class of this name: a service that this installation lacks.</summary>
public sealed class NativeClassMissingException(string name) : Exception($"The system has no class {name}");

/// <summary>A native class of the device, or an object of it, whose members are called by name. On a desktop a C#
/// object stands in for each class and takes static and instance calls alike.</summary>
public sealed class NativeClass
{
    static readonly ConcurrentDictionary<string, object> registered = new();

    readonly string name;
    readonly object target;

    NativeClass(string name, object target) => (this.name, this.target) = (name, target);

    /// <summary>Registers what stands in for a native class. `standIn` has the methods and fields that callers name, or
    /// takes all calls itself.</summary>
    public static void Register(string name, object standIn) => registered[name] = standIn;

    internal static void ForgetAll() => registered.Clear();

    public static bool Exists(string name) => registered.ContainsKey(name);
    internal static bool IsAnyRegistered => !registered.IsEmpty;

    public static NativeClass Find(string name)
        => new(name, registered.TryGetValue(name, out var standIn) ? standIn : throw new NativeClassMissingException(name));

    /// <summary>Returns what the native method returns. Its exceptions reach the caller.</summary>
    public object? Call(string method, params ReadOnlySpan<object?> arguments)
    {
        if (target is INativeCalls calls)
            return calls.Call(method, arguments);
        var found = MemberTable.Of(target.GetType()).FindMethod(method, arguments);
        if (found == null || found.Parameters.Length != arguments.Length)
            throw new MissingMethodException($"{name} has no method {method} for {arguments.Length} such arguments");
        return found.Invoker.Invoke(target, arguments.ToArray().AsSpan());
    }

    public T? Call<T>(string method, params ReadOnlySpan<object?> arguments)
        => Call(method, arguments) is T answer ? answer : default;

    /// <summary>The object itself, to be handed to another class.</summary>
    public object Target => target;

    /// <summary>Calls a method that returns another native object.</summary>
    public NativeClass CallForObject(string method, params ReadOnlySpan<object?> arguments)
        => new(name, Call(method, arguments) ?? throw new InvalidOperationException($"{name}.{method} gave no object"));

    public T? Read<T>(string field)
    {
        var value = target is INativeCalls calls ? calls.Read(field) : MemberTable.Of(target.GetType()).Find(field)?.Get(target);
        return value is T answer ? answer : throw new MissingFieldException($"{name} has no field {field}");
    }
}

/// <summary>Implemented by stand-ins that look up members by name themselves, instead of having C# members of these
/// names.</summary>
public interface INativeCalls
{
    object? Call(string method, ReadOnlySpan<object?> arguments);
    object? Read(string field);
}
