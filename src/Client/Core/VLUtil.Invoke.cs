using System.Collections;

namespace Larkfield;

/// <summary>Delayed actions. They run as coroutines of `MainDataManager`, so they continue while the calling screen is
/// inactive.</summary>
public static partial class VLUtil
{
    sealed record Pending(Component Owner, MainDataManager Hub)
    {
        public Routine? Routine;

        // Whether the delayed action can no longer run, because its component or `MainDataManager` was destroyed or its
        // coroutine has stopped.
        public bool IsDead => !Owner.Alive() || !Hub.Alive() || Routine is { IsRunning: false };
    }

    static readonly Dictionary<string, Pending> invokeDic = [];

    /// <summary>Runs the action after `delay` seconds of game time, unless the component was destroyed by then. A
    /// non-empty `cancelkey` allows cancelling. Each key can hold only one pending action, and the action itself must
    /// not reuse its own key.</summary>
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

    /// <summary>Runs the action as soon as `isTime` is true. Looks at once, and then four times a second until the session
    /// ends.</summary>
    internal static void InvokeWhen(Func<bool> isTime, Action action)
    {
        const float lookEvery = 0.25f;
        if (MainDataManager.instance.OrNull() is not { Enabled: true } hub)
            return;
        if (isTime())
            action();
        else
            Invoke2(hub, () => InvokeWhen(isTime, action), lookEvery, "");
    }

    /// <summary>A timed step of a sequence. `action` gets the progress from 0 to 1 in each frame, and returns false to
    /// stop the whole sequence.</summary>
    public readonly record struct D(float duration, Func<float, bool> action);

    /// <summary>Plays the timed steps one after the other. When a frame overshoots the end of a step, the extra time
    /// counts toward the next one.</summary>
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
