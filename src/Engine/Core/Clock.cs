namespace Larkfield.Engine;

/// The one source of time. The window steps it by what has passed, tests step it by hand.
/// Times are 64-bit: a 32-bit float loses milliseconds after some hours.
public static class Clock
{
    static Func<DateTimeOffset> wallClock = () => DateTimeOffset.Now;

    /// Rises by one with each frame.
    public static int Frame { get; private set; }

    /// Seconds of game time; stands still at scale 0.
    public static double GameTime { get; private set; }
    public static float GameDelta { get; private set; }

    /// Seconds since the start, whatever the scale.
    public static double RealTime { get; private set; }
    public static float RealDelta { get; private set; }

    public static float Scale { get; set; } = 1;

    /// Game time passes by so much in one frame at the most: after a long load things go on where they were.
    internal static double LongestStep { get; set; } = double.MaxValue;

    /// Frames a second that the window aims at.
    public static int TargetFrameRate { get; set; } = 60;

    /// The device's own date, time and zone; tests can set it.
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
        wallClock = () => DateTimeOffset.Now;
    }
}
