namespace Larkfield.Engine;

/// <summary>Replaces a file as a whole: if the program or the machine stops meanwhile, the old or the new one is
/// there.</summary>
public static class AtomicFile
{
    /// <summary>Replaces a file as a whole. With `secret`, only this user can read it.</summary>
    public static void Write(string path, ReadOnlySpan<byte> content, bool secret = false)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (secret && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // A name of its own, for two threads or programs may write the same file at once.
        var draft = $"{path}.{Environment.ProcessId}-{Environment.CurrentManagedThreadId}.new";
        File.Delete(draft);   // an old draft would keep its access rights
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
