using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

static unsafe class Drivers
{
    /// <summary>None: what the environment says, else what the system has.</summary>
    public static void Choose(ReadOnlySpan<byte> hint, string? driver)
    {
        fixed (byte* name = hint)
            if (driver == null)
                SDL_ResetHint(name);
            else
                SDL_SetHintWithPriority(hint, driver, SDL_HintPriority.SDL_HINT_OVERRIDE);
    }
}
