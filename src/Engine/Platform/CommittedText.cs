using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Corrects how SDL treats the text that an input method commits under X11. Xlib reports it as a press of key 0, and
/// lets other key presses bypass the input method until it has filtered that event. But SDL doesn't let Xlib filter it if the
/// player has just left the text field or the window, as when he clicks "Send" amid a Korean syllable.</summary>
static unsafe class CommittedText
{
    const int KeyPress = 2;

    static XKeyEvent? unfiltered;

    public static void Watch(SDL_Window* window) => SDL_SetX11EventHook(&OnEvent, (nint)window);

    // SDL calls this for each of Xlib's events, before it processes the event itself.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool OnEvent(nint window, nint e)
    {
        var key = *(XKeyEvent*)e;
        if (key.Type != KeyPress)
            return true;
        var isTyping = (nint)SDL_GetKeyboardFocus() == window && SDL_TextInputActive((SDL_Window*)window);
        if (key.KeyCode == 0)
        {
            unfiltered = isTyping ? null : key;
            // SDL ignores text while Control or Alt is held, but Control+A and Alt+Tab make the input method commit it.
            SDL_SetModState(SDL_GetModState() & ~(SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT));
        }
        else if (isTyping && unfiltered is { } late)
        {
            XFilterEvent(&late, 0);
            unfiltered = null;
        }
        return true;
    }

    [DllImport("libX11.so.6")]
    static extern int XFilterEvent(XKeyEvent* e, nuint window);

    // As in Xlib.h.
    readonly record struct XKeyEvent(int Type, nuint Serial, int IsSent, nint Display, nuint Window, nuint Root,
        nuint Subwindow, nuint Time, int X, int Y, int RootX, int RootY, uint State, uint KeyCode);
}
