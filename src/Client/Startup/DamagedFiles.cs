namespace Larkfield;

/// <summary>Saved files that could not be read at the start and were put aside. The title tells the player of each,
/// once.</summary>
public static class DamagedFiles
{
    static readonly Queue<string> untold = [];

    /// <summary>Notes that a file was damaged. `what` is the player's word for what it held, `keptAs` where it lies
    /// now.</summary>
    public static void Report(string what, string keptAs) => untold.Enqueue(
        $"{what} 파일이 손상되어 새로 시작합니다.\n원래 파일은 지우지 않고 {Path.GetFileName(Path.GetDirectoryName(keptAs))} 폴더에 두었습니다.\n"
        + Path.GetFileName(keptAs));

    /// <summary>The next notice for the player; null when all has been told.</summary>
    public static string? NextNotice() => untold.TryDequeue(out var text) ? text : null;

    [ResetAt(Moment.Exit)]
    static void Forget() => untold.Clear();
}
