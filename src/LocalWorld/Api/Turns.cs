namespace Larkfield.LocalWorld;

/// <summary>Lets calls run one at a time, each household in its turn. Who sends many, on however many connections,
/// only makes his own wait. Nobody holds a thread while waiting.</summary>
sealed class Turns
{
    readonly Lock gate = new();
    readonly Dictionary<string, Queue<TaskCompletionSource>> waiting = [];
    readonly Queue<string> order = [];   // the households that wait, the next one first
    bool isTaken;

    /// <summary>Completes when it's the household's turn. `Pass` must follow.</summary>
    public Task Take(string household)
    {
        lock (gate)
        {
            if (!isTaken)
            {
                isTaken = true;
                return Task.CompletedTask;
            }
            var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            if (!waiting.TryGetValue(household, out var own))
            {
                waiting[household] = own = [];
                order.Enqueue(household);
            }
            own.Enqueue(turn);
            return turn.Task;
        }
    }

    /// <summary>Gives the turn to the next household.</summary>
    public void Pass()
    {
        lock (gate)
        {
            isTaken = order.TryDequeue(out var household);
            if (!isTaken)
                return;
            var own = waiting[household!];
            own.Dequeue().SetResult();
            if (own.Count > 0)
                order.Enqueue(household!);
            else
                waiting.Remove(household!);
        }
    }
}
