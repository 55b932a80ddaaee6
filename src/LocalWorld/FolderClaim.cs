namespace Larkfield.LocalWorld;

/// Keeps a second program out of a folder, by a lock on a file in it. The system frees the lock when the program dies.
public sealed class FolderClaim : IDisposable
{
    readonly FileStream file;

    /// Throws an `IOException` with the text `whenTaken` when another program has the folder.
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
