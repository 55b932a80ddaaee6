using System.Collections.Concurrent;
using System.Reflection;

namespace Larkfield.Engine;

/// <summary>Finds the members of a class by name, for layouts, messages and bindings. Includes private members of base
/// classes.</summary>
public sealed class MemberTable
{
    const BindingFlags Own = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic
        | BindingFlags.DeclaredOnly;
    static readonly ConcurrentDictionary<Type, MemberTable> tables = new();

    readonly Dictionary<string, List<Method>> methods = new(StringComparer.Ordinal);
    readonly Dictionary<string, Member> members = new(StringComparer.Ordinal);

    /// <summary>A method with its cached invoker.</summary>
    public sealed record Method(MethodInfo Info, ParameterInfo[] Parameters, MethodInvoker Invoker);

    public static MemberTable Of(Type type) => tables.GetOrAdd(type, static t => new(t));

    MemberTable(Type type)
    {
        for (var t = type; t != null && t != typeof(object); t = t.BaseType)
        {
            foreach (var method in t.GetMethods(Own))
            {
                if (method.IsGenericMethodDefinition || method.IsSpecialName || HasOverride(method))
                    continue;
                if (!methods.TryGetValue(method.Name, out var overloads))
                    methods[method.Name] = overloads = [];
                overloads.Add(new(method, method.GetParameters(), MethodInvoker.Create(method)));
            }
            foreach (var field in t.GetFields(Own))
                if (field.IsPublic)
                    Add(field, field.FieldType);
            foreach (var property in t.GetProperties(Own))
                if (property.GetIndexParameters().Length == 0 && (property.GetMethod ?? property.SetMethod) is { IsPublic: true })
                    Add(property, property.PropertyType);
        }

        void Add(MemberInfo info, Type memberType)
        {
            if (!members.ContainsKey(info.Name) && Member.Make(info, memberType) is { } member)
                members.Add(info.Name, member);
        }

        bool HasOverride(MethodInfo method)
            => methods.TryGetValue(method.Name, out var known)
                && known.Any(k => k.Info.GetBaseDefinition() == method.GetBaseDefinition());
    }

    /// <summary>Returns the accessor of a public field.</summary>
    public static Member Of(FieldInfo field) => Of(field.DeclaringType!).Find(field.Name)!;

    public Member? Find(string name) => members.GetValueOrDefault(name);
    public IEnumerable<Member> All => members.Values;
    public IReadOnlyList<Method> Methods(string name) => methods.TryGetValue(name, out var found) ? found : [];

    /// <summary>Finds the overload that fits the arguments. Prefers the same number of parameters; otherwise returns
    /// one with additional parameters, for which `Call` uses the default values.</summary>
    public Method? FindMethod(string name, ReadOnlySpan<object?> arguments)
    {
        if (!methods.TryGetValue(name, out var overloads))
            return null;
        Method? withDefaults = null;
        foreach (var method in overloads)
        {
            if (method.Parameters.Length < arguments.Length || !Fits(method.Parameters, arguments))
                continue;
            if (method.Parameters.Length == arguments.Length)
                return method;
            withDefaults ??= method;
        }
        return withDefaults;
    }

    static bool Fits(ParameterInfo[] parameters, ReadOnlySpan<object?> arguments)
    {
        for (var i = 0; i < arguments.Length; i++)
        {
            var type = parameters[i].ParameterType;
            if (arguments[i] is { } value ? !type.IsInstanceOfType(value)
                : type.IsValueType && Nullable.GetUnderlyingType(type) == null)
                return false;
        }
        return true;
    }

    /// <summary>Calls the method and logs its exceptions. Returns false if no overload fits the arguments.</summary>
    public bool TryCall(object target, string name, ReadOnlySpan<object?> arguments)
    {
        if (FindMethod(name, arguments) is not { } method)
            return false;
        Call(method, target, arguments);
        return true;
    }

    public static object? Call(Method method, object target, ReadOnlySpan<object?> arguments)
    {
        try
        {
            if (method.Parameters.Length == 0)
                return method.Invoker.Invoke(target);
            if (method.Parameters.Length == 1 && arguments.Length == 1)
                return method.Invoker.Invoke(target, arguments[0]);
            var all = new object?[method.Parameters.Length];
            for (var i = 0; i < all.Length; i++)
                all[i] = i < arguments.Length ? arguments[i]
                    : method.Parameters[i].HasDefaultValue ? method.Parameters[i].DefaultValue
                    : method.Parameters[i].ParameterType is { IsValueType: true } t ? Activator.CreateInstance(t) : null;
            return method.Invoker.Invoke(target, all.AsSpan());
        }
        catch (Exception e)
        {
            Log.Exception(e is TargetInvocationException { InnerException: { } inner } ? inner : e);
            return null;
        }
    }
}
