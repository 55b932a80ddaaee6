using System.Diagnostics;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Larkfield.Engine;

/// <summary>Steps the world in real time until the window is closed. Without focus, the window is drawn less often, and
/// minimised not at all, but the world goes on.</summary>
public static class GameLoop
{
    const int MinimizedFrameRate = 20, HurriedFrameRate = 500;

    // The least time from the end of one drawing to the next.
    static readonly TimeSpan HurriedPictureGap = TimeSpan.FromMilliseconds(200),
        UnfocusedPictureGap = TimeSpan.FromMilliseconds(40);

    // The least time between two saves of the settings. Dragging a slider changes one in each frame, and a save waits
    // for the disk.
    static readonly TimeSpan SavePause = TimeSpan.FromSeconds(1);

    static volatile bool ended;

    /// <summary>Whether frames follow each other quickly and few of them are drawn: for loads that take many
    /// frames.</summary>
    public static bool IsHurried { get; set; }

    /// <summary>Ends the program after this frame. Any thread may call it.</summary>
    public static void End() => ended = true;

    /// <summary>Runs the game until the window is closed or `End` is called. `afterFrame` is called after each
    /// frame.</summary>
    public static void Run(GameWindow window, Action? afterFrame = null)
    {
        ended = false;
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, EndOrderly);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, EndOrderly);
        Clock.LongestStep = 1 / 3.0;
        Clock.LongestTweenStep = 1 / 20f;
        Pointers.GuardsDoubleClicks = true;
        Renderer.Current!.WaitsForPictures = false;
        var sleep = new SleepWatch();
        var last = Stopwatch.GetTimestamp();
        var (due, lastDrawn, lastSaved) = (last, last, last);
        var drawing = TimeSpan.Zero;   // how long the last one took
        while (!window.IsClosed && !ended)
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
                Guard.Run(KeyValueStore.Save);
                lastSaved = now;
            }
            afterFrame?.Invoke();
            var rate = window.IsMinimized ? MinimizedFrameRate
                : IsHurried ? HurriedFrameRate
                : Math.Max(1, Clock.TargetFrameRate);
            due = WaitUntil(due + Stopwatch.Frequency / rate);
        }
        World.Quit();
        Guard.Run(KeyValueStore.Save);
    }

    static void EndOrderly(PosixSignalContext signal)
    {
        signal.Cancel = true;
        End();
    }

    // Sleeps until a frame is due. Returns the time from which the next one is counted: after a late frame that is now,
    // so that the next ones don't hurry.
    static long WaitUntil(long due)
    {
        var now = Stopwatch.GetTimestamp();
        if (due <= now)
            return now;
        SDL_DelayNS((ulong)Stopwatch.GetElapsedTime(now, due).TotalNanoseconds);
        return due;
    }

    // Reports pause and resume together after the system has slept, for nothing runs in between.
    static void TellOfSleep()
    {
        World.TellPause(true);
        World.TellPause(false);
    }
}

/// <summary>Notices that the system has slept: the wall clock went on while the stopwatch stood still.</summary>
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
