using System.Security.Cryptography;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// Results of earlier builds, each under a key made of everything that it depends on. What a build doesn't ask for is dropped.
public sealed class Cache(string folder)
{
    readonly HashSet<string> used = [];

    /// A key out of texts and contents. Programs count by the code they were compiled from.
    public static string Key(params object[] parts)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var part in parts)
        {
            var bytes = part switch
            {
                ReadOnlyMemory<byte> memory => memory,
                System.Reflection.Assembly code => code.ManifestModule.ModuleVersionId.ToByteArray(),
                _ => Encoding.UTF8.GetBytes((string)part),
            };
            hash.AppendData(BitConverter.GetBytes(bytes.Length));   // "ab", "c" is not "a", "bc"
            hash.AppendData(bytes.Span);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    public byte[] Get(string key, Func<byte[]> make)
    {
        lock (used)
            used.Add(key);
        var path = Path.Combine(folder, key);
        if (File.Exists(path))
            return File.ReadAllBytes(path);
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
            if (!used.Contains(Path.GetFileName(path)))
                File.Delete(path);
    }
}
