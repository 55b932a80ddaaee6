using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>A field or property that scripts can read and write. Avoids boxing numbers and strings.</summary>
abstract class LuaMember
{
    public static LuaMember Of(Member member)
        => (LuaMember)Activator.CreateInstance(typeof(LuaMember<>).MakeGenericType(member.Type), member)!;

    public abstract DynValue Get(Script script, object? owner);
    public abstract void Set(object? owner, DynValue value);
}

sealed class LuaMember<V>(Member<V> member) : LuaMember
{
    public override DynValue Get(Script script, object? owner)
    {
        try
        {
            return ToScript(script, member.Read(owner));
        }
        catch (Exception e) when (e is not InterpreterException)
        {
            throw Failed(e);
        }
    }

    public override void Set(object? owner, DynValue value)
    {
        try
        {
            member.Write(owner, FromScript(value));
        }
        catch (Exception e) when (e is not InterpreterException)
        {
            throw Failed(e);
        }
    }

    // Wraps an exception of the game in the interpreter's exception type, the only one that it can recover from.
    ScriptRuntimeException Failed(Exception e) => new($"{member.Info.DeclaringType?.Name}.{member.Name}: {e.Message}");

    // Converts a value for the script. For each type V, the JIT compiler removes the branches of the other types.
    static DynValue ToScript(Script script, V value)
    {
        if (typeof(V) == typeof(int))
            return DynValue.NewNumber((int)(object)value!);
        if (typeof(V) == typeof(long))
            return DynValue.NewNumber((long)(object)value!);
        if (typeof(V) == typeof(float))
            return DynValue.NewNumber((float)(object)value!);
        if (typeof(V) == typeof(double))
            return DynValue.NewNumber((double)(object)value!);
        if (typeof(V) == typeof(bool))
            return (bool)(object)value! ? DynValue.True : DynValue.False;
        if (value is string text)
            return DynValue.NewString(text);
        return MainDataManager.SimpleLUADes.Convert(script, value);
    }

    static V FromScript(DynValue value)
    {
        if (value.Type == DataType.Number)
        {
            if (typeof(V) == typeof(int))
                return (V)(object)(int)value.Number;
            if (typeof(V) == typeof(long))
                return (V)(object)(long)value.Number;
            if (typeof(V) == typeof(float))
                return (V)(object)(float)value.Number;
            if (typeof(V) == typeof(double))
                return (V)(object)value.Number;
        }
        if (typeof(V) == typeof(bool) && value.Type == DataType.Boolean)
            return (V)(object)value.Boolean;
        if (typeof(V) == typeof(string) && value.Type == DataType.String)
            return (V)(object)value.String;
        return (V)value.ToObject(typeof(V));
    }
}
