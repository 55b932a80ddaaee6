using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Thrown when no window can be opened. The message says why.</summary>
public sealed class WindowException(string message) : Exception(message);

/// <summary>The program's window: shows what the renderer has drawn and feeds the input. Belongs to the thread that
/// opens it.</summary>
public sealed unsafe partial class GameWindow : IDisposable
{
    readonly SDL_Window* window;
    readonly SDL_GLContextState* context;
    readonly WindowFit fit = new();
    readonly Renderer renderer;
    readonly IClipboard clipboardBefore = Screen.Clipboard;

    /// <summary>Opens the window. `driver` is the name of an SDL video driver; null leaves the choice to the system.
    /// "offscreen" draws without showing anything.</summary>
    public GameWindow(string title, int width, int height, string? driver = null)
    {
        Drivers.Choose(SDL_HINT_VIDEO_DRIVER, driver);
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);   // the click that brings the window forward counts
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);   // text fields show what is being composed
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO))
            throw CloseVideoAndExplain();
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        window = SDL_CreateWindow(title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
                | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        context = window == null ? null : SDL_GL_CreateContext(window);
        if (context == null)
            throw CloseVideoAndExplain();
        SDL_SetWindowMinimumSize(window, 480, 270);
        SDL_GL_SetSwapInterval(1);   // not supported everywhere; `GameLoop` limits the frame rate anyway
        SDL_DisableScreenSaver();
        renderer = new(name => SDL_GL_GetProcAddress(name));
        Screen.Clipboard = new SystemClipboard();
        Screen.Display = FindDisplay();
        FitPicture();
    }

    Vector2? FindDisplay()
    {
        var mode = SDL_GetDesktopDisplayMode(SDL_GetDisplayForWindow(window));
        return mode == null || SDL_GetCurrentVideoDriver() == "offscreen"
            ? null : new Vector2(mode->w, mode->h) * mode->pixel_density;
    }

    static WindowException CloseVideoAndExplain()
    {
        var reason = SDL_GetError() ?? "";
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        return new($"No window can be opened: {reason.TrimEnd('.')}. It takes a display and OpenGL 3.3.");
    }

    /// <summary>Whether the player has closed it, which ends the `GameLoop`.</summary>
    public bool IsClosed { get; private set; }

    /// <summary>Whether it was minimised at the last `TakeEvents`. The game goes on then, but is not drawn.</summary>
    public bool IsMinimized => renderer.IsScreenHidden;

    /// <summary>Whether it had the keyboard's focus at the last `TakeEvents`.</summary>
    public bool HasFocus { get; private set; }

    void FitPicture()
    {
        int width, height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        if (width > 0 && height > 0)
            fit.Resize(width, height);
    }

    /// <summary>Shows the last frame if it is new or the window has lost it.</summary>
    public void Present()
    {
        fit.Place();
        if (IsMinimized || !renderer.HasNewFrame && !isStale)
            return;
        isStale = false;
        renderer.Present(fit.Picture);
        SDL_GL_SwapWindow(window);
    }

    // Turns a mouse position into a pixel of the render size. It comes in the system's units, which on some displays
    // are several pixels.
    Vector2 ToRender(float x, float y) => fit.ToRender(new Vector2(x, y) * SDL_GetWindowPixelDensity(window));

    /// <summary>Lets it rest, so that the world runs without a window, until `Resume`.</summary>
    internal void Pause()
    {
        Renderer.Current = null;
        SDL_GL_MakeCurrent(window, null);
    }

    /// <summary>Lets this window draw the world again, on the calling thread.</summary>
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
