namespace Larkfield.Engine;

/// <summary>The only source of time. The window advances it by real time, tests by hand.
/// Times are 64-bit: a 32-bit float loses milliseconds after some hours.</summary>
public static class Clock
{
    static Func<DateTimeOffset> wallClock = () => DateTimeOffset.Now;

    /// <summary>Rises by one with each frame.</summary>
    public static int Frame { get; private set; }

    /// <summary>Seconds of game time; stands still at scale 0.</summary>
    public static double GameTime { get; private set; }
    public static float GameDelta { get; private set; }

    /// <summary>Seconds since the start, whatever the scale.</summary>
    public static double RealTime { get; private set; }
    public static float RealDelta { get; private set; }

    /// <summary>`RealDelta`, but 0.1 at the most, to measure how long a player has seen something: during a long frame the
    /// old picture stays.</summary>
    public static float SeenDelta => Math.Min(RealDelta, 0.1f);

    public static float Scale { get; set; } = 1;

    /// <summary>The most game time that may pass in one frame, so that nothing jumps after a long load.</summary>
    internal static double LongestStep { get; set; } = double.MaxValue;

    /// <summary>Seconds that a tween moves on in one frame at the most: a popup whose making took long still opens with its
    /// motion.</summary>
    internal static float LongestTweenStep { get; set; } = float.MaxValue;

    /// <summary>Frames a second that the window aims at.</summary>
    public static int TargetFrameRate { get; set; } = 60;

    /// <summary>The device's own date, time and zone; tests can set it.</summary>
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
