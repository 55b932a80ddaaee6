using System.Diagnostics;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Runs the world in real time until the window is closed. Without focus, the window is drawn less often;
/// while minimised, it isn't drawn, but the world continues.</summary>
public static class GameLoop
{
    const int MinimizedFrameRate = 20, HurriedFrameRate = 500;

    // The minimum time between two drawn frames: while loading is hurried, and while the window has no focus.
    static readonly TimeSpan HurriedPictureGap = TimeSpan.FromMilliseconds(200),
        UnfocusedPictureGap = TimeSpan.FromMilliseconds(40);

    // The minimum time between two saves of the settings. Dragging a slider changes a setting in every frame, and each
    // save waits for the disk.
    static readonly TimeSpan SavePause = TimeSpan.FromSeconds(1);

    static volatile bool ended;

    /// <summary>Whether to run frames as fast as possible and draw only a few of them. Speeds up loading that takes
    /// many frames.</summary>
    public static bool IsHurried { get; set; }

    /// <summary>Ends the program after the current frame, if `mayEnd` of `Run` allows it. Can be called on any
    /// thread.</summary>
    public static void End() => ended = true;

    /// <summary>Runs the game until the window is closed or `End` is called. `afterFrame` is called after each frame. If
    /// `mayEnd` then returns false, for instance because it first asks the player, the game goes on.</summary>
    public static void Run(GameWindow window, Action? afterFrame = null, Func<bool>? mayEnd = null)
    {
        ended = false;
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndOrderly);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndOrderly);
        using var hangup = PosixSignalRegistration.Create(PosixSignal.SIGHUP, EndOrderly);   // The terminal was closed.
        Clock.LongestStep = 1 / 3.0;
        Clock.LongestTweenStep = 1 / 20f;
        Pointers.GuardsDoubleClicks = true;
        Input.LongestWait = 0.3;
        Renderer.Current!.WaitsForPictures = false;
        var sleep = new SleepWatch();
        var last = Stopwatch.GetTimestamp();
        var (due, lastDrawn, lastSaved) = (last, last, last);
        var drawing = TimeSpan.Zero;   // the time that it took to draw the last frame
        while (!IsOver(window, mayEnd))
        {
            var now = Stopwatch.GetTimestamp();
            if (sleep.HasSlept(DateTime.UtcNow, now))
                TellOfSleep();
            window.TakeEvents();
            var gap = IsHurried ? HurriedPictureGap : window.HasFocus ? TimeSpan.Zero
                : TimeSpan.FromTicks(Math.Max(UnfocusedPictureGap.Ticks, 2 * drawing.Ticks));
            var draws = Stopwatch.GetElapsedTime(lastDrawn, now) >= gap;
            Renderer.Current!.IsPaused = !draws;
            Frame.Step(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
            if (draws)
            {
                window.Present();
                lastDrawn = Stopwatch.GetTimestamp();
                drawing = Stopwatch.GetElapsedTime(now, lastDrawn);
            }
            if (Stopwatch.GetElapsedTime(lastSaved, now) > SavePause)
            {
                KeyValueStore.Save();
                lastSaved = now;
            }
            afterFrame?.Invoke();
            var rate = window.IsMinimized ? MinimizedFrameRate
                : IsHurried ? HurriedFrameRate
                : Math.Max(1, Clock.TargetFrameRate);
            due = WaitUntil(due + Stopwatch.Frequency / rate);
        }
        World.Quit();
        KeyValueStore.Save();
    }

    static bool IsOver(GameWindow window, Func<bool>? mayEnd)
    {
        if (!window.IsClosed && !ended)
            return false;
        window.IsClosed = ended = false;   // before the question, so that the next request isn't lost
        if (mayEnd?.Invoke() != false)
            return true;
        window.ComeToFront();
        return false;
    }

    static void EndOrderly(PosixSignalContext signal)
    {
        signal.Cancel = true;
        End();
    }

    // Waits until a frame is due. Returns the time from which the next frame is scheduled. If this frame is late, that
    // is the current time, so that later frames don't try to catch up.
    static long WaitUntil(long due)
    {
        var now = Stopwatch.GetTimestamp();
        if (due <= now)
            return now;
        SDL_DelayNS((ulong)Stopwatch.GetElapsedTime(now, due).TotalNanoseconds);
        return due;
    }

    // Called after the system has slept. Reports pause and resume directly after each other, because no code runs
    // during the sleep.
    static void TellOfSleep()
    {
        World.TellPause(true);
        World.TellPause(false);
    }
}

/// <summary>Detects that the system has slept: the wall clock has advanced further than the stopwatch, which stops
/// during sleep.</summary>
struct SleepWatch
{
    DateTime lastWall;
    long lastTicks;

    public bool HasSlept(DateTime wall, long ticks)
    {
        var lost = lastTicks == 0 ? default : wall - lastWall - Stopwatch.GetElapsedTime(lastTicks, ticks);
        (lastWall, lastTicks) = (wall, ticks);
        return lost > TimeSpan.FromSeconds(2);
    }
}
