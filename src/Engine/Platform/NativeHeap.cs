using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>Settings of the C library's heap, which the graphics driver uses.</summary>
static unsafe class NativeHeap
{
    const int TrimThreshold = -1, MapThreshold = -3, Megabyte = 1 << 20;

    /// <summary>Stops the GNU C library from returning freed memory to the system. A software renderer allocates and
    /// frees tens of megabytes per frame, and getting that memory back takes nearly as long as drawing. Does nothing
    /// with other C libraries.</summary>
    public static void KeepFreedMemory()
    {
        if (!NativeLibrary.TryLoad("libc.so.6", out var library)
            || !NativeLibrary.TryGetExport(library, "mallopt", out var address))
            return;
        var set = (delegate* unmanaged<int, int, int>)address;
        set(TrimThreshold, 128 * Megabyte);
        // Set this as well: once `TrimThreshold` is set, the C library no longer adapts this threshold by itself.
        set(MapThreshold, 8 * Megabyte);
    }
}
