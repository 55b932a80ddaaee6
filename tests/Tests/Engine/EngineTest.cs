using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Engine;

/// <summary>The world is one a process: tests that use it run one after the other, each in an empty one.
/// So is the log, and they read it: no other test may run beside them.</summary>
[CollectionDefinition("engine", DisableParallelization = true)]
public class EngineCollection;

[Collection("engine")]
public abstract class EngineTest : IDisposable
{
    protected readonly List<LogLine> LogLines = [];

    readonly string[] layers;
    int judged;

    protected EngineTest()
    {
        World.Reset();
        MotiveConst.DefineLayers();
        layers = [.. Layers.Names];
        Log.Written += Listen;
    }

    void Listen(LogLine line)
    {
        lock (LogLines)
            LogLines.Add(line);
    }

    /// <summary>Whoever reads them is taken to have judged them: exceptions among them no longer fail a test of
    /// screens.</summary>
    protected IEnumerable<string> Errors
    {
        get
        {
            lock (LogLines)
            {
                judged = LogLines.Count;
                return [.. LogLines.Where(l => l.Level >= LogLevel.Error).Select(l => l.Text)];
            }
        }
    }

    /// <summary>True in fixtures that show the game's own layouts with their real font and sprites: `ShowCheck` then
    /// looks at every click and picture, and at the end of the test.</summary>
    protected static bool ChecksShow { get; set; }

    /// <summary>Fails when a text is cut off or a sprite is missing. Doesn't step.</summary>
    protected static void CheckShow()
    {
        if (ChecksShow && ShowCheck.FindInContent().ToList() is [_, ..] faults)
            Assert.Fail("On show:\n" + string.Join('\n', faults));
    }

    /// <summary>The same with overlaps, dead buttons and logged exceptions. May step some frames, so that transitions
    /// end.</summary>
    protected void CheckSettledShow()
    {
        if (!ChecksShow)
            return;
        var faults = ShowCheck.FindAll();
        lock (LogLines)
            faults.AddRange(LogLines.Skip(judged).Where(l => l.Level == LogLevel.Exception).Select(l => l.Stack ?? l.Text));
        Assert.True(faults.Count == 0, "On show:\n" + string.Join('\n', faults));
    }

    // The end of a test: the last check, and then the fixtures' own `Dispose`.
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
        Log.Written -= Listen;
        Layers.Define(layers);   // a test may have had its own
        World.Reset();
        StaticState.Reset(Moment.Exit);
        Screen.SetSize(1280, 720);
        GC.SuppressFinalize(this);
    }

    protected static void Step(int frames = 1, double seconds = 1.0 / 60)
    {
        for (var i = 0; i < frames; i++)
            Frame.Step(seconds);
    }

    /// <summary>Steps frames until something has happened that other threads or programs do.</summary>
    protected static void StepUntil(Func<bool> isSo) => Patience.StepUntil(isSo);
}
