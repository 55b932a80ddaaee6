namespace Larkfield.Engine;

/// <summary>Writes a file so that it is there in its old or its new form, whatever happens meanwhile.</summary>
public static class AtomicFile
{
    /// <summary>A secret one can be read by nobody else on the machine.</summary>
    public static void Write(string path, ReadOnlySpan<byte> content, bool secret = false)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (secret && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // Two may write the same file at once.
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
