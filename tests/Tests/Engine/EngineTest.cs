using System.Collections.Concurrent;
using Larkfield.Tests.Startup;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Engine;

/// <summary>Groups the tests that use the game world or read the log. Both are shared by the whole process, so these
/// tests run one at a time, and no other tests run in parallel.</summary>
[CollectionDefinition("engine", DisableParallelization = true)]
public class EngineCollection;

[Collection("engine")]
public abstract class EngineTest : IDisposable
{
    /// <summary>The lines logged so far. Other threads may log while a test reads them.</summary>
    protected readonly ConcurrentQueue<LogLine> LogLines = [];

    readonly string[] layers;
    int judged;

    // Assets must take as many frames to load on a slow machine as on a fast one.
    static EngineTest() => Bundles.FrameBudget = UnitAsyncLoader.FrameBudget = TimeSpan.MaxValue;

    protected EngineTest()
    {
        World.Reset();
        KeyValueStore.Open(null);
        // Let no test depend on when it runs, or on the time that an earlier one has set.
        Clock.SetWallClock(() => NoonTime.Noon.AddSeconds(Clock.RealTime).ToLocalTime());
        TimerUtil.setServerTime(NoonTime.Noon.ToUnixTimeSeconds());
        MotiveConst.DefineLayers();
        layers = [.. Layers.Names];
        Log.Written += LogLines.Enqueue;
    }

    /// <summary>The errors logged so far. A test that reads them is expected to check them itself, so they no longer
    /// make it fail automatically.</summary>
    protected IEnumerable<string> Errors
    {
        get
        {
            var lines = LogLines.ToArray();
            judged = lines.Length;
            return [.. lines.Where(l => l.Level >= LogLevel.Error).Select(l => l.Text)];
        }
    }

    /// <summary>Whether the fixture shows the game's real layouts, font and sprites. `ShowCheck` then examines the
    /// screen at every click and screenshot, and at the end of the test.</summary>
    protected static bool ChecksShow { get; set; }

    /// <summary>Fails if a visible text is cut off or a sprite is missing. Doesn't advance any frames.</summary>
    protected static void CheckShow()
    {
        if (ChecksShow && ShowCheck.FindInContent().ToList() is [_, ..] faults)
            Assert.Fail("On show:\n" + string.Join('\n', faults));
    }

    /// <summary>Fails if the screen has any visible fault, such as overlapping texts or a button that doesn't react.
    /// Also fails if an exception was logged.</summary>
    protected void CheckSettledShow()
    {
        if (!ChecksShow)
            return;
        var faults = ShowCheck.FindAll();
        faults.AddRange(LogLines.Skip(judged).Where(l => l.Level == LogLevel.Exception).Select(l => l.Stack ?? l.Text));
        Assert.True(faults.Count == 0, "On show:\n" + string.Join('\n', faults));
    }

    // Runs at the end of each test. Checks the screen for visible faults unless the test has failed, then calls the
    // fixture's own `Dispose`.
    void IDisposable.Dispose()
    {
        try
        {
            if (TestContext.Current.TestState?.Result != TestResult.Failed)
                CheckSettledShow();
        }
        finally
        {
            ChecksShow = false;
            Dispose();
        }
    }

    public virtual void Dispose()
    {
        Log.Written -= LogLines.Enqueue;
        Layers.Define(layers);   // Restores the layers, because the test may have defined its own.
        World.Reset();
        StaticState.Reset(Moment.Exit);
        Screen.SetSize(1280, 720);
        GC.SuppressFinalize(this);
    }

    /// <summary>Runs frames. Before each one, waits for the assets that other threads are loading, so that the number of
    /// frames until they are there doesn't depend on the machine.</summary>
    protected static void Step(int frames = 1, double seconds = 1.0 / 60)
    {
        for (var i = 0; i < frames; i++)
        {
            SpinWait.SpinUntil(() => !Bundles.IsReading, Patience.Limit);
            Frame.Step(seconds);
        }
    }

    /// <summary>Advances frames until a condition is true. For events that depend on other threads or
    /// programs.</summary>
    protected static void StepUntil(Func<bool> isSo) => Patience.StepUntil(isSo);
}
