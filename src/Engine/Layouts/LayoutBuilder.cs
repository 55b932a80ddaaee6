using System.Collections;
using System.Xml.Linq;

namespace Larkfield.Engine;

/// <summary>
/// Builds templates out of layout files. An element is an object, a component or, inside a component, one of its fields;
/// an attribute is a field's value. Names are looked up exactly; one that doesn't exist is an error with file and line.
/// <code><![CDATA[
///     <Object name="Ok" use="Button" at="120 -110" size="200 56" active="false" layer="5">
///       <Button onClick="PopupConfirmHandler.DoOk('yes', #Window/List)" />
/// ]]></code>
/// Paths begin at the layout's top object; "./x" and "../x" at the object they stand on.
/// </summary>
public sealed class LayoutBuilder(LayoutFile file, ILayoutSource source)
{
    // These assign references between objects, so they run after all objects have been created.
    readonly List<Action> links = [];
    readonly List<Action> checks = [];
    SceneObject top = null!;

    /// <summary>Creates the template object of a layout.</summary>
    public static SceneObject Build(LayoutFile file, ILayoutSource source)
    {
        var builder = new LayoutBuilder(file, source);
        return builder.BuildTop(file.Root);
    }

    /// <summary>Creates the top-level objects of a scene, initially inactive.</summary>
    public static List<SceneObject> BuildScene(LayoutFile file, ILayoutSource source)
    {
        var builder = new LayoutBuilder(file, source) { top = new SceneObject(file.Name, asset: true) };
        foreach (var element in file.Root.Elements())
            builder.BuildObject(element, builder.top);
        builder.Link();
        return [.. builder.top.ChildList.ToArray().Select(Copying.Release)];
    }

    /// <summary>Creates the object described in a data file: `&lt;Data name="ver">&lt;ProgramVersion
    /// bundleVersion="1.0.0" />&lt;/Data>`.</summary>
    public static object BuildData(LayoutFile file, ILayoutSource source)
    {
        var builder = new LayoutBuilder(file, source) { top = new SceneObject(file.Name, asset: true) };
        if (file.Root.Elements().Count() != 1)
            throw file.Error(file.Root, "<Data> holds one element, which is named after the record's class");
        var element = file.Root.Elements().First();
        if (TypeTable.Find(element.Name.LocalName) is not { } type || !Copying.Copier.IsLayoutData(type))
            throw file.Error(element, $"There is no record {element.Name.LocalName}.{TypeTable.Suggest(element.Name.LocalName)}");
        var data = builder.BuildItem(type, element, builder.top.Transform)!;
        if (data is EngineObject asset)
            asset.Name = file.Name;
        builder.Link();
        return data;
    }

    SceneObject BuildTop(XElement element)
    {
        top = Make(element);
        top.Name = file.Name;
        Fill(element, top);
        Link();
        return top;
    }

    void Link()
    {
        foreach (var link in links)
            link();
        foreach (var check in checks)
            check();
    }

    // Creates a new object, or a copy of the layout named in the attribute `use`.
    SceneObject Make(XElement element)
    {
        if ((string?)element.Attribute("use") is not { } piece)
            return new SceneObject("", asset: true);
        var template = source.FindTemplate(piece);
        if (template == null)
            throw file.Error(element, $"There is no layout {piece} to use.");
        return Copying.InstantiateAsset(template);
    }

    void BuildObject(XElement element, SceneObject parent)
    {
        if (element.Name.LocalName != "Object")
            throw file.Error(element, $"<{element.Name.LocalName}> stands where only an <Object> can");
        var name = (string?)element.Attribute("name") ?? throw file.Error(element, "An <Object> needs a name");
        // The parent may be a copy of another layout and already contain this object. Then only change it.
        var o = parent.Find(name);
        var isRemoved = (string?)element.Attribute("remove") == "true";
        if (o == null)
        {
            if (isRemoved || name.Contains('/'))
                throw file.Error(element,
                    $"{parent.Name} has no object {name}.{TypeTable.Suggest(name, parent.Children.Select(c => c.Name))}");
            o = Make(element);
            o.Name = name;
            o.AdoptInto(parent);
            if (element.Attribute("layer") == null && parent.Layer != 0)
                o.SetLayerBelow(parent.Layer);
        }
        else if (element.Attribute("use") != null)
        {
            throw file.Error(element, $"{parent.Name} has an object {name} already, so it can't become a copy of another piece");
        }
        if (isRemoved)
            o.Destroy();
        else
            Fill(element, o);
    }

