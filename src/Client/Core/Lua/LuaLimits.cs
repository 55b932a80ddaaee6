using MoonSharp.Interpreter;
using MoonSharp.Interpreter.Debugging;

namespace Larkfield;

/// <summary>
/// Stops scripts that take too long. A run lasts from the game's call of a script to its return, other scripts that it
/// calls included, and has limits for instructions, time and memory.
///
/// The interpreter asks its debugger before each instruction whether to pause, and lets it throw. The error ends the
/// script; if the script catches it, it is thrown again at the next instruction.
/// </summary>
sealed class LuaLimits : IDebugger
{
    const int InstructionsARun = 2_000_000;   // some 100 ms
    // Instructions between two looks at time and memory: a text that doubles must not get far
    const int BetweenLooks = 8;
    const long BytesARun = 64 << 20, BytesAnInstruction = 256;
    const long MillisecondsARun = 3000;       // for scripts that call slow methods again and again
    // Functions such as `sort` call scripts back on the thread's stack, and unwinding an exception needs several times
    // as much.
    const long StackARun = 128 << 10;

    static readonly LuaLimits one = new();
    static int depth, left;
    static long bytesAtStart, endTime, stackAtStart;

    public static void Watch(Script state) => state.AttachDebugger(one);

    /// <summary>Call it before each call into a script, and `Leave` after it.</summary>
    public static void Enter()
    {
        if (depth++ > 0)
            return;
        left = InstructionsARun;
        bytesAtStart = GC.GetAllocatedBytesForCurrentThread();
        endTime = Environment.TickCount64 + MillisecondsARun;
        stackAtStart = StackNow();
    }

    public static void Leave() => depth--;

    /// <summary>Takes memory that the game allocates for a script out of the count.</summary>
    public static void Forgive(long bytes) => bytesAtStart += bytes;

    /// <summary>Stops the scripts of this run at their next instruction.</summary>
    public static void End() => left = 0;

    public bool IsPauseRequested()
    {
        if (--left >= 0 && (left % BetweenLooks != 0 || IsWithinLimits()))
            return false;
        left = 0;
        throw new ScriptRuntimeException("it ran too long or needed too much memory, and was stopped");
    }

    static bool IsWithinLimits()
        => GC.GetAllocatedBytesForCurrentThread() - bytesAtStart < BytesARun + (InstructionsARun - left) * BytesAnInstruction
            && Environment.TickCount64 < endTime
            && stackAtStart - StackNow() < StackARun;

    static unsafe long StackNow()
    {
        byte here;
        return (long)&here;
    }

    public DebuggerCaps GetDebuggerCaps() => DebuggerCaps.CanDebugByteCode;
    public DebuggerAction GetAction(int ip, SourceRef sourceref) => new() { Action = DebuggerAction.ActionType.Run };
    public List<DynamicExpression> GetWatchItems() => [];
    public bool SignalRuntimeException(ScriptRuntimeException ex) => false;
    public void SetDebugService(DebugService debugService) { }
    public void SetSourceCode(SourceCode sourceCode) { }
    public void SetByteCode(string[] byteCode) { }
    public void SignalExecutionEnded() { }
    public void Update(WatchType watchType, IEnumerable<WatchItem> items) { }
    public void RefreshBreakpoints(IEnumerable<SourceRef> refs) { }
}
