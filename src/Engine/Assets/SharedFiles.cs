using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>Lets the many games that tests start in one process share bundle files, and the assets read from them that
/// never change: pictures with their copies on the graphics card, meshes, sounds. These take most of a start's time and
/// memory. Not used by the game, which opens each bundle once. Safe on any thread.</summary>
static class SharedFiles
{
    static readonly ConcurrentDictionary<string, byte[]> files = new();

    // The keys are compared by their position in memory, not by their content.
    static readonly ConcurrentDictionary<ReadOnlyMemory<byte>, object> decoded = new();

    /// <summary>Returns the unchanging file that a path is a copy of, or null for a path that must be read each time.
    /// Only tests set it.</summary>
    public static Func<string, string?>? FindOriginal { get; set; }

    public static ReadOnlyMemory<byte> Read(string path)
        => FindOriginal?.Invoke(path) is { } original ? files.GetOrAdd(original, File.ReadAllBytes) : MappedFile.Open(path);

    /// <summary>Drops what was read from files, so that it doesn't count when a test measures memory.</summary>
    public static void ForgetDecoded() => decoded.Clear();

    /// <summary>Calls `decode`, and caches the result if `part` belongs to a shared file. Callers must not change the
    /// result.</summary>
    public static T Decode<T>(ReadOnlyMemory<byte> part, Func<T> decode) where T : notnull
        => MemoryMarshal.TryGetArray(part, out var bytes) && files.Values.Contains(bytes.Array!)
            ? (T)decoded.GetOrAdd(part, _ => decode())
            : decode();
}
