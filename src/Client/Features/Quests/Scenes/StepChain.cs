namespace Larkfield;

/// <summary>Changes the steps of a quest scene one at a time. If a step requests the next one while it is being
/// activated, the request waits until all components of the step have run.</summary>
sealed class StepChain
{
    readonly Queue<Action> waiting = [];
    bool isRunning;

    public void Do(Action move)
    {
        waiting.Enqueue(move);
        if (isRunning)
            return;
        isRunning = true;
        while (waiting.TryDequeue(out var next))
            Guard.Run(next);
        isRunning = false;
    }
}
