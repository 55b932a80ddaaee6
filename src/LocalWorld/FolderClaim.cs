using System.Diagnostics;

namespace Larkfield.LocalWorld;

/// <summary>Prevents a second program from using a folder, by locking a file in it. The operating system releases the
/// lock if the program crashes.</summary>
public sealed class FolderClaim : IDisposable
{
    readonly FileStream file;

    /// <summary>Locks the folder. If another program still uses it after the time of `patience`, throws an `IOException`
    /// with the message `whenTaken`.</summary>
    public FolderClaim(string lockFile, string whenTaken, TimeSpan patience = default)
    {
        var waited = Stopwatch.StartNew();
        while (true)
            try
            {
                // A network disk locks only what is opened for writing, and .NET doesn't tell when it refuses.
                file = new(lockFile, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                return;
            }
            catch (IOException e) when (File.Exists(lockFile))
            {
                if (waited.Elapsed >= patience)
                    throw new IOException(whenTaken, e);
                Thread.Sleep(50);
            }
    }

    /// <summary>Locks the folder of a world.</summary>
    public static FolderClaim OfWorld(string folder)
        // One that was ended just now only needs some time to write its copy.
        => new(Path.Combine(folder, "progress.lock"), $"Another world is running on {folder}. "
            + "If it is an open game's, close that first. If it was started with --world-only, play there with the "
            + "--server and --certificate that it has printed.",
            patience: TimeSpan.FromSeconds(5));

    public void Dispose() => file.Dispose();
}
