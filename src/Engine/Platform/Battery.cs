using static SDL.SDL3;

namespace Larkfield.Engine;

public static unsafe class Battery
{
    /// <summary>The battery's level from 0 to 1; null on a machine without one.</summary>
    public static float? Level
    {
        get
        {
            int percent;
            SDL_GetPowerInfo(null, &percent);
            return percent < 0 ? null : percent / 100f;
        }
    }
}
