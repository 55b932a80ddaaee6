using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

static unsafe class Drivers
{
    /// <summary>Chooses SDL's driver for video or sound before it is opened. Null leaves that to the environment
    /// variable, else to the system.</summary>
    public static void Choose(ReadOnlySpan<byte> hint, string? driver)
    {
        fixed (byte* name = hint)
            if (driver == null)
                SDL_ResetHint(name);
            else
                SDL_SetHintWithPriority(hint, driver, SDL_HintPriority.SDL_HINT_OVERRIDE);
    }
}
