using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Corrects how SDL treats the keys that an input method sends back. Under X11, each key that is typed in a text field
/// goes to the input method first. That sends back the keys for which it has no use, such as Control, and a press of key 0 when
/// a text is finished.
/// Xlib must filter each of them, or it keeps the next key from the input method. But SDL doesn't let it do so if the player
/// has left the text field in the meantime, as when he clicks "Send" amid a Korean syllable, or presses Escape.</summary>
static unsafe class SentBackKeys
{
    const int KeyPress = 2, KeyRelease = 3;
    const uint ShiftMask = 1, ControlMask = 4;

    // The milliseconds within which even a very busy input method has sent back a key.
    const uint LongestDelay = 10_000;

    /// <summary>The X server's time in milliseconds at which a key was last pressed or released in a text field.</summary>
    public static uint LastTyped { get; private set; }

    // Whether a key was sent back while the window didn't have the focus. Xlib can't filter it then.
    static bool isUnfiltered;

    // How SDL's modifiers were changed for the current event.
    static SDL_Keymod hidden, added;

    public static void Watch(SDL_Window* window) => SDL_SetX11EventHook(&OnEvent, (nint)window);

    /// <summary>Call this before the window is destroyed.</summary>
    public static void StopWatching() => SDL_SetX11EventHook(null, 0);

    // SDL calls this for each of Xlib's events, and ignores the event if this returns false.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool OnEvent(nint window, nint xEvent)
    {
        SDL_SetModState(SDL_GetModState() & ~added | hidden);
        added = hidden = 0;
        var key = (XKeyEvent*)xEvent;
        // Leave alone what another program has sent to this window: such keys have no time, either.
        if (key->Type is not (KeyPress or KeyRelease) || key->IsSent != 0)
            return true;
        // A key from the input method has no time, or the time at which it was typed in the field.
        var time = (uint)key->Time;
        var isSentBack = time == 0 || LastTyped - time < LongestDelay;
        if (isSentBack && key->Type == KeyPress && key->KeyCode != 0 && !IsHeld(key))
            ReleaseNext(key);
        if (SDL_GetKeyboardFocus() == null)
            isUnfiltered |= isSentBack;
        else if (isUnfiltered)
        {
            // Let Xlib filter another event for it, before this key is typed. Xlib takes the serial number 0 for the key that
            // was sent back last.
            var noKey = *key with { Serial = 0, KeyCode = 0 };
            XFilterEvent(&noKey, 0);
            isUnfiltered = false;
        }
        if (!SDL_TextInputActive((SDL_Window*)window))
            return !isSentBack || XFilterEvent(key, 0) == 0;
        if (!isSentBack)
            LastTyped = time;
        if (key->KeyCode == 0)
        {
            // SDL ignores text while Control or Alt is held, but pressing one of them makes the input method finish it.
            SetModifier(SDL_Keymod.SDL_KMOD_CTRL, default, false);
            SetModifier(SDL_Keymod.SDL_KMOD_ALT, default, false);
        }
        else if (isSentBack && key->Type == KeyPress)
        {
            // SDL would tell the key with the modifiers that are held now, not with those that were held when it was typed.
            SetModifier(SDL_Keymod.SDL_KMOD_CTRL, SDL_Keymod.SDL_KMOD_LCTRL, (key->State & ControlMask) != 0);
            SetModifier(SDL_Keymod.SDL_KMOD_SHIFT, SDL_Keymod.SDL_KMOD_LSHIFT, (key->State & ShiftMask) != 0);
        }
        return true;
    }

    // Changes one of SDL's modifiers until the next event. `both` stands for its two keys.
    static void SetModifier(SDL_Keymod both, SDL_Keymod left, bool isHeld)
    {
        var now = SDL_GetModState();
        if (!isHeld)
            hidden |= now & both;
        else if ((now & both) == 0)
            added |= left;
        SDL_SetModState(now & ~hidden | added);
    }

    // Makes the key's release the next event. The input method may send back a short press after its release, and the key
    // would stay pressed.
    static void ReleaseNext(XKeyEvent* press)
    {
        press->Type = KeyRelease;
        XPutBackEvent(press->Display, press);
        press->Type = KeyPress;
    }

    // Whether the player is still pressing the key.
    static bool IsHeld(XKeyEvent* key)
    {
        var held = stackalloc byte[32];   // a bit for each key
        XQueryKeymap(key->Display, held);
        return (held[key->KeyCode / 8] & 1 << (int)(key->KeyCode % 8)) != 0;
    }

    [DllImport("libX11.so.6")]
    static extern int XFilterEvent(XKeyEvent* e, nuint window);

    [DllImport("libX11.so.6")]
    static extern int XPutBackEvent(nint display, XKeyEvent* e);

    [DllImport("libX11.so.6")]
    static extern int XQueryKeymap(nint display, byte* held);

    // As in Xlib.h.
    record struct XKeyEvent(int Type, nuint Serial, int IsSent, nint Display, nuint Window, nuint Root, nuint Subwindow,
        nuint Time, int X, int Y, int RootX, int RootY, uint State, uint KeyCode,
        int IsSameScreen);
}
