using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Caches the results of earlier builds, each in a file named by a hash of its inputs. Results are deleted
/// after two days without use. That is long enough for switching between branches, or between ./test and
/// ./play.</summary>
public sealed class Cache(string folder)
{
    static readonly TimeSpan lifetime = TimeSpan.FromDays(2);

    readonly ConcurrentDictionary<MemberInfo, Lazy<string>> code = new();

    /// <summary>The SHA-256 of a list of texts and byte arrays, as a hexadecimal text.</summary>
    public static string Hash(IEnumerable<object> parts)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var part in parts)
        {
            var bytes = part is ReadOnlyMemory<byte> memory ? memory : Encoding.UTF8.GetBytes((string)part);
            // Add the length first, so that "ab", "c" and "a", "bc" get different hashes.
            hash.AppendData(BitConverter.GetBytes(bytes.Length));
            hash.AppendData(bytes.Span);
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset());
    }

    /// <summary>Returns the cached result for these inputs, or calls `make` if there is none. Inputs are texts, byte
    /// arrays, and the classes or methods that create the result. A change of their code, or of code that they use,
    /// makes the cached result invalid.</summary>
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
        if (made.Length == 0)
            // An empty file can't be half written. But other threads may create the same one, because source files with the
            // same content share their result.
            new FileStream(path, FileMode.OpenOrCreate, FileAccess.Write, FileShare.ReadWrite).Dispose();
        else
            AtomicFile.Write(path, made);
        return made;
    }

    // Returns a hash of the code that makes a result. `step` is the class or method that makes it. The hash is cached
    // too, because computing it takes a while.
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
            if (File.GetLastWriteTimeUtc(path) < DateTime.UtcNow - lifetime)
                File.Delete(path);
    }
}
