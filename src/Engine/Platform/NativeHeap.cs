using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>The C library's memory, which the graphics driver works in.</summary>
static unsafe class NativeHeap
{
    const int TrimThreshold = -1, MapThreshold = -3, Megabyte = 1 << 20;

    /// <summary>A driver that draws in software takes and frees tens of megabytes in each frame. The GNU C library
    /// would hand them back to the system every time, and fetching them again page by page takes nearly as long as the
    /// drawing. Does nothing elsewhere.</summary>
    public static void KeepFreedMemory()
    {
        if (!NativeLibrary.TryLoad("libc.so.6", out var library)
            || !NativeLibrary.TryGetExport(library, "mallopt", out var address))
            return;
        var set = (delegate* unmanaged<int, int, int>)address;
        set(TrimThreshold, 128 * Megabyte);
        set(MapThreshold, 8 * Megabyte);   // it stops adapting once the other is set
    }
}
