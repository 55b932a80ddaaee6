namespace Larkfield.Engine;

/// <summary>Replaces files atomically. If the program or the machine stops during the write, either the old or the new
/// file exists completely.</summary>
public static class AtomicFile
{
    /// <summary>Replaces a file atomically. If `secret` is set, only the current user can read it.</summary>
    public static void Write(string path, ReadOnlySpan<byte> content, bool secret = false)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (secret && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // Use a unique name, because two threads or programs may write the same file at once.
        var draft = $"{path}.{Environment.ProcessId}-{Environment.CurrentManagedThreadId}.new";
        File.Delete(draft);   // Delete an old draft first, because overwriting it would keep its access rights.
        try
        {
            using (var file = new FileStream(draft, options))
            {
                file.Write(content);
                file.Flush(flushToDisk: true);
            }
            File.Move(draft, path, overwrite: true);
        }
        finally
        {
            File.Delete(draft);
        }
    }
}
