using System.Reflection;
using System.Reflection.Emit;

namespace Larkfield.Engine;

/// <summary>A public field or property, returned by `MemberTable`. Its accessor is compiled on first use and cached, so
/// reflection costs time only once. Code that knows the type can cast it to Member&lt;V> to read and write without
/// boxing.</summary>
public abstract class Member
{
    public abstract MemberInfo Info { get; }
    public abstract Type Type { get; }
    public abstract bool IsStatic { get; }
    public abstract bool CanRead { get; }
    public abstract bool CanWrite { get; }
    public string Name => Info.Name;
    public bool IsField => Info is FieldInfo;

    /// <summary>Reads the value. Ignores `owner` for static members.</summary>
    public abstract object? Get(object? owner);

    /// <summary>Writes a value. It must already have the member's type, because no conversion takes place.</summary>
    public abstract void Set(object? owner, object? value);

    /// <summary>Creates the accessor for a field or property, or returns null for types that can't be boxed.</summary>
    internal static Member? Make(MemberInfo info, Type type)
    {
        if (type.IsByRef || type.IsByRefLike || type.IsPointer)
            return null;
        var kind = info is FieldInfo ? typeof(FieldMember<>) : typeof(PropertyMember<>);
        return (Member)Activator.CreateInstance(kind.MakeGenericType(type), info)!;
    }

    /// <summary>Compiles a method that can access private members. Its first argument is the object that has the
    /// member.</summary>
    private protected static D Compile<D>(MemberInfo member, Type? result, Type[] arguments, bool isStatic,
        Action<ILGenerator> body) where D : Delegate
    {
        var method = new DynamicMethod(member.Name, result, arguments, typeof(Member).Module, skipVisibility: true);
        var code = method.GetILGenerator();
        if (!isStatic)
        {
            var owner = member.DeclaringType!;
            code.Emit(OpCodes.Ldarg_0);
            code.Emit(owner.IsValueType ? OpCodes.Unbox : OpCodes.Castclass, owner);
        }
        body(code);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<D>();
    }
}

public abstract class Member<V> : Member
{
    public sealed override Type Type => typeof(V);

    public abstract V Read(object? owner);
    public abstract void Write(object? owner, V value);

    public sealed override object? Get(object? owner) => Read(owner);

    public sealed override void Set(object? owner, object? value)
    {
        if (value is not V && (value != null || default(V) != null))
            throw new InvalidCastException(
                $"{Info.DeclaringType}.{Name} is of type {typeof(V)}, not {value?.GetType().ToString() ?? "null"}.");
        Write(owner, (V)value!);
    }
}

public sealed class FieldMember<V>(FieldInfo info) : Member<V>
{
    delegate ref V Reach(object? owner);

    Reach? reach;
    V constant = default!;

    public override FieldInfo Info => info;
    public override bool IsStatic => info.IsStatic;
    public override bool CanRead => true;
    public override bool CanWrite => !info.IsLiteral && !info.IsInitOnly;

    /// <summary>Returns a reference to the field. If `owner` is a struct, pass it boxed; the reference then points into
    /// the box.</summary>
    public ref V Ref(object? owner) => ref (reach ??= Compile())(owner);

    public override V Read(object? owner) => Ref(owner);

    public override void Write(object? owner, V value)
    {
        if (!CanWrite)
            throw new FieldAccessException($"{info.DeclaringType}.{info.Name} can't be set.");
        Ref(owner) = value;
    }

    Reach Compile()
    {
        if (info.IsLiteral)   // a constant has no address to which a reference could point, so keep a copy
        {
            constant = (V)info.GetValue(null)!;
            return _ => ref constant;
        }
        return Compile<Reach>(info, typeof(V).MakeByRefType(), [typeof(object)], info.IsStatic,
            code => code.Emit(info.IsStatic ? OpCodes.Ldsflda : OpCodes.Ldflda, info));
    }
}

public sealed class PropertyMember<V>(PropertyInfo property) : Member<V>
{
    Func<object?, V>? read;
    Action<object?, V>? write;

    public override PropertyInfo Info => property;
    public override bool IsStatic => (property.GetMethod ?? property.SetMethod)!.IsStatic;
    public override bool CanRead => property.GetMethod is { IsPublic: true };
    public override bool CanWrite => property.SetMethod is { IsPublic: true };

    public override V Read(object? owner) => (read ??= Getter())(owner);
    public override void Write(object? owner, V value) => (write ??= Setter())(owner, value);

    Func<object?, V> Getter()
    {
        var method = CanRead ? property.GetMethod!
            : throw new MethodAccessException($"{property.DeclaringType}.{property.Name} can't be read.");
        return Compile<Func<object?, V>>(property, typeof(V), [typeof(object)], method.IsStatic, code => Call(code, method));
    }

    Action<object?, V> Setter()
    {
        var method = CanWrite ? property.SetMethod!
            : throw new MethodAccessException($"{property.DeclaringType}.{property.Name} can't be set.");
        return Compile<Action<object?, V>>(property, null, [typeof(object), typeof(V)], method.IsStatic, code =>
        {
            code.Emit(OpCodes.Ldarg_1);
            Call(code, method);
        });
    }

    static void Call(ILGenerator code, MethodInfo method)
        => code.Emit(method.IsStatic || method.DeclaringType!.IsValueType ? OpCodes.Call : OpCodes.Callvirt, method);
}
