namespace Larkfield.LocalWorld;

/// <summary>Prevents a second program from using a folder, by locking a file in it. The operating system releases the
/// lock if the program crashes.</summary>
public sealed class FolderClaim : IDisposable
{
    readonly FileStream file;

    /// <summary>Locks the folder. Throws an `IOException` with the message `whenTaken` if another program uses
    /// it.</summary>
    public FolderClaim(string lockFile, string whenTaken)
    {
        try
        {
            file = new(lockFile, FileMode.OpenOrCreate, FileAccess.Read, FileShare.None);
        }
        catch (IOException e) when (File.Exists(lockFile))
        {
            throw new IOException(whenTaken, e);
        }
    }

    public void Dispose() => file.Dispose();
}
