using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>Lets the many programs that tests start in one process share bundle files and the pictures and sounds
/// decoded from them, which are most of a start's time and memory. Off in the game, which opens each bundle once. Any
/// thread may ask.</summary>
static class SharedFiles
{
    static readonly ConcurrentDictionary<string, byte[]> files = new();
    static readonly ConcurrentDictionary<ReadOnlyMemory<byte>, object> decoded = new();   // by place, not by content

    /// <summary>Names the unchanging file that a path is a copy of; null for a path that is to be read each time.</summary>
    public static Func<string, string?>? FindOriginal { get; set; }

    public static ReadOnlyMemory<byte> Read(string path)
        => FindOriginal?.Invoke(path) is { } original ? files.GetOrAdd(original, File.ReadAllBytes) : MappedFile.Open(path);

    /// <summary>Before the memory of a single program is measured: what it no longer uses must not count.</summary>
    public static void ForgetDecoded() => decoded.Clear();

    /// <summary>Runs `decode` once for a part of a shared file, and each time for any other. Nobody may change the
    /// result.</summary>
    public static T Decode<T>(ReadOnlyMemory<byte> part, Func<T> decode) where T : notnull
        => MemoryMarshal.TryGetArray(part, out var bytes) && files.Values.Contains(bytes.Array!)
            ? (T)decoded.GetOrAdd(part, _ => decode())
            : decode();
}
