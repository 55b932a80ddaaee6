using System.Collections;

namespace Larkfield;

/// <summary>Actions that run later. The hub waits for them, so they outlive a screen that is switched off
/// meanwhile.</summary>
public static partial class VLUtil
{
    sealed record Pending(Component Owner, MainDataManager Hub)
    {
        public Routine? Routine;

        // Whether its owner or the hub is gone, so that the action can't run and its key must be freed.
        public bool IsDead => !Owner.Alive() || !Hub.Alive() || Routine is { IsRunning: false };
    }

    static readonly Dictionary<string, Pending> invokeDic = [];

    /// <summary>Runs the action after `delay` seconds of game time if the component still exists then. With a key it
    /// can be cancelled; a key serves one waiting action at a time, and an action may not use its own key again before
    /// it has returned.</summary>
    public static void Invoke2(Component component, Action action, float delay, string cancelkey)
    {
        if (!MainDataManager.instance.Alive())
            return;
        var pending = new Pending(component, MainDataManager.instance);
        if (cancelkey != "")
        {
            if (invokeDic.TryGetValue(cancelkey, out var earlier) && earlier.IsDead)
                invokeDic.Remove(cancelkey);
            invokeDic.Add(cancelkey, pending);
        }
        pending.Routine = pending.Hub.StartRoutine(__Delay(component, action, delay, cancelkey));
    }

    static IEnumerator __Delay(Component component, Action action, float delay, string cancelkey)
    {
        yield return new WaitSeconds(delay);
        if (!component.Alive())
            yield break;
        action();
        invokeDic.Remove(cancelkey);
    }

    public static void CancelInvoke2(Component? component, string cancelkey)
    {
        if (invokeDic.Remove(cancelkey, out var pending))
            pending.Routine?.Stop();
    }

    /// <summary>A stretch of time in a sequence: `action` gets how much of it has passed, from 0 up to 1, and returns
    /// false to stop everything.</summary>
    public readonly record struct D(float duration, Func<float, bool> action);

    /// <summary>Plays one stretch after the other. What a frame takes beyond the end of one counts toward the
    /// next.</summary>
    public static IEnumerator TimeInterval(D[] items)
    {
        var start = Clock.GameTime;
        foreach (var item in items)
        {
            while (Clock.GameTime - start < item.duration)
            {
                if (!item.action((float)((Clock.GameTime - start) / item.duration)))
                    yield break;
                yield return null;
            }
            start += item.duration;
        }
    }
}
