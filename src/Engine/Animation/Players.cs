namespace Larkfield.Engine;

/// <summary>Components that are stepped in the animation phase of each frame, in the order they were shown. A step may
/// show and hide any of them: each is still stepped once, and one that was shown meanwhile in the next frame.</summary>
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
