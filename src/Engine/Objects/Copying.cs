using System.Collections;
using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Larkfield.Engine;

/// <summary>Copies templates and live objects. A copy gets all values that a layout can set: simple values, texts,
/// assets, arrays, nested layout data and references. References within the copied tree point to the new objects. All
/// other fields keep their initial values. The copy is complete and has its parent before its first hook
/// runs.</summary>
public static class Copying
{
    /// <summary>Copies an object and its children. The copy keeps the template's local position under `parent`.
    /// `active` overrides the template's active flag. `prepare` runs before any hook and can set a name, a position or
    /// references.</summary>
    public static SceneObject Instantiate(this SceneObject template, SceneObject? parent = null, bool? active = null,
        Action<SceneObject>? prepare = null)
    {
        MainThread.Check();
        if (template.IsDestroyed)
            throw new InvalidOperationException($"{template.Name} was destroyed and can't be copied");
        var copy = CopyTree(template, null);
        CopyFields(template, copy);
        if (parent.Alive())
        {
            copy.AdoptInto(parent);
            copy.TakeLayer(parent.Layer);
            if (parent.IsAsset)
                MarkAsset(copy);
        }
        else
        {
            World.ActiveScene.Add(copy);
        }
        copy.Transform.MarkMoved();
        if (active is { } flag)
            copy.SetActiveSilently(flag);
        prepare?.Invoke(copy);
        if (!copy.IsAsset && copy.ActiveSelf && (!parent.Alive() || parent.ActiveInHierarchy))
            Activation.Refresh(copy, true);
        return copy;
    }

    /// <summary>Copies the whole object that the component belongs to, and returns the corresponding component of the
    /// copy.</summary>
    public static T Instantiate<T>(this T component, SceneObject? parent = null, bool? active = null) where T : Component
    {
        var index = component.Object.ComponentList.IndexOf(component);
        return (T)component.Object.Instantiate(parent, active).ComponentList[index];
    }

    /// <summary>Creates a copy at a world position. Without a `rotation`, the copy isn't rotated.</summary>
    public static SceneObject InstantiateAt(this SceneObject template, Vector3 worldPosition, SceneObject? parent = null,
        Quaternion? rotation = null, bool? active = null)
        => template.Instantiate(parent, active, copy =>
        {
            copy.Transform.Position = worldPosition;
            copy.Transform.Rotation = rotation ?? Quaternion.Identity;
        });

    /// <summary>Copies a template for use as part of another template. The copy belongs to no scene.</summary>
    internal static SceneObject InstantiateAsset(SceneObject template)
    {
        var copy = CopyTree(template, null);
        CopyFields(template, copy);
        MarkAsset(copy);
        return copy;
    }

    /// <summary>Removes an object from its template, so that it can be added to a scene. It remains inactive.</summary>
    internal static SceneObject Release(SceneObject o)
    {
        o.Detach();
        o.ForgetParent();
        Unmark(o);
        return o;

        static void Unmark(SceneObject o)
        {
            o.IsAsset = false;
            o.ChildList.ForEach(Unmark);
        }
    }

    static void MarkAsset(SceneObject o)
    {
        o.IsAsset = true;
        foreach (var child in o.ChildList)
            MarkAsset(child);
    }

    static SceneObject CopyTree(SceneObject from, SceneObject? parent)
    {
        var to = new SceneObject(from.Name, asset: false) { Layer = from.Layer, Tag = from.Tag };
        to.SetActiveSilently(from.ActiveSelf);
        to.Transform.CopyLocalFrom(from.Transform);
        from.copy = to;
        from.Transform.copy = to.Transform;
        // Starts at 1, because the first component is the transform, which every object already has.
        for (var i = 1; i < from.ComponentList.Count; i++)
        {
            var component = from.ComponentList[i];
            var made = Copier.Of(component.GetType()).Make();
            component.copy = made;
            to.PlaceComponent(made);
        }
        if (!ReferenceEquals(parent, null))
            to.AdoptInto(parent);
        foreach (var child in from.ChildList)
            CopyTree(child, to);
        return to;
    }

    // Copies the components' field values from an object tree to its copy.
    static void CopyFields(SceneObject from, SceneObject to)
    {
        Fill(from, to);
        Forget(from);
    }

    static void Fill(SceneObject from, SceneObject to)
    {
        for (var i = 1; i < from.ComponentList.Count; i++)
        {
            var component = from.ComponentList[i];
            var made = to.ComponentList[i];
            made.SetEnabledSilently(component.Enabled);
            Copier.Of(component.GetType()).Copy(component, made);
        }
        for (var i = 0; i < from.ChildList.Count; i++)
            Fill(from.ChildList[i], to.ChildList[i]);
    }

    static void Forget(SceneObject from)
    {
        from.copy = null;
        foreach (var component in from.ComponentList)
            component.copy = null;
        foreach (var child in from.ChildList)
            Forget(child);
    }

    // Inlining the methods below would make the startup slower, because the program compiles hundreds of methods that
    // call them.

    // Redirects a reference into the copied tree to the corresponding new object. Other references stay unchanged.
    [MethodImpl(MethodImplOptions.NoInlining)]
    static T? Aim<T>(T? reference) where T : class => reference is EngineObject { copy: T inside } ? inside : reference;

