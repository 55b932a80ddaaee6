namespace Larkfield;

/// <summary>Runs the moves from one step to the next, one after the other. A step may ask for the next one while it is
/// being activated: that waits until all components of the step have run.</summary>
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
