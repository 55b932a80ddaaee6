namespace Larkfield.Engine;

/// <summary>Runs actions on the main thread in the order in which they were posted. Any thread can post.</summary>
public sealed class MainThreadQueue
{
    readonly object gate = new();
    List<Action> waiting = [], running = [];

    public void Post(Action action)
    {
        lock (gate)
            waiting.Add(action);
    }

    /// <summary>Removes all actions that haven't run yet.</summary>
    public void Clear()
    {
        lock (gate)
            waiting.Clear();
    }

    /// <summary>Runs all actions that are already in the queue. Actions posted by them run in the next frame.</summary>
    public void Drain()
    {
        lock (gate)
        {
            if (waiting.Count == 0)
                return;
            (waiting, running) = (running, waiting);
        }
        foreach (var action in running)
            Guard.Run(action);   // a failing action must not stop the others
        running.Clear();
    }
}