    void Fill(XElement element, SceneObject o)
    {
        XAttribute? size = null;
        foreach (var attribute in element.Attributes())
            Catch(attribute, () =>
            {
                switch (attribute.Name.LocalName)
                {
                    case "name" or "use" or "remove": break;
                    case "at": o.Transform.LocalPosition = LayoutValues.ParseVector3(attribute.Value); break;
                    case "turn": o.Transform.LocalEuler = LayoutValues.ParseVector3(attribute.Value); break;
                    case "scale":
                        o.Transform.LocalScale = attribute.Value.Contains(' ') ? LayoutValues.ParseVector3(attribute.Value)
                            : new(LayoutValues.Numbers(attribute.Value, 1)[0]); break;
                    case "active": o.SetActiveSilently(bool.Parse(attribute.Value)); break;
                    case "layer": o.SetLayerBelow(Layers.Find(attribute.Value)); break;
                    case "tag": o.Tag = attribute.Value; break;
                    case "size": size = attribute; break;
                    default:
                        throw new FormatException(
                            $"An object has no {attribute.Name.LocalName}: it has name, use, remove, at, turn, scale, size, active, layer and tag");
                }
            });
        foreach (var child in element.Elements())
            if (child.Name.LocalName == "Object")
                BuildObject(child, o);
            else
                BuildComponent(child, o);
        if (size != null)
            Catch(size, () =>
            {
                var n = LayoutValues.Numbers(size.Value, 2);
                var sized = o.GetComponents<ILayoutSize>();
                if (sized.Count == 0)
                    throw new FormatException($"{o.Name} has no widget that could take a size");
                sized.ForEach(s => s.SetSize(n[0], n[1]));
            });
    }

    void BuildComponent(XElement element, SceneObject o)
    {
        var typeName = element.Name.LocalName;
        var type = TypeTable.Find(typeName);
        if (type == null || !typeof(Component).IsAssignableFrom(type))
            throw file.Error(element, $"There is no component {typeName}.{TypeTable.Suggest(typeName)}");
        var component = element.Attribute("another") == null ? o.ComponentList.Find(c => c.GetType() == type) : null;
        if (component == null)
        {
            component = (Component)Activator.CreateInstance(type)!;
            o.PlaceComponent(component);
        }
        FillMembers(element, component, component);
        if (source.IsStrict && component is ILayoutChecked careful)
            checks.Add(() => careful.CheckLayout(message => throw file.Error(element, message)));
    }

    // Sets the fields of a component, or of a record inside it, from the attributes and child elements.
    void FillMembers(XElement element, object target, Component owner)
    {
        var table = MemberTable.Of(target.GetType());
        foreach (var attribute in element.Attributes())
        {
            var name = attribute.Name.LocalName;
            if (name == "another")
                // This attribute isn't a field: it marks a second component of the same class on the object.
                continue;
            if (name == "enabled" && target is Component c)
            {
                Catch(attribute, () => c.SetEnabledSilently(bool.Parse(attribute.Value)));
                continue;
            }
            var member = FindMember(table, name, target, attribute);
            Catch(attribute, () => SetFromText(member, target, owner, attribute));
        }
        foreach (var child in element.Elements())
        {
            var member = FindMember(table, child.Name.LocalName, target, child);
            Catch(child, () => member.Set(target, BuildValue(member.Type, child, owner)));
        }
    }

    Member FindMember(MemberTable table, string name, object target, XObject at)
    {
        var member = table.Find(name);
        if (member == null || !IsData(member) || member.Info.IsDefined(typeof(StateAttribute), true))
            throw file.Error(at,
                $"{target.GetType().Name} has no field {name}.{TypeTable.Suggest(name, table.All.Where(IsData).Select(m => m.Name))}");
        return member;
    }

    static bool IsData(Member member) => member is { CanWrite: true, IsStatic: false };

