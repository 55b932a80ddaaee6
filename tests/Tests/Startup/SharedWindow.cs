using System.Runtime.InteropServices;

namespace Larkfield.Tests.Startup;

/// <summary>The window off any screen in which tests draw the whole game, one after the other. In a window of its own,
/// the first frame of each would take ten times as long as any other.</summary>
static class SharedWindow
{
    static GameWindow? window;

    // Keeps the library in memory after `Close`: each thread that has drawn calls into it at its end.
    static SharedWindow() => NativeLibrary.TryLoad("libEGL.so.1", out _);

    public static void Resume()
    {
        window ??= new("Start", 1280, 720, "offscreen");
        window.Resume();
    }

    /// <summary>Until the next `Resume` the world runs without a window.</summary>
    public static void Pause() => window!.Pause();

    /// <summary>For a test that opens a window on a screen: a program's windows are all of one kind.</summary>
    public static void Close()
    {
        window?.Resume();
        window?.Dispose();
        window = null;
    }
}
