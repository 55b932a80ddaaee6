using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// Results of earlier builds, each under a key made of everything that it depends on. What no build asked for in some days is
/// dropped: one may go back and forth between branches, or between ./test and ./play.
public sealed class Cache(string folder)
{
    static readonly TimeSpan kept = TimeSpan.FromDays(2);

    /// A key out of texts and contents. Classes and methods count by the code that they rest on.
    public static string Key(params object[] parts)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var part in parts)
        {
            var bytes = part switch
            {
                ReadOnlyMemory<byte> memory => memory,
                MemberInfo step => Encoding.UTF8.GetBytes(CodeHash.Of(step)),
                _ => Encoding.UTF8.GetBytes((string)part),
            };
            hash.AppendData(BitConverter.GetBytes(bytes.Length));   // "ab", "c" is not "a", "bc"
            hash.AppendData(bytes.Span);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    public byte[] Get(string key, Func<byte[]> make)
    {
        var path = Path.Combine(folder, key);
        if (File.Exists(path))
        {
            File.SetLastWriteTimeUtc(path, DateTime.UtcNow);
            return File.ReadAllBytes(path);
        }
        var made = make();
        Directory.CreateDirectory(folder);
        AtomicFile.Write(path, made);
        return made;
    }

    public void DropUnused()
    {
        if (!Directory.Exists(folder))
            return;
        foreach (var path in Directory.GetFiles(folder))
            if (File.GetLastWriteTimeUtc(path) < DateTime.UtcNow - kept)
                File.Delete(path);
    }
}
