using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Thrown when the window can't be opened. The message contains the reason.</summary>
public sealed class WindowException(string message) : Exception(message);

/// <summary>The program's window. Displays what the renderer has drawn, and passes on the input. Use it only on the
/// thread that has opened it.</summary>
public sealed unsafe partial class GameWindow : IDisposable
{
    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly WindowFit fit = new();
    readonly Renderer renderer;
    readonly IClipboard clipboardBefore = Screen.Clipboard;

    /// <summary>Opens the window. `driver` is the name of an SDL video driver; null uses the system's default. The
    /// driver "offscreen" renders without a visible window. If `fitsDisplay` is set, the size is adapted to the system's
    /// scale and to the display.</summary>
    public GameWindow(string title, int width, int height, string? driver = null, bool fitsDisplay = false)
    {
        Drivers.Choose(SDL_HINT_VIDEO_DRIVER, driver);
        // The click that activates the window also counts as a click in the game.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // Text fields display the input method's unfinished text themselves.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        if (!TryOpen(title, width, height, fitsDisplay, out window, out context))
        {
            // Mesa doesn't draw in software by itself when the graphics card's driver is too old.
            var reason = CloseVideo();
            SDL_setenv_unsafe("LIBGL_ALWAYS_SOFTWARE", "1", 1);
            if (!TryOpen(title, width, height, fitsDisplay, out window, out context))
                throw new WindowException($"No window can be opened: {CloseVideo()}. It takes a display and OpenGL 3.3.");
            Log.Warning($"The graphics card can't be used, so the game is drawn in software, which is slow: {reason}");
        }
        SDL_SetWindowMinimumSize(window, 480, 270);
        SentBackKeys.Watch(window);
        // Enables vertical synchronization. It doesn't matter if that isn't supported, because `GameLoop` also limits
        // the frame rate.
        SDL_GL_SetSwapInterval(1);
        SDL_DisableScreenSaver();
        renderer = new(name => SDL_GL_GetProcAddress(name));
        Screen.Clipboard = new SystemClipboard();
        Screen.Display = FindDisplay();
        FitPicture();
    }

    static bool TryOpen(string title, int width, int height, bool fitsDisplay, out SDL_Window* window,
        out SDL_GLContextState* context)
    {
        window = null;
        context = null;
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            return false;
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        if (fitsDisplay)
            (width, height) = FitDisplay(width, height);
        window = SDL_CreateWindow(title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
                | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        context = window == null ? null : SDL_GL_CreateContext(window);
        return context != null;
    }

    // Enlarges the size by the system's scale, such as 2 for 200 %, but to no more than the display has room for. Windows
    // needs room for the title bar, too: SDL centres the picture without it, and nothing moves a bar that is above the screen.
    static (int Width, int Height) FitDisplay(int width, int height)
    {
        var display = SDL_GetPrimaryDisplay();
        var scale = Math.Max(1, SDL_GetDisplayContentScale(display));
        var neededHeight = OperatingSystem.IsWindows() ? height + 80 : height;
        SDL_Rect room;
        if (SDL_GetDisplayUsableBounds(display, &room))
            scale = Math.Min(scale, Math.Min((float)room.w / width, (float)room.h / neededHeight));
        return ((int)(width * scale), (int)(height * scale));
    }

    Vector2? FindDisplay()
    {
        var mode = SDL_GetDesktopDisplayMode(SDL_GetDisplayForWindow(window));
        return mode == null || SDL_GetCurrentVideoDriver() == "offscreen"
            ? null : new Vector2(mode->w, mode->h) * mode->pixel_density;
    }

    // Returns why the window couldn't be opened.
    static string CloseVideo()
    {
        var reason = SDL_GetError() ?? "";
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        return reason.TrimEnd('.');
    }

    /// <summary>Whether the player wants to close the window. This ends the `GameLoop`.</summary>
    public bool IsClosed { get; internal set; }

    /// <summary>Whether the window was minimised at the last `TakeEvents`. The game then continues, but isn't
    /// drawn.</summary>
    public bool IsMinimized => renderer.IsScreenHidden;

    /// <summary>Whether the window had the keyboard focus at the last `TakeEvents`.</summary>
    public bool HasFocus { get; private set; }

    void FitPicture()
    {
        int width, height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        if (width > 0 && height > 0)
            fit.Resize(width, height);
    }

    /// <summary>Displays the last frame, if it is new or the window has lost its content.</summary>
    public void Present()
    {
        fit.Place();
        if (IsMinimized || !renderer.HasNewFrame && !isStale)
            return;
        isStale = false;
        renderer.Present(fit.Picture);
        SDL_GL_SwapWindow(window);
    }

    /// <summary>Shows the window to the player, also if it was minimised.</summary>
    internal void ComeToFront()
    {
        if (IsMinimized)
            SDL_RestoreWindow(window);
        SDL_RaiseWindow(window);
    }

    // Converts a mouse position to a pixel of the rendered picture. Mouse positions are in the system's units, each of
    // which may be several pixels on high-density displays.
    Vector2 ToRender(float x, float y) => fit.ToRender(new Vector2(x, y) * SDL_GetWindowPixelDensity(window));

    /// <summary>Makes the world run without this window until `Resume`.</summary>
    internal void Pause()
    {
        Renderer.Current = null;
        SDL_GL_MakeCurrent(window, null);
    }

    /// <summary>Lets the calling thread draw the world in this window again after `Pause`.</summary>
    internal void Resume()
    {
        SDL_GL_MakeCurrent(window, context);
        Renderer.Current = renderer;
    }

    public void Dispose()
    {
        Screen.Clipboard = clipboardBefore;
        renderer.Dispose();
        SDL_GL_DestroyContext(context);
        SentBackKeys.StopWatching();
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }

    sealed class SystemClipboard : IClipboard
    {
        public string Text
        {
            get => SDL_GetClipboardText() ?? "";
            set => SDL_SetClipboardText(value);
        }
    }
}
