using System.Diagnostics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Rendering;

public class GameLoopTests : EngineTest
{
    sealed class Guest : Component
    {
        public static string Told = "";
        protected override void OnQuit() => Told += "Quit";
        protected override void OnDestroyed() => Told += " Destroyed";
    }

    [Fact]
    public void Frames_come_no_faster_than_wanted_and_the_end_is_told()
    {
        Clock.TargetFrameRate = 50;
        Guest.Told = "";
        using var window = new GameWindow("Loop", 640, 360, "offscreen");
        new SceneObject("Guest").AddComponent<Guest>();
        var (frames, longest) = (0, 0f);
        var time = Stopwatch.StartNew();   // only a minimum is checked, because a busy machine may take longer
        GameLoop.Run(window, () =>
        {
            if (++frames == 10)
                // simulates a slow load: objects must not jump, and later frames must not run faster to catch up
                Thread.Sleep(600);
            longest = Math.Max(longest, Clock.GameDelta);
            if (frames is 20 or 30)
                GameLoop.End();
        }, mayEnd: () => frames > 20);
        Clock.TargetFrameRate = 60;
        Assert.Equal(30, frames);
        Assert.InRange(time.ElapsedMilliseconds, 600 + 27 * 20, long.MaxValue);
        Assert.InRange(longest, 0.3f, 0.34f);
        Assert.Equal("Quit Destroyed", Guest.Told);
    }

    [Fact]
    public void Only_time_that_the_stopwatch_missed_was_sleep()
    {
        var (wall, second) = (new DateTime(2026, 1, 1), Stopwatch.Frequency);
        var watch = new SleepWatch();
        Assert.False(watch.HasSlept(wall, second));
        // A single long frame must not be taken for a sleep of the computer.
        Assert.False(watch.HasSlept(wall.AddSeconds(30), 31 * second));
        Assert.True(watch.HasSlept(wall.AddHours(8), 32 * second));
        Assert.False(watch.HasSlept(wall.AddHours(8).AddSeconds(1), 33 * second));
    }
}
