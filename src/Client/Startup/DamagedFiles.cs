namespace Larkfield;

/// <summary>Saved files that couldn't be read at the start and were moved to another folder. The title screen tells the
/// player about each of them once.</summary>
public static class DamagedFiles
{
    static readonly Queue<string> untold = [];

    /// <summary>Tells the player about a damaged file. `what` describes its content, and `keptAs` is the path to which
    /// it was moved. `isRestored` tells that most of the content could be saved.</summary>
    public static void Report(string what, string keptAs, bool isRestored) => untold.Enqueue(
        $"{what} 파일이 손상되어 {(isRestored ? "복구했습니다" : "새로 시작합니다")}.\n"
        + $"원래 파일은 지우지 않고 {Path.GetFileName(Path.GetDirectoryName(keptAs))} 폴더에 두었습니다.\n"
        + Path.GetFileName(keptAs));

    /// <summary>Returns the next message about a damaged file, or null if the player has seen all of them.</summary>
    public static string? NextNotice() => untold.TryDequeue(out var text) ? text : null;

    [ResetAt(Moment.Exit)]
    static void Forget() => untold.Clear();
}
