using MoonSharp.Interpreter;
using MoonSharp.Interpreter.Debugging;

namespace Larkfield;

/// <summary>Stops scripts that run too long. The limits for instructions, time and memory apply to a whole run, from
/// the game's call of a script until it returns, including other scripts that it calls.
///
/// The interpreter calls `IsPauseRequested` of its debugger before each instruction, and this class throws there. If
/// the script catches the error, the next instruction throws it again.</summary>
sealed class LuaLimits : IDebugger
{
    const int InstructionsARun = 2_000_000;   // The limit for one run of a script. It is reached after about 100 ms.
    // The number of script instructions between two checks of time and memory. It is small, because a string that a
    // script doubles again and again soon fills the memory.
    const int BetweenLooks = 8;
    const long BytesARun = 64 << 20, BytesAnInstruction = 256;
    const long MillisecondsARun = 3000;   // stops scripts that use few instructions, but call slow methods of the game
    // The limits for the use of the stack, in bytes: of a whole run, with the game's methods through which scripts call each
    // other, and of a single call into a script. The second is low, because Windows gives the main thread only 1.5 MB. If
    // comparisons of `table.sort` sort again, an exception that ends them all needs up to seventy times as much as they do:
    // 860 KB at this limit. It doesn't pass through the game's methods.
    const long StackARun = 128 << 10, StackACall = 12 << 10;

    static readonly LuaLimits one = new();
    static int depth, left;
    static long bytesAtStart, endTime, stackAtStart, stackAtCall;

    public static void Watch(Script state) => state.AttachDebugger(one);

    /// <summary>Starts to measure a script's time, memory and instructions, which are limited. Call it before each call
    /// into a script, and `Leave` with its result after it.</summary>
    public static long Enter()
    {
        var caller = stackAtCall;
        stackAtCall = StackNow();
        if (depth++ == 0)
        {
            left = InstructionsARun;
            bytesAtStart = GC.GetAllocatedBytesForCurrentThread();
            endTime = Environment.TickCount64 + MillisecondsARun;
            stackAtStart = stackAtCall;
        }
        return caller;
    }

    public static void Leave(long caller)
    {
        stackAtCall = caller;
        depth--;
    }

    /// <summary>Doesn't count these bytes towards the script's memory limit, because the game itself allocated
    /// them.</summary>
    public static void Forgive(long bytes) => bytesAtStart += bytes;

    /// <summary>Stops the running scripts at their next instruction.</summary>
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
            && stackAtStart - StackNow() < StackARun && stackAtCall - StackNow() < StackACall;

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
