using System.Runtime.InteropServices;

namespace Larkfield.Tests.Startup;

/// <summary>An offscreen window that tests share, one after the other. With a new window for each test, the first frame
/// would take ten times as long as any other.</summary>
static class SharedWindow
{
    static GameWindow? window;

    // Load the library here, so that it isn't unloaded with the window. Threads that have drawn with it still call it
    // when they end.
    static SharedWindow() => NativeLibrary.TryLoad("libEGL.so.1", out _);

    public static void Resume()
    {
        window ??= new("Start", 1280, 720, "offscreen");
        window.Resume();
    }

    /// <summary>Detaches the window until the next `Resume`. The game continues to run without drawing.</summary>
    public static void Pause() => window!.Pause();

    /// <summary>Closes the shared offscreen window. Call this before a test opens a normal window, because a program
    /// can't use both kinds.</summary>
    public static void Close()
    {
        window?.Resume();
        window?.Dispose();
        window = null;
    }
}
