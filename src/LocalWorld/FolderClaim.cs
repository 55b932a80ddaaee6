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
                file = new(lockFile, FileMode.OpenOrCreate, FileAccess.Read, FileShare.None);
                return;
            }
            catch (IOException e) when (File.Exists(lockFile))
            {
                if (waited.Elapsed >= patience)
                    throw new IOException(whenTaken, e);
                Thread.Sleep(50);
            }
    }

    public void Dispose() => file.Dispose();
}
