using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Larkfield.Engine;

/// <summary>Converts attribute texts from layouts to values.</summary>
public static class LayoutValues
{
    static readonly CultureInfo Plain = CultureInfo.InvariantCulture;
    static readonly ConcurrentDictionary<Type, Func<string, object>?> parsers = new();

    /// <summary>Parses a value. Throws a FormatException that describes the expected format.</summary>
    public static object? Parse(Type type, string text)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(string))
            return text.Replace("\\n", "\n");
        if (type.IsEnum)
            return Enum.TryParse(type, text, out var value) ? value
                : throw new FormatException($"\"{text}\" is not one of {string.Join(", ", Enum.GetNames(type))}");
        if (type.IsArray && type.GetElementType() is { } element)
            return ParseArray(element, text);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return Activator.CreateInstance(type, ParseArray(type.GetGenericArguments()[0], text));
        var parser = parsers.GetOrAdd(type, FindParser)
            ?? throw new FormatException($"A value of type {type.Name} can't be written as text");
        return parser(text);
    }

    public static bool CanParse(Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        return type == typeof(string) || type.IsEnum
            || (type.IsArray ? CanParse(type.GetElementType()!) : parsers.GetOrAdd(type, FindParser) != null);
    }

    // Numbers can be separated by spaces or commas, strings and enum names by commas, and other values by semicolons.
    static Array ParseArray(Type element, string text)
    {
        char[] separators = element == typeof(string) || element.IsEnum ? [','] : element.IsPrimitive ? [',', ' '] : [';'];
        var parts = text.Split(separators, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        var array = Array.CreateInstance(element, parts.Length);
        for (var i = 0; i < parts.Length; i++)
            array.SetValue(Parse(element, parts[i]), i);
        return array;
    }

    static Func<string, object>? FindParser(Type type)
    {
        if (type == typeof(int)) return t => int.Parse(t, NumberStyles.AllowLeadingSign, Plain);
        if (type == typeof(long)) return t => long.Parse(t, NumberStyles.AllowLeadingSign, Plain);
        if (type == typeof(byte)) return t => byte.Parse(t, Plain);
        if (type == typeof(float)) return t => float.Parse(t, NumberStyles.Float, Plain);
        if (type == typeof(double)) return t => double.Parse(t, NumberStyles.Float, Plain);
        if (type == typeof(bool)) return t => bool.Parse(t);
        if (type == typeof(Vector2)) return t => ParseVector2(t);
        if (type == typeof(Vector3)) return t => ParseVector3(t);
        if (type == typeof(Vector4)) return t => ParseVector4(t);
        var parse = type.GetMethod("Parse", BindingFlags.Public | BindingFlags.Static, [typeof(string)]);
        return parse?.ReturnType == type ? t => Unwrap(parse, t) : null;
    }

    static object Unwrap(MethodInfo parse, string text)
    {
        try
        {
            return parse.Invoke(null, [text])!;
        }
        catch (TargetInvocationException e) when (e.InnerException != null)
        {
            throw new FormatException(e.InnerException.Message);
        }
    }

    static Vector2 ParseVector2(string text)
    {
        var n = Numbers(text, 2);
        return new(n[0], n[1]);
    }

    /// <summary>Parses "x y" or "x y z".</summary>
    public static Vector3 ParseVector3(string text)
    {
        var n = text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Length == 2 ? Numbers(text, 2) : Numbers(text, 3);
        return new(n[0], n[1], n.Length > 2 ? n[2] : 0);
    }

    // Parses four numbers or the name of a theme colour.
    static Vector4 ParseVector4(string text)
    {
        if (!text.Contains(' '))
            return Theme.Current.Colors.Find(text);
        return new(Numbers(text, 4));
    }

    public static float[] Numbers(string text, int count)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length != count)
            throw new FormatException($"\"{text}\" should be {count} numbers with blanks between");
        return [.. parts.Select(p => float.Parse(p, NumberStyles.Float, Plain))];
    }
}
