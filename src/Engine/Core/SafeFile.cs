using System.Text;

namespace Larkfield.Engine;

/// <summary>Reads and writes small text files whose loss would cost the player something, such as his account. A copy lies
/// beside each of them, and takes its place if the file is missing or damaged.</summary>
public static class SafeFile
{
    // Reports bytes that aren't valid UTF-8, instead of replacing them.
    static readonly UTF8Encoding strict = new(encoderShouldEmitUTF8Identifier: false, throwOnInvalidBytes: true);

    /// <summary>Replaces the file atomically, then its copy. If `secret` is set, only the current user can read
    /// them.</summary>
    public static void Write(string path, ReadOnlySpan<byte> content, bool secret = false)
    {
        AtomicFile.Write(path, content, secret);
        TryWrite(CopyOf(path), content, secret);
    }

    /// <summary>Returns what `parse` makes of the file, or of its copy. `parse` must throw if the content is damaged, also if
    /// it only contradicts itself, because whatever `parse` accepts replaces the copy. A damaged file is kept under the name
    /// `keptAs`. Returns null if there is nothing to read.</summary>
    public static T? Read<T>(string path, Func<string, T> parse, out string? keptAs, bool secret = false) where T : class
    {
        keptAs = null;
        if (Exists(path))
        {
            var (value, text) = Parse(path, parse);
            if (value != null)
            {
                if (!File.Exists(CopyOf(path)) || File.ReadAllText(CopyOf(path)) != text)
                    TryWrite(CopyOf(path), Encoding.UTF8.GetBytes(text), secret);
                return value;
            }
            keptAs = PutAside(path);
        }
        if (!Exists(CopyOf(path)))
            return null;
        var (copy, copied) = Parse(CopyOf(path), parse);
        if (copy != null)
        {
            TryWrite(path, Encoding.UTF8.GetBytes(copied), secret);
            Log.Warning($"{path} is restored from its copy.");
        }
        else
        {
            var copyKeptAs = PutAside(CopyOf(path));   // The next `Write` would replace it.
            keptAs ??= copyKeptAs;
        }
        return copy;
    }

    static string CopyOf(string path) => $"{path}.copy";

    // Unlike `File.Exists`, throws if the folder can't be read. Otherwise the player would seem to be a new one, and his new
    // account would later replace the one that was only out of reach.
    static bool Exists(string path)
    {
        if (Path.GetDirectoryName(path) is { } folder && File.Exists(folder))
            throw new IOException($"{folder} must be a folder, not a file.");
        try
        {
            return !File.GetAttributes(path).HasFlag(FileAttributes.Directory);
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
        {
            return false;
        }
    }

    // Renames a damaged file, so that it can be repaired by hand, and returns its new path.
    static string PutAside(string path)
    {
        var aside = $"{path}.{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}.damaged";
        File.Move(path, aside);
        Log.Warning($"The damaged file is kept as {aside}.");
        return aside;
    }

    static (T? Value, string Text) Parse<T>(string path, Func<string, T> parse) where T : class
    {
        try
        {
            var text = File.ReadAllText(path, strict);
            return (parse(text), text);
        }
        catch (Exception e) when (e is not (IOException or UnauthorizedAccessException))
        {
            Log.Error($"{path} is damaged: {e.Message}");
            return (null, "");
        }
    }

    // For a file that has a double already, so that a full disk does no harm.
    static void TryWrite(string path, ReadOnlySpan<byte> content, bool secret)
    {
        try
        {
            AtomicFile.Write(path, content, secret);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"{path} can't be written: {e.Message}");
        }
    }
}
