using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

static unsafe class Drivers
{
    /// <summary>Selects SDL's video or audio driver. Call it before the device is opened. Null uses the driver from the
    /// environment variable, or else the system's default.</summary>
    public static void Choose(ReadOnlySpan<byte> hint, string? driver)
    {
        fixed (byte* name = hint)
            if (driver == null)
                SDL_ResetHint(name);
            else
                SDL_SetHintWithPriority(hint, driver, SDL_HintPriority.SDL_HINT_OVERRIDE);
    }
}
