using System.Runtime.CompilerServices;
using vw;

namespace Larkfield;

/// Logs that a push has reached a feature which is not built yet.
static class Awaited
{
    /// Pass `push` when the call is deferred, so that the log still names its type.
    public static void Tell(SessionMessage? push = null, [CallerMemberName] string operation = "")
        => Log.Info($"{push?.Type ?? MainDataManager.PushType ?? "Somebody"} waits for {operation}, which isn't built yet");
}
