using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Corrects how SDL treats the key events that an input method sends back under X11: a press of key 0 for committed
/// text, and each key that it has no use for. Xlib lets the next key bypass the input method until it has filtered such an
/// event. But SDL doesn't let Xlib filter it if the player has just left the text field, as when he clicks "Send" amid a Korean
/// syllable, or presses Escape.</summary>
static unsafe class CommittedText
{
    const int KeyPress = 2, KeyRelease = 3;
    const uint LongestDelay = 10_000;

    // Xlib's time in milliseconds at which a key was last pressed or released in a text field.
    static uint lastTyped;
    // Whether a key was sent back while the window didn't have the focus. Xlib can't filter it then.
    static bool isUnfiltered;
    static SDL_Keymod hiddenModifiers;

    public static void Watch(SDL_Window* window) => SDL_SetX11EventHook(&OnEvent, (nint)window);

    /// <summary>Call this before the window is destroyed.</summary>
    public static void StopWatching() => SDL_SetX11EventHook(null, 0);

    // SDL calls this for each of Xlib's events, and ignores the event if this returns false.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool OnEvent(nint window, nint xEvent)
    {
        if (hiddenModifiers != 0)
            SDL_SetModState(SDL_GetModState() | hiddenModifiers);
        hiddenModifiers = 0;
        var key = (XKeyEvent*)xEvent;
        // Leave alone what another program has sent to this window: such keys have no time, either.
        if (key->Type is not (KeyPress or KeyRelease) || key->IsSent != 0)
            return true;
        // A key from the input method has no time, or the time at which it was typed in the field.
        var time = (uint)key->Time;
        var isSentBack = time == 0 || lastTyped - time < LongestDelay;
        if (isSentBack && key->Type == KeyPress && key->KeyCode != 0 && !IsHeld(key))
            ReleaseNext(key);
        if (SDL_GetKeyboardFocus() == null)
            isUnfiltered |= isSentBack;
        else if (isUnfiltered)
        {
            // Let Xlib filter another event for it, before this key is typed.
            var noKey = *key with { Serial = 0, KeyCode = 0 };
            XFilterEvent(&noKey, 0);
            isUnfiltered = false;
        }
        if (!SDL_TextInputActive((SDL_Window*)window))
            return !isSentBack || XFilterEvent(key, 0) == 0;
        if (!isSentBack)
            lastTyped = time;
        if (key->KeyCode == 0)
        {
            // SDL ignores text while Control or Alt is held, but Control+A and Alt+Tab make the input method commit it.
            hiddenModifiers = SDL_GetModState() & (SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT);
            SDL_SetModState(SDL_GetModState() & ~hiddenModifiers);
        }
        return true;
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
