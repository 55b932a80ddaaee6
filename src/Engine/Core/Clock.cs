namespace Larkfield.Engine;

/// <summary>The only source of time. The main window advances it in real time, and tests advance it manually. Times are
/// 64-bit, because a 32-bit float would lose milliseconds after some hours.</summary>
public static class Clock
{
    static Func<DateTimeOffset> wallClock = () => DateTimeOffset.Now;

    /// <summary>The number of the current frame.</summary>
    public static int Frame { get; private set; }

    /// <summary>Game time in seconds. It stops while `Scale` is 0.</summary>
    public static double GameTime { get; private set; }
    public static float GameDelta { get; private set; }

    /// <summary>Seconds since the start. Not affected by `Scale`.</summary>
    public static double RealTime { get; private set; }
    public static float RealDelta { get; private set; }

    /// <summary>`RealDelta`, limited to 0.1 s. Use it to measure how long something has been visible, because a very
    /// long frame still shows the previous image.</summary>
    public static float SeenDelta => Math.Min(RealDelta, 0.1f);

    public static float Scale { get; set; } = 1;

    /// <summary>Maximum game time in seconds that one frame can advance, so that objects don't jump after a long
    /// load.</summary>
    internal static double LongestStep { get; set; } = double.MaxValue;

    /// <summary>Maximum time in seconds that a tween advances per frame, so that the opening animation of a popup is
    /// visible even if creating the popup took long.</summary>
    internal static float LongestTweenStep { get; set; } = float.MaxValue;

    /// <summary>The frame rate that the window tries to reach, in frames per second.</summary>
    public static int TargetFrameRate { get; set; } = 60;

    /// <summary>The device's local date and time. Tests can replace it.</summary>
    public static DateTimeOffset Now => wallClock();

    public static void SetWallClock(Func<DateTimeOffset>? source) => wallClock = source ?? (() => DateTimeOffset.Now);

    internal static void Advance(double seconds)
    {
        Frame++;
        RealDelta = (float)seconds;
        RealTime += seconds;
        var gameSeconds = Math.Min(seconds, LongestStep) * Scale;
        GameDelta = (float)gameSeconds;
        GameTime += gameSeconds;
    }

    internal static void Reset()
    {
        Frame = 0;
        GameTime = RealTime = 0;
        GameDelta = RealDelta = 0;
        Scale = 1;
        LongestStep = double.MaxValue;
        LongestTweenStep = float.MaxValue;
        wallClock = () => DateTimeOffset.Now;
    }
}
