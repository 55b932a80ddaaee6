using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>The C library's heap, which the graphics driver uses.</summary>
static unsafe class NativeHeap
{
    const int TrimThreshold = -1, MapThreshold = -3, Megabyte = 1 << 20;

    /// <summary>Keeps the GNU C library from returning freed memory to the system. A software renderer allocates and
    /// frees tens of megabytes in each frame, and fetching them anew page by page takes nearly as long as the drawing.
    /// Does nothing with another C library.</summary>
    public static void KeepFreedMemory()
    {
        if (!NativeLibrary.TryLoad("libc.so.6", out var library)
            || !NativeLibrary.TryGetExport(library, "mallopt", out var address))
            return;
        var set = (delegate* unmanaged<int, int, int>)address;
        set(TrimThreshold, 128 * Megabyte);
        set(MapThreshold, 8 * Megabyte);   // it no longer adapts itself once the other one is set
    }
}
