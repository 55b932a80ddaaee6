using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>For tests, which start many games in one process: shares bundle files and the immutable assets decoded from
/// them, such as textures, meshes and sounds. These take most of a start's time and memory. The game itself opens each
/// bundle only once and doesn't use this. Thread-safe.</summary>
static class SharedFiles
{
    static readonly ConcurrentDictionary<string, byte[]> files = new();

    // The decoded assets, by the section of the file that contains them.
    static readonly ConcurrentDictionary<ReadOnlyMemory<byte>, object> decoded = new();

    /// <summary>Finds the original of a file that tests have copied, so that its content is read only once. Returns
    /// null for files that may change. Set only by tests.</summary>
    public static Func<string, string?>? FindOriginal { get; set; }

    public static ReadOnlyMemory<byte> Read(string path)
        => FindOriginal?.Invoke(path) is { } original ? files.GetOrAdd(original, File.ReadAllBytes) : MappedFile.Open(path);

    /// <summary>Removes all decoded assets, so that they don't distort a test's memory measurement.</summary>
    public static void ForgetDecoded() => decoded.Clear();

    /// <summary>Decodes a part of a file with `decode`. The result may be cached, so callers must not change
    /// it.</summary>
    public static T Decode<T>(ReadOnlyMemory<byte> part, Func<T> decode) where T : notnull
        => MemoryMarshal.TryGetArray(part, out var bytes) && files.Values.Contains(bytes.Array!)
            ? (T)decoded.GetOrAdd(part, _ => decode())
            : decode();
}