    // Copies a field whose type is an interface. Only references to engine objects are copied. In all other cases, the
    // copy keeps its own value, `otherwise`.
    [MethodImpl(MethodImplOptions.NoInlining)]
    static T? AimBehindInterface<T>(T? reference, T? otherwise) where T : class
        => reference is EngineObject ? Aim(reference) : otherwise;

    [MethodImpl(MethodImplOptions.NoInlining)]
    static T?[]? CopyArray<T>(T?[]? from)
    {
        if (from == null)
            return null;
        var to = new T?[from.Length];
        for (var i = 0; i < to.Length; i++)
            to[i] = (T?)CopyElement(from[i]);
        return to;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static List<T?>? CopyList<T>(List<T?>? from)
    {
        if (from == null)
            return null;
        var to = new List<T?>(from.Count);
        foreach (var element in from)
            to.Add((T?)CopyElement(element));
        return to;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static T[]? CopyPlainArray<T>(T[]? from) => (T[]?)from?.Clone();

    [MethodImpl(MethodImplOptions.NoInlining)]
    static List<T>? CopyPlainList<T>(List<T>? from) => from == null ? null : [.. from];

    static object? CopyElement(object? element) => element switch
    {
        EngineObject { copy: { } inside } => inside,
        EngineObject o => o,
        null => null,
        Array or IList => throw new NotSupportedException("Arrays of arrays are not copied"),
        _ => CopyData(element),
    };

    [MethodImpl(MethodImplOptions.NoInlining)]
    static T? CopyData<T>(T? data) where T : class
    {
        if (data == null || !Copier.IsLayoutData(data.GetType()))
            return data;
        var copier = Copier.Of(data.GetType());
        var made = copier.MakeData();
        copier.Copy(data, made);
        return (T)made;
    }

    /// <summary>Copies the fields of one class. Uses a delegate that is compiled at run time.</summary>
    internal sealed class Copier
    {
        static readonly ConcurrentDictionary<Type, Copier> copiers = new();
        readonly Type type;

        public Action<object, object> Copy { get; }
        public Component Make() => (Component)MakeData();
        public object MakeData() => Activator.CreateInstance(type, nonPublic: true)!;

        public static Copier Of(Type type) => copiers.GetOrAdd(type, static t => new(t));
        public static bool IsLayoutData(Type type) => type.IsDefined(typeof(LayoutDataAttribute), true);

        Copier(Type type)
        {
            this.type = type;
            var from = Expression.Parameter(typeof(object));
            var to = Expression.Parameter(typeof(object));
            var source = Expression.Variable(type);
            var target = Expression.Variable(type);
            var body = new List<Expression>
            {
                Expression.Assign(source, Expression.Convert(from, type)),
                Expression.Assign(target, Expression.Convert(to, type)),
            };
            for (var t = type; t != null && t != typeof(Component) && t != typeof(object)
                && t != typeof(EngineObject); t = t.BaseType)
                foreach (var field in t.GetFields(
                    BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                    if (IsTaken(field) && Value(Expression.Field(source, field), Expression.Field(target, field),
                        field.FieldType) is { } value)
                        body.Add(Expression.Assign(Expression.Field(target, field), value));
            Copy = Expression.Lambda<Action<object, object>>(Expression.Block([source, target], body), from, to).Compile();
        }

        static bool IsTaken(FieldInfo field)
            => !field.IsInitOnly && (field.IsPublic ? !field.IsDefined(typeof(StateAttribute))
                : field.IsDefined(typeof(KeptAttribute)) || IsBehindSettableProperty(field));

        // Whether the field is the compiler-generated backing field (`<Name>k__BackingField`) of an automatic property
        // that layouts can set.
        static bool IsBehindSettableProperty(FieldInfo field)
            => field.Name.StartsWith('<') && !field.IsDefined(typeof(StateAttribute))
                && field.DeclaringType!.GetProperty(field.Name[1..field.Name.IndexOf('>')],
                    BindingFlags.Instance | BindingFlags.Public
                        | BindingFlags.DeclaredOnly) is { SetMethod.IsPublic: true };

        static Expression? Value(Expression field, Expression target, Type type)
        {
            if (IsPlain(type))
                return field;
            if (typeof(EngineObject).IsAssignableFrom(type))
                return Helper(nameof(Aim), type, field);
            if (type.IsInterface)
                return Helper(nameof(AimBehindInterface), type, field, target);
            if (type.IsArray && type.GetElementType() is { } element)
                return IsPlain(element) ? Helper(nameof(CopyPlainArray), element, field)
                    : IsElement(element) ? Helper(nameof(CopyArray), element, field) : null;
            if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>)
                && type.GetGenericArguments()[0] is { } item)
                return IsPlain(item) ? Helper(nameof(CopyPlainList), item, field)
                    : IsElement(item) ? Helper(nameof(CopyList), item, field) : null;
            return IsLayoutData(type) ? Helper(nameof(CopyData), type, field) : null;
        }

        static bool IsElement(Type type) => typeof(EngineObject).IsAssignableFrom(type) || IsLayoutData(type);

        static bool IsPlain(Type type)
            => type == typeof(string) || type.IsValueType && (type.IsPrimitive || type.IsEnum || type == typeof(decimal)
                || type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
                    .All(f => f.FieldType != type && IsPlain(f.FieldType)));

        static MethodCallExpression Helper(string name, Type type, params Expression[] arguments)
            => Expression.Call(typeof(Copying).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!
                .MakeGenericMethod(type), arguments);
    }
}
