using System.Globalization;
using System.Reflection;

namespace Larkfield.Engine;

/// <summary>Parses a call from a layout: `Component.Method(arguments)`. The component is on the object itself or its
/// nearest ancestor that has one; `path:Component.Method` selects another object. Possible arguments: 'text', 12, 0.5,
/// true, null, #path (an object), #path:Component, #path:Component.member, and ^Component.member for the nearest
/// component above. Members are read when the event occurs.</summary>
readonly struct EventText(string call)
{
    public EventBinding Parse(Component owner, Func<string, SceneObject?> find)
    {
        var open = call.IndexOf('(');
        var head = (open < 0 ? call : call[..open]).Trim();
        var inner = open < 0 ? "" : call.TrimEnd() is var t && t.EndsWith(')')
            ? t[(open + 1)..^1] : throw new FormatException($"\"{call}\" lacks its closing bracket");
        var colon = head.LastIndexOf(':');
        var dot = head.LastIndexOf('.');
        if (dot <= colon)
            throw new FormatException(
                $"\"{call}\" should be Component.Method, path:Component.Method or have arguments in brackets");
        var type = FindType(head[(colon + 1)..dot]);
        var binding = new EventBinding { typeName = type.Name, method = head[(dot + 1)..], from = owner.Object };
        binding.arguments = [.. Split(inner, ',').Select(a => ParseArgument(a, find))];
        FitArguments(type, binding.method, binding.arguments);
        if (colon >= 0)
            binding.target = FindComponent(head[..colon], type, find);
        else
            for (var o = owner.Object; !ReferenceEquals(o, null) && binding.target == null; o = o.Parent)
                binding.target = o.GetComponent(type);
        return binding;
    }

    // Finds the overload that fits the arguments and converts numbers to its parameter types, for example "3" to a
    // float.
    static void FitArguments(Type type, string method, EventArgument[] arguments)
    {
        var overloads = MemberTable.Of(type).Methods(method).Select(m => m.Parameters)
            .Where(p => p.Length >= arguments.Length).ToList();
        if (overloads.Count == 0)
            throw new FormatException($"{type.Name} has no method {method} with {arguments.Length} arguments");
        var parameters = Fitting(exactly: true) ?? Fitting(exactly: false) ?? throw new FormatException(
            $"{type.Name}.{method} takes other arguments: {string.Join(" or ", overloads.Select(p => $"({string.Join(", ", p.Select(one => one.ParameterType.Name))})"))}");
        foreach (var (argument, parameter) in arguments.Zip(parameters))
            if (argument.numberType != TypeCode.Empty && parameter.ParameterType != typeof(object))
                argument.numberType = Type.GetTypeCode(Nullable.GetUnderlyingType(parameter.ParameterType)
                    ?? parameter.ParameterType);

        ParameterInfo[]? Fitting(bool exactly)
            => overloads.Find(p => arguments.Zip(p).All(pair => pair.First.Fits(pair.Second.ParameterType, exactly)));
    }

    internal static Type FindType(string name) => TypeTable.Find(name) is { } type && typeof(Component).IsAssignableFrom(type) ? type
        : throw new FormatException($"There is no component {name}.{TypeTable.Suggest(name)}");

    static Component FindComponent(string path, Type type, Func<string, SceneObject?> find)
    {
        var o = find(path);
        if (o == null)
            throw new FormatException($"There is no object {path} in this layout");
        return o.GetComponent(type).OrNull() ?? throw new FormatException($"{path} has no {type.Name}");
    }

    static EventArgument ParseArgument(string text, Func<string, SceneObject?> find)
    {
        if (text == "null")
            return new();
        if (text.Length >= 2 && text[0] == '\'' && text[^1] == '\'')
            return new() { text = text[1..^1] };
        if (bool.TryParse(text, out var flag))
            return new() { number = flag ? 1 : 0, numberType = TypeCode.Boolean };
        if (double.TryParse(text, NumberStyles.AllowLeadingSign | NumberStyles.AllowDecimalPoint,
            CultureInfo.InvariantCulture, out var number))
            return new()
            {
                number = number, numberType = text.Contains('.')
                    ? TypeCode.Single : Math.Abs(number) <= int.MaxValue ? TypeCode.Int32 : TypeCode.Int64
            };
        if (text[0] == '^')
            return ParseMember(text[1..], typeName => new() { typeName = FindType(typeName).Name });
        if (text[0] != '#')
            throw new FormatException(
                $"The argument {text} is none of 'text', a number, true, false, null, #path, #path:Component and ^Component.member");
        var colon = text.IndexOf(':');
        if (colon < 0)
            return new()
            {
                sceneObject = find(text[1..]).OrNull()
                    ?? throw new FormatException($"There is no object {text[1..]} in this layout")
            };
        return ParseMember(text[(colon + 1)..],
            typeName => new() { component = FindComponent(text[1..colon], FindType(typeName), find) });
    }

    static EventArgument ParseMember(string text, Func<string, EventArgument> make)
    {
        var dot = text.IndexOf('.');
        var argument = make(dot < 0 ? text : text[..dot]);
        if (dot < 0)
            return argument;
        argument.member = text[(dot + 1)..];
        var type = argument.component.Alive() ? argument.component.GetType() : TypeTable.Find(argument.typeName)!;
        if (MemberTable.Of(type).Find(argument.member) is not { CanRead: true })
            throw new FormatException($"{type.Name} has no member {argument.member}");
        return argument;
    }

    /// <summary>Splits a text at the separators that aren't inside brackets or quotes.</summary>
    public static List<string> Split(string text, char separator)
    {
        var parts = new List<string>();
        var (depth, quoted, start) = (0, false, 0);
        for (var i = 0; i <= text.Length; i++)
        {
            var c = i < text.Length ? text[i] : separator;
            if (c == '\'')
                quoted = !quoted;
            else if (!quoted && c == '(')
                depth++;
            else if (!quoted && c == ')')
                depth--;
            else if (i == text.Length || c == separator && depth == 0 && !quoted)
            {
                if (text[start..i].Trim() is { Length: > 0 } part)
                    parts.Add(part);
                start = i + 1;
            }
        }
        return parts;
    }
}
