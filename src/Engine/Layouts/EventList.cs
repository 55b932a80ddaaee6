using System.Globalization;

namespace Larkfield.Engine;

/// <summary>The handlers of a widget event. Those bound in the layout run first, then those added by code. A handler
/// may change the list or destroy the widget; the remaining handlers still run if their targets exist.</summary>
[LayoutData]
public sealed class EventList
{
    public List<EventBinding> bindings = [];
    List<Action>? handlers;

    public bool IsEmpty => bindings.Count == 0 && handlers is not { Count: > 0 };

    public void Add(Action handler) => (handlers ??= []).Add(handler);
    public void Remove(Action handler) => handlers?.Remove(handler);

    /// <summary>Replaces all handlers with this one.</summary>
    public void Set(Action handler)
    {
        Clear();
        Add(handler);
    }

    public void Clear()
    {
        bindings.Clear();
        handlers?.Clear();
    }

    public void Run()
    {
        if (IsEmpty)
            return;
        if (bindings.Count == 1 && handlers is not { Count: > 0 })
        {
            Guard.Run(bindings[0].Run);
            return;
        }
        if (bindings.Count == 0 && handlers is [var only])
        {
            Guard.Run(only);   // Most events have just one handler. It can run without a copy of the list.
            return;
        }
        var due = bindings.Select(b => (Action)b.Run).Concat(handlers ?? []).ToArray();
        foreach (var action in due)
            Guard.Run(action);
    }
}

/// <summary>A method call bound in a layout: the component, the method and its arguments.</summary>
[LayoutData]
public sealed class EventBinding
{
    /// <summary>The component to call. If null, the first component of type `typeName` on `from` or above it is
    /// called.</summary>
    public Component? target;
    public string typeName = "";
    public string method = "";
    public SceneObject? from;
    public EventArgument[] arguments = [];

    public void Run()
    {
        var component = target;
        if (!component.Alive() && typeName.Length > 0 && from.Alive())
            component = FindAbove(from, typeName);
        if (!component.Alive())
        {
            Log.Warning($"Nobody is there for {typeName}.{method}");
            return;
        }
        var values = arguments.Length == 0 ? [] : new object?[arguments.Length];
        for (var i = 0; i < values.Length; i++)
            values[i] = arguments[i].Read(from);
        var table = MemberTable.Of(component.GetType());
        if (!table.TryCall(component, method, values))
            Log.Error($"{component.GetType().Name} has no method {method} for {values.Length} such arguments");
    }

    internal static Component? FindAbove(SceneObject from, string typeName)
    {
        if (TypeTable.Find(typeName) is not { } type)
            return null;
        for (var o = from; !ReferenceEquals(o, null); o = o.Parent)
            if (o.GetComponent(type) is { } found)
                return found;
        return null;
    }
}

/// <summary>An argument of a bound call: a fixed value, an object, a component, or a member that is read when the event
/// occurs.</summary>
[LayoutData]
public sealed class EventArgument
{
    public string? text;

    /// <summary>The value of an argument that is a number or a boolean (1 or 0). `numberType` is then its
    /// type.</summary>
    public double number;
    public TypeCode numberType;
    public SceneObject? sceneObject;
    public Component? component;
    public string typeName = "";
    public string member = "";

    /// <summary>Whether the argument fits a parameter, as far as its type is already known. With `exactly`, an integer
    /// fits only an int parameter.</summary>
    internal bool Fits(Type parameter, bool exactly)
    {
        var wanted = Nullable.GetUnderlyingType(parameter) ?? parameter;
        if (numberType == TypeCode.Empty)
            return KnownType is { } known ? wanted.IsAssignableFrom(known) || text == null && known.IsAssignableFrom(wanted)
                : !parameter.IsValueType || wanted != parameter;
        var code = wanted.IsEnum ? TypeCode.Empty : Type.GetTypeCode(wanted);
        return wanted == typeof(object) || code == numberType || !exactly && numberType != TypeCode.Boolean
            && (code is TypeCode.Single or TypeCode.Double || code == TypeCode.Int64 && numberType == TypeCode.Int32);
    }

    // The type that the argument's value will have. The value itself is only known when the event occurs.
    Type? KnownType
    {
        get
        {
            var type = component.Alive() ? component.GetType() : typeName.Length > 0
                ? TypeTable.Find(typeName) : sceneObject.Alive() ? typeof(SceneObject) : text?.GetType();
            var read = member.Length == 0 ? type : MemberTable.Of(type!).Find(member)!.Type;
            return read == null ? null : Nullable.GetUnderlyingType(read) ?? read;
        }
    }

    internal object? Read(SceneObject? from)
    {
        if (numberType != TypeCode.Empty)
            return Convert.ChangeType(number, numberType, CultureInfo.InvariantCulture);
        object? value = component.Alive() ? component
            : typeName.Length > 0 && from.Alive() ? EventBinding.FindAbove(from, typeName)
            : sceneObject.Alive() ? sceneObject : text;
        if (member.Length == 0 || value == null)
            return value;
        return MemberTable.Of(value.GetType()).Find(member)?.Get(value);
    }
}
