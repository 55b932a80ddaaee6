using MoonSharp.Interpreter;

namespace Larkfield;

/// <summary>
/// A running script with its own globals and interpreter state. Use it on the main thread only.
///
/// Calls throw a LuaException when the script fails or exceeds its limits. The script can be called again after that.
/// </summary>
public sealed class LuaScript
{
    static readonly DynValue[] none = [];

    readonly Script state = LuaSandbox.NewState();
    readonly LuaChunk chunk;
    int depth;
    bool isBroken;

    /// <summary>Runs the script's top-level code.</summary>
    internal LuaScript(LuaChunk chunk)
    {
        this.chunk = chunk;
        LuaLimits.Watch(state);
        Run(chunk.Load(state), none);
    }

    /// <summary>Sets a global variable. A `Type` gives access to its static members. Don't pass anything that scripts
    /// must not use.</summary>
    public object? this[string global]
    {
        set => state.Globals.Set(global, MainDataManager.SimpleLUADes.Show(state, value));
    }

    public bool Has(string function) => state.Globals.Get(function).Type is DataType.Function or DataType.ClrFunction;

    /// <summary>Calls a global function of the script. Returns `DynValue.Void` when the function returns
    /// nothing.</summary>
    public DynValue Call(string function) => Run(Find(function), none);

    public DynValue Call(string function, object? argument)
        => Run(Find(function), [MainDataManager.SimpleLUADes.Show(state, argument)]);

    DynValue Find(string function)
        => Has(function)
            ? state.Globals.Get(function) : throw new LuaException(chunk.Name, 0, "there is no function " + function);

    DynValue Run(DynValue function, DynValue[] arguments)
    {
        var caller = LuaLimits.Enter();
        depth++;
        try
        {
            return state.Call(function, arguments).ToScalar();
        }
        catch (InterpreterException e)
        {
            // Omits the interpreter's own stack trace, which has no information about the script.
            throw new LuaException(chunk.Name, chunk.LineOf(e.InstructionPtr), e.Message, e.InnerException);
        }
        catch (Exception e)
        {
            isBroken = true;
            LuaLimits.End();
            throw new LuaException(chunk.Name, 0, e is IndexOutOfRangeException ? "a function calls itself without end"
                : e.Message, e);
        }
        finally
        {
            LuaLimits.Leave(caller);
            if (--depth == 0 && isBroken)
                Mend();
        }
    }

    // Clears the interpreter's stacks after an exception. Otherwise, no further call would work.
    void Mend()
    {
        isBroken = false;
        var processor = LuaChunk.Read(state, "m_MainProcessor");
        foreach (var name in new[] { "m_ValueStack", "m_ExecutionStack" })
            if (LuaChunk.Read(processor, name) is { } stack)
                stack.GetType().GetMethod("Clear")!.Invoke(stack, null);
    }

    public override string ToString() => chunk.Name;
}
