using System.Diagnostics;

namespace Larkfield.Engine;

/// <summary>Scene objects belong to one thread: the one that steps the frames.</summary>
public static class MainThread
{
    static Thread? owner;

    public static bool IsCurrent => owner == null || owner == Thread.CurrentThread;

    /// <summary>Called once by whoever steps the frames; tests call it anew for each test.</summary>
    public static void Claim() => owner = Thread.CurrentThread;

    [Conditional("DEBUG")]
    internal static void Check()
    {
        if (!IsCurrent)
            throw new InvalidOperationException(
                "Scene objects may only be changed on the main thread: post the work to the main-thread queue");
    }
}
