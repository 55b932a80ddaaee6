namespace Larkfield.LocalWorld;

/// <summary>Keeps a second program out of a folder, by a lock on a file in it. The system frees the lock when the
/// program dies.</summary>
public sealed class FolderClaim : IDisposable
{
    readonly FileStream file;

    /// <summary>Throws an `IOException` with the text `whenTaken` when another program has the folder.</summary>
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
