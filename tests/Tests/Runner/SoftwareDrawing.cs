using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Larkfield.Tests.Runner;

/// <summary>Has the CPU draw offscreen windows also where there is a graphics card, so that tests see the same pixels on every
/// computer.</summary>
static unsafe class SoftwareDrawing
{
    const int MostDevices = 8;   // as many as SDL looks at
    const int Extensions = 0x3055;

    public static void Choose()
    {
        if (!NativeLibrary.TryLoad("libEGL.so.1", out var library))
            return;
        var find = (delegate* unmanaged<byte*, nint>)NativeLibrary.GetExport(library, "eglGetProcAddress");
        fixed (byte* queryName = "eglQueryDevicesEXT"u8, describeName = "eglQueryDeviceStringEXT"u8)
        {
            var query = (delegate* unmanaged<int, nint*, int*, uint>)find(queryName);
            var describe = (delegate* unmanaged<nint, int, nint>)find(describeName);
            var devices = stackalloc nint[MostDevices];
            int count;
            if (query == null || describe == null || query(MostDevices, devices, &count) == 0)
                return;
            for (var i = 0; i < count; i++)
                if (Marshal.PtrToStringUTF8(describe(devices[i], Extensions))?.Contains("EGL_MESA_device_software") == true)
                {
                    SDL_SetHint("SDL_HINT_EGL_DEVICE", $"{i}");
                    return;
                }
        }
    }
}
