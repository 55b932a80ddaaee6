using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>Thrown when a native class doesn't exist, because this installation lacks the service.</summary>
public sealed class NativeClassMissingException(string name) : Exception($"The system has no class {name}");

/// <summary>A native class of the device, or an instance of one. Its members are called by name. On a desktop, each
/// class is replaced with a C# object that handles both static and instance calls.</summary>
public sealed class NativeClass
{
    static readonly ConcurrentDictionary<string, object> registered = new();

    readonly string name;
    readonly object target;

    NativeClass(string name, object target) => (this.name, this.target) = (name, target);

    /// <summary>Registers the C# object that replaces a native class. `standIn` either has methods and fields with the
    /// native names, or implements `INativeCalls`.</summary>
    public static void Register(string name, object standIn) => registered[name] = standIn;

    internal static void ForgetAll() => registered.Clear();

    public static bool Exists(string name) => registered.ContainsKey(name);
    internal static bool IsAnyRegistered => !registered.IsEmpty;

    public static NativeClass Find(string name)
        => new(name, registered.TryGetValue(name, out var standIn) ? standIn : throw new NativeClassMissingException(name));

    /// <summary>Calls a method and returns its result. Exceptions are passed on to the caller.</summary>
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

    /// <summary>The underlying object, for passing it as an argument to another native class.</summary>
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

/// <summary>Replaces a native class of a mobile device on the desktop. Receives calls by method name, so that it
/// doesn't need a C# method for each.</summary>
public interface INativeCalls
{
    object? Call(string method, ReadOnlySpan<object?> arguments);
    object? Read(string field);
}
