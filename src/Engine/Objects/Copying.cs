using System.Collections;
using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Larkfield.Engine;

/// <summary>Copies of templates and of live objects. A copy takes over what a layout can set: values, texts, assets,
/// arrays, nested layout data and references; those that point inside the tree point into the copy. All other fields
/// keep what the constructor gave them. The copy stands under its parent, complete, before its first hook
/// runs.</summary>
public static class Copying
{
    /// <summary>Copies an object and all below it. Under a parent the copy keeps the template's local position.
    /// `active` overrides the template's own flag. `prepare` runs before any hook, to set a name, a position or a
    /// reference.</summary>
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

    /// <summary>Copies the component's whole object, and returns the copy's component of the same index.</summary>
    public static T Instantiate<T>(this T component, SceneObject? parent = null, bool? active = null) where T : Component
    {
        var index = component.Object.ComponentList.IndexOf(component);
        return (T)component.Object.Instantiate(parent, active).ComponentList[index];
    }

    /// <summary>Copies under the parent, but at this world position, and with this rotation or none.</summary>
    public static SceneObject InstantiateAt(this SceneObject template, Vector3 worldPosition, SceneObject? parent = null,
        Quaternion? rotation = null, bool? active = null)
        => template.Instantiate(parent, active, copy =>
        {
            copy.Transform.Position = worldPosition;
            copy.Transform.Rotation = rotation ?? Quaternion.Identity;
        });

    /// <summary>Copies a template into another template, outside all scenes.</summary>
    internal static SceneObject InstantiateAsset(SceneObject template)
    {
        var copy = CopyTree(template, null);
        CopyFields(template, copy);
        MarkAsset(copy);
        return copy;
    }

    /// <summary>Takes an object out of its template, so that it can be added to a scene. It stays inactive.</summary>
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
        for (var i = 1; i < from.ComponentList.Count; i++)   // the first is the transform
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

    // Fills the copies and forgets the links between old and new.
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

    // The methods that copiers call for their fields are never inlined: a copier would take several times as long to
    // compile, and a start compiles hundreds of them.

    // A reference into the copied tree now points into the copy; others stay.
    [MethodImpl(MethodImplOptions.NoInlining)]
    static T? Aim<T>(T? reference) where T : class => reference is EngineObject { copy: T inside } ? inside : reference;

    // Layouts put only engine objects into such fields; anything else is the state of one instance, and isn't copied.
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

    /// <summary>Copies the fields of one class, by compiled code.</summary>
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

        // The compiler's field of an automatic property that layouts can set; it is called `<Name>k__BackingField`.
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
