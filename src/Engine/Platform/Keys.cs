using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Converts SDL's keys to the engine's `Key`, and finds the letters on the player's keyboard.</summary>
public static class Keys
{
    /// <summary>Raised when the player has changed the keyboard layout.</summary>
    public static event Action? LayoutChanged;

    internal static void TellLayout() => Guard.Tell(LayoutChanged, listener => listener());

    /// <summary>Returns the letter on the key that has the letter `key` on an English keyboard. If the player's keyboard has no
    /// Latin letters, it is the English one.</summary>
    public static string LetterInPlaceOf(Key key)
        => SDL_GetKeyName(SDL_GetKeyFromScancode(SDL_Scancode.SDL_SCANCODE_A + (key - Key.A), 0, true)) ?? "";

    /// <summary>Returns the key by its letter. But while no text is typed, W, A, S and D are the keys in their place on an
    /// English keyboard, because the letters themselves are scattered on a French one.</summary>
    internal static Key Of(SDL_KeyboardEvent e) => Screen.TextInput != null ? Of(e.key) : e.scancode switch
    {
        SDL_Scancode.SDL_SCANCODE_W => Key.W,
        SDL_Scancode.SDL_SCANCODE_A => Key.A,
        SDL_Scancode.SDL_SCANCODE_S => Key.S,
        SDL_Scancode.SDL_SCANCODE_D => Key.D,
        _ => Of(e.key) switch { Key.W or Key.A or Key.S or Key.D => Key.Other, var key => key },
    };

    // On a Korean layout, letters keep their Latin names.
    static Key Of(SDL_Keycode code) => code switch
    {
        >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z => Key.A + (int)(code - SDL_Keycode.SDLK_A),
        >= SDL_Keycode.SDLK_0 and <= SDL_Keycode.SDLK_9 => Key.D0 + (int)(code - SDL_Keycode.SDLK_0),
        >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(code - SDL_Keycode.SDLK_F1),
        SDL_Keycode.SDLK_ESCAPE => Key.Escape,
        SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
        SDL_Keycode.SDLK_TAB => Key.Tab,
        SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
        SDL_Keycode.SDLK_DELETE => Key.Delete,
        SDL_Keycode.SDLK_INSERT => Key.Insert,
        SDL_Keycode.SDLK_SPACE => Key.Space,
        SDL_Keycode.SDLK_LEFT => Key.Left,
        SDL_Keycode.SDLK_RIGHT => Key.Right,
        SDL_Keycode.SDLK_UP => Key.Up,
        SDL_Keycode.SDLK_DOWN => Key.Down,
        SDL_Keycode.SDLK_HOME => Key.Home,
        SDL_Keycode.SDLK_END => Key.End,
        SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
        SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
        SDL_Keycode.SDLK_LSHIFT or SDL_Keycode.SDLK_RSHIFT => Key.Shift,
        SDL_Keycode.SDLK_LCTRL or SDL_Keycode.SDLK_RCTRL => Key.Control,
        SDL_Keycode.SDLK_LALT or SDL_Keycode.SDLK_RALT => Key.Alt,
        _ => Key.Other,
    };
}
