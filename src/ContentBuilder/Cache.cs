using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Results of earlier builds, each under all that it was made from. What no build asked for in some days is
/// dropped: one may go back and forth between branches, or between ./test and ./play.</summary>
public sealed class Cache(string folder)
{
    static readonly TimeSpan kept = TimeSpan.FromDays(2);

    readonly ConcurrentDictionary<MemberInfo, Lazy<string>> code = new();

    /// <summary>One text that stands for several texts and contents.</summary>
    public static string Hash(IEnumerable<object> parts)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var part in parts)
        {
            var bytes = part is ReadOnlyMemory<byte> memory ? memory : Encoding.UTF8.GetBytes((string)part);
            hash.AppendData(BitConverter.GetBytes(bytes.Length));   // "ab", "c" is not "a", "bc"
            hash.AppendData(bytes.Span);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    /// <summary>`inputs` are texts, contents, and the classes and methods that do the work: these count by the code
    /// that they rest on.</summary>
    public byte[] Get(object[] inputs, Func<byte[]> make)
    {
        var path = Path.Combine(folder, Hash(inputs.Select(i => i is MemberInfo step ? CodeOf(step) : i)));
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

    // Going through the code takes a while, so what comes of it is kept as well.
    string CodeOf(MemberInfo step)
        => code.GetOrAdd(step,
            s => new(
                () => Encoding.UTF8.GetString(Get(["code", CodeHash.Everything, $"{s.DeclaringType} {s}"],
                    () => Encoding.UTF8.GetBytes(CodeHash.Of(s)))))).Value;

    public void DropUnused()
    {
        if (!Directory.Exists(folder))
            return;
        foreach (var path in Directory.GetFiles(folder))
            if (File.GetLastWriteTimeUtc(path) < DateTime.UtcNow - kept)
                File.Delete(path);
    }
}
