namespace Larkfield.Tests.Engine;

/// The world is one a process: tests that use it run one after the other, each in an empty one.
/// So is the log, and they read it: no other test may run beside them.
[CollectionDefinition("engine", DisableParallelization = true)]
public class EngineCollection;

[Collection("engine")]
public abstract class EngineTest : IDisposable
{
    protected readonly List<LogLine> LogLines = [];

    readonly string[] layers;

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

    protected IEnumerable<string> Errors => LogLines.Where(l => l.Level >= LogLevel.Error).Select(l => l.Text);

    public virtual void Dispose()
    {
        Log.Written -= Listen;
        Layers.Define(layers);   // a test may have had its own
        World.Reset();
        GC.SuppressFinalize(this);
    }

    protected static void Step(int frames = 1, double seconds = 1.0 / 60)
    {
        for (var i = 0; i < frames; i++)
            Frame.Step(seconds);
    }

    /// Steps frames until something has happened that other threads or programs do.
    protected static void StepUntil(Func<bool> isSo) => Patience.StepUntil(isSo);
}
