using System.Diagnostics;

namespace Larkfield.Engine;

/// <summary>Checks that scene objects are changed only on the main thread, which is the one that runs the
/// frames.</summary>
public static class MainThread
{
    static Thread? owner;

    public static bool IsCurrent => owner == null || owner == Thread.CurrentThread;

    /// <summary>Makes the current thread the main thread. Call it once on the thread that runs the frames; tests call
    /// it before each test.</summary>
    public static void Claim() => owner = Thread.CurrentThread;

    [Conditional("DEBUG")]
    internal static void Check()
    {
        if (!IsCurrent)
            throw new InvalidOperationException(
                "Scene objects may only be changed on the main thread: post the work to the main-thread queue");
    }
}
