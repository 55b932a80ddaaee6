using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Larkfield.Engine;

/// Turns the texts of layouts into values.
public static class LayoutValues
{
    static readonly CultureInfo Plain = CultureInfo.InvariantCulture;
    static readonly ConcurrentDictionary<Type, Func<string, object>?> parsers = new();

    /// The value, or a FormatException that says what is expected.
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

    /// Numbers may stand apart by blanks, texts and names by commas.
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
        if (type == typeof(Vector2)) return t => Numbers(t, 2) is var n ? new Vector2(n[0], n[1]) : default;
        if (type == typeof(Vector3)) return t => ParseVector3(t);
        if (type == typeof(Vector4)) return t => t.StartsWith('#') ? ParseColor(t) : Numbers(t, 4) is var n ? new Vector4(n[0], n[1], n[2], n[3]) : default;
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

    /// "x y" or "x y z".
    public static Vector3 ParseVector3(string text)
    {
        var n = text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Length == 2 ? Numbers(text, 2) : Numbers(text, 3);
        return new(n[0], n[1], n.Length > 2 ? n[2] : 0);
    }

    /// "#RRGGBB" or "#RRGGBBAA".
    static Vector4 ParseColor(string text)
    {
        if (text.Length is not (7 or 9) || !uint.TryParse(text.AsSpan(1), NumberStyles.AllowHexSpecifier, Plain, out var value))
            throw new FormatException($"\"{text}\" should be a colour like #E2B04A, or #E2B04A80 with its opacity");
        if (text.Length == 7)
            value = value << 8 | 0xFF;
        return new Vector4(value >> 24, value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF) / 255;
    }

    public static float[] Numbers(string text, int count)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length != count)
            throw new FormatException($"\"{text}\" should be {count} numbers with blanks between");
        return [.. parts.Select(p => float.Parse(p, NumberStyles.Float, Plain))];
    }
}
