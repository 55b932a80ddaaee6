using System.Reflection;
using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>A method or constructor that scripts can call.</summary>
sealed class LuaMethod(MethodBase method)
{
    readonly ParameterInfo[] parameters = method.GetParameters();
    readonly MethodInvoker? invoker = method is MethodInfo info ? MethodInvoker.Create(info) : null;
    readonly ConstructorInvoker? constructor = method is ConstructorInfo info ? ConstructorInvoker.Create(info) : null;
    readonly bool returnsNothing = method is MethodInfo { ReturnType: var result } && result == typeof(void);

    public static bool CanCall(MethodBase method) => !method.ContainsGenericParameters
        && method.GetParameters().All(p => p.ParameterType is { IsByRef: false, IsByRefLike: false, IsPointer: false })
        && method is not MethodInfo { ReturnType: { IsByRef: true } or { IsByRefLike: true } or { IsPointer: true } };

    /// <summary>Whether a script can call the method with these arguments.</summary>
    public bool Takes(CallbackArguments arguments, int skip)
    {
        var given = arguments.Count - skip;
        if (given > parameters.Length || given < parameters.Length && !parameters[given].IsOptional)
            return false;
        for (var i = 0; i < given; i++)
        {
            var (wanted, value) = (parameters[i].ParameterType, arguments[i + skip].Type);
            if (!(wanted.IsPrimitive ? value is DataType.Boolean or DataType.Number
                : wanted == typeof(string) ? value is DataType.Boolean or DataType.Number or DataType.String
                : value is DataType.UserData))
                return false;
        }
        return true;
    }

    /// <summary>Calls the method. If it throws, logs the exception and returns nil to the script.</summary>
    public DynValue Call(MainDataManager.SimpleLUADes owner, Script script, object? o, CallbackArguments arguments, int skip)
    {
        var given = arguments.Count - skip;
        var values = parameters.Length == 0 ? [] : new object?[parameters.Length];
        for (var i = 0; i < values.Length; i++)
            values[i] = i < given ? arguments[i + skip].ToObject(parameters[i].ParameterType) : parameters[i].DefaultValue;
        var before = GC.GetAllocatedBytesForCurrentThread();
        try
        {
            var result = constructor != null ? constructor.Invoke(values.AsSpan()) : invoker!.Invoke(o, values.AsSpan());
            return returnsNothing ? DynValue.Void : MainDataManager.SimpleLUADes.Convert(script, result);
        }
        catch (Exception e) when (e is not InterpreterException)
        {
            if (constructor == null)
                Log.Error($"EE = {owner.Name} {method.Name} {given} {method.IsStatic} {owner.AsString(o)}");
            Log.Exception(e is TargetInvocationException { InnerException: { } inner } ? inner : e);
            return DynValue.Nil;
        }
        finally
        {
            LuaLimits.Forgive(GC.GetAllocatedBytesForCurrentThread() - before);
        }
    }
}
