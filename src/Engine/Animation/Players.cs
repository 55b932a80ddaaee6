namespace Larkfield.Engine;

/// <summary>Updates components in the animation phase of each frame, in the order in which they were enabled. An update
/// may enable and disable components. Each is still updated exactly once, and newly enabled ones start in the next
/// frame.</summary>
sealed class Players<T> where T : Component
{
    readonly List<T> all = [];
    readonly Action<T> step;
    int next, end;

    public Players(Action<T> step)
    {
        this.step = step;
        Frame.Every(FramePhase.Animation, StepAll);
    }

    public void Add(T player) => all.Add(player);

    public void Remove(T player)
    {
        var index = all.LastIndexOf(player);
        if (index < 0)
            return;
        all.RemoveAt(index);
        if (index < next)
            next--;
        if (index < end)
            end--;
    }

    void StepAll()
    {
        for ((next, end) = (0, all.Count); next < end;)
            try
            {
                step(all[next++]);
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
    }
}
