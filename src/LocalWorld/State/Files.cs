namespace Larkfield.LocalWorld;

static class Files
{
    /// Writes the whole file or leaves the old one: a crash in between can't cut it short.
    public static void Replace(string path, ReadOnlySpan<byte> content, bool secret = false)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (secret && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        var draft = path + ".new";
        File.Delete(draft);   // an old draft would keep its access rights
        using (var file = new FileStream(draft, options))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(draft, path, overwrite: true);
    }
}
