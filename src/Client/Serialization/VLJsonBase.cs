using System.Reflection;

namespace Larkfield;

/// <summary>Sets the JSON key of a field, in place of its name.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class VLJsonName(string name) : Attribute
{
    public string name { get; } = name;
}

/// <summary>Whether a field is read from and written to JSON. `VLJsonToObject` and `VLJsonToJson` override this for one
/// direction.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class VLJsonConvert(bool convert) : Attribute
{
    public bool convert { get; } = convert;
}

/// <summary>Implemented by the attributes that tell whether a field is read from JSON or written to it.</summary>
public interface VLA
{
    bool convert { get; }
}

/// <summary>Whether a field is read from JSON.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class VLJsonToObject(bool convert) : Attribute, VLA
{
    public bool convert { get; } = convert;
}

/// <summary>Whether a field is written to JSON.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class VLJsonToJson(bool convert) : Attribute, VLA
{
    public bool convert { get; } = convert;
}

/// <summary>Marks types that read no fields from JSON by default. Only fields with `VLJsonToObject(true)` or
/// `VLJsonConvert(true)` are read.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Interface)]
public sealed class VLJsonNoDefaultToObject : Attribute;

/// <summary>Marks types that write no fields to JSON by default. Only fields with `VLJsonToJson(true)` or
/// `VLJsonConvert(true)` are written.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Interface)]
public sealed class VLJsonNoDefaultToJson : Attribute;

/// <summary>The common base of the JSON reader and writer. Determines the fields to convert, their keys, and the
/// element types of collections.</summary>
public abstract class VLJsonBase
{
    /// <summary>The maximum nesting depth of objects and arrays, for reading and writing. Without it, text from outside
    /// could cause a stack overflow.</summary>
    public const int MaxDepth = 256;

    public static bool ExistAttribute<T>(Type t) where T : Attribute => t.IsDefined(typeof(T), inherit: true);

    public static T? ExistAttribute<T>(MemberInfo t) where T : Attribute => t.GetCustomAttribute<T>();

    public static bool CheckSerialize<T>(MemberInfo fi, bool serializeClass) where T : Attribute, VLA
        => ExistAttribute<T>(fi)?.convert ?? ExistAttribute<VLJsonConvert>(fi)?.convert ?? serializeClass;

    /// <summary>Returns the JSON key of a member, or null if the member is left out of the JSON.</summary>
    public static string? GetName<T>(MemberInfo fi, bool serializeClass) where T : Attribute, VLA
        => CheckSerialize<T>(fi, serializeClass) ? ExistAttribute<VLJsonName>(fi)?.name ?? fi.Name : null;

    /// <summary>Returns the fields of a class that are read from JSON or written to it, each with its JSON key. The
    /// type arguments are the attributes for reading or those for writing. A class's own fields come before the
    /// inherited ones.</summary>
    internal static IEnumerable<(string Key, FieldInfo Field)> Fields<TDirection, TNoDefault>(Type type)
        where TDirection : Attribute, VLA where TNoDefault : Attribute
    {
        var serializeClass = !ExistAttribute<TNoDefault>(type);
        foreach (var field in type.GetFields(BindingFlags.Public | BindingFlags.Instance))
            if (GetName<TDirection>(field, serializeClass) is { Length: > 0 } key)
                yield return (key, field);
    }

    public static bool HaveGenericInterfaceType(Type o, Type t) => Arguments(o, t) != null;

    public static Type? GetListElementType(Type o) => Arguments(o, typeof(IList<>))?[0];
    public static Type? GetDictionaryKeyType(Type o) => Arguments(o, typeof(IDictionary<,>))?[0];
    public static Type? GetDictionaryValueType(Type o) => Arguments(o, typeof(IDictionary<,>))?[1];

    internal static Type[]? Arguments(Type type, Type contract)
        => type.GetInterfaces()
            .FirstOrDefault(i => i.IsGenericType && i.GetGenericTypeDefinition() == contract)?.GetGenericArguments();
}