    void SetFromText(Member member, object target, Component owner, XAttribute attribute)
    {
        var (type, text) = (member.Type, attribute.Value);
        if (type == typeof(EventList))
            links.Add(() => Catch(attribute, () => member.Set(target, ParseEvents(text, owner))));
        else if (ElementOf(type) is { } element && IsReference(element))
            links.Add(
                () => Catch(attribute,
                    () => member.Set(target,
                        Collect(type, element,
                            [.. text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)
                                .Select(t => Resolve(element, t, owner))]))));
        else if (IsReference(type))
            links.Add(() => Catch(attribute, () => member.Set(target, text.Length == 0 ? null : Resolve(type, text, owner))));
        else
            member.Set(target, LayoutValues.Parse(type, text));
    }

    object? BuildValue(Type type, XElement element, Component owner)
    {
        if (ElementOf(type) is { } item)
            return Collect(type, item, [.. element.Elements().Select(e => BuildItem(item, e, owner))]);
        return BuildItem(type, element, owner);
    }

    object? BuildItem(Type type, XElement element, Component owner)
    {
        if (TypeTable.Find(element.Name.LocalName) is { } special && type.IsAssignableFrom(special))
            type = special;
        if (!Copying.Copier.IsLayoutData(type))
        {
            if (!LayoutValues.CanParse(type))
                throw file.Error(element, $"{type.Name} is no layout data");
            object? value = null;
            Catch(element, () => value = LayoutValues.Parse(type, element.Value));
            return value;
        }
        var data = Activator.CreateInstance(type)!;
        FillMembers(element, data, owner);
        return data;
    }

    static Type? ElementOf(Type type) => type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GetGenericArguments()[0] : null;

    static object Collect(Type type, Type element, object?[] values)
    {
        var array = Array.CreateInstance(element, values.Length);
        for (var i = 0; i < values.Length; i++)
            array.SetValue(values[i], i);
        return type.IsArray ? array : Activator.CreateInstance(type, (IEnumerable)array)!;
    }

    static bool IsReference(Type type) => typeof(EngineObject).IsAssignableFrom(type) || type.IsInterface;

    // Finds the object, component or asset that a layout refers to. "Window/Title" is an object of this layout, and
    // "@Slot" the template of another one. If any type of component is allowed, "Window:Button" names the type.
    object? Resolve(Type type, string text, Component owner)
    {
        if (type == typeof(Component) && text.IndexOf(':') is > 0 and var colon)
            (type, text) = (EventText.FindType(text[(colon + 1)..]), text[..colon]);
        var inScene = type == typeof(SceneObject) || typeof(Component).IsAssignableFrom(type) || type.IsInterface;
        if (!inScene)
            return source.FindAsset(type, text)
                ?? (source.IsStrict ? throw new FormatException($"There is no {type.Name} {text}") : null);
        SceneObject? o;
        if (text[0] == '@')
            o = source.FindTemplate(text[1..]).OrNull() ?? throw new FormatException($"There is no layout {text[1..]}");
        else
            o = FindObject(text, owner).OrNull() ?? throw new FormatException($"There is no object {text} in this layout");
        if (type == typeof(SceneObject))
            return o;
        return o.GetComponent(type).OrNull() ?? throw new FormatException($"{text} has no {type.Name}");
    }

    SceneObject? FindObject(string path, Component owner)
    {
        if (path is "." or "this")
            return owner.Object;
        var from = top;
        if (path.StartsWith("./", StringComparison.Ordinal))
            (from, path) = (owner.Object, path[2..]);
        else if (path.StartsWith("..", StringComparison.Ordinal))
            for (from = owner.Object; path.StartsWith("..", StringComparison.Ordinal); path = path.Length > 2 ? path[3..] : "")
                from = from.Parent.OrNull() ?? throw new FormatException("The path leads out of the layout");
        return path.Length == 0 ? from : path == top.Name ? top : from.Find(path);
    }

    // Parses a list of calls, such as "Handler.Close; Window/List:Grid.Reposition(true)".
    EventList ParseEvents(string text, Component owner)
    {
        var list = new EventList();
        foreach (var call in EventText.Split(text, ';'))
            list.bindings.Add(new EventText(call).Parse(owner, path => FindObject(path, owner)));
        return list;
    }

    void Catch(XObject at, Action action)
    {
        try
        {
            action();
        }
        catch (Exception e) when (e is FormatException or OverflowException or ArgumentException)
        {
            throw file.Error(at, (at is XAttribute a ? $"{a.Name.LocalName}: " : "") + e.Message);
        }
    }
}
