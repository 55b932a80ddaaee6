namespace Larkfield.Engine;

/// <summary>Calls actions on the main thread, in the order they were posted. Any thread may post.</summary>
public sealed class MainThreadQueue
{
    readonly object gate = new();
    List<Action> waiting = [], running = [];

    public void Post(Action action)
    {
        lock (gate)
            waiting.Add(action);
    }

    /// <summary>Drops what hasn't run yet.</summary>
    public void Clear()
    {
        lock (gate)
            waiting.Clear();
    }

    /// <summary>Runs what was posted before the call; what these actions post waits for the next frame.</summary>
    public void Drain()
    {
        lock (gate)
        {
            if (waiting.Count == 0)
                return;
            (waiting, running) = (running, waiting);
        }
        foreach (var action in running)
            Guard.Run(action);   // one failing action must not hold back or reorder the others
        running.Clear();
    }
}
