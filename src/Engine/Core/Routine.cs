using System.Collections;

namespace Larkfield.Engine;

/// <summary>A condition that a routine can wait for.</summary>
public interface IWait
{
    bool IsOver { get; }
}

/// <summary>Waits for a time in seconds of game time, but at least until the next frame.</summary>
public sealed class WaitSeconds(float seconds) : IWaitFrom
{
    double end;
    void IWaitFrom.Begin() => end = Clock.GameTime + seconds;
    // the tolerance keeps rounding errors from delaying the end by a whole frame
    bool IWait.IsOver => Clock.GameTime >= end - 1e-6;
}

/// <summary>Waits for a time in seconds of real time, but at least until the next frame.</summary>
public sealed class WaitRealSeconds(float seconds) : IWaitFrom
{
    double end;
    void IWaitFrom.Begin() => end = Clock.RealTime + seconds;
    bool IWait.IsOver => Clock.RealTime >= end - 1e-6;
}

/// <summary>Waits until the current frame has been drawn.</summary>
public sealed class WaitEndOfFrame
{
    public static readonly WaitEndOfFrame One = new();
}

interface IWaitFrom : IWait
{
    void Begin();
}

/// <summary>A coroutine. It can yield null to continue in the next frame, a wait, another routine, or an enumerator
/// with further steps. It may already have finished when the call that starts it returns, so check
/// `IsRunning`.</summary>
public sealed class Routine : IWait
{
    static readonly List<Routine> all = [];
    static int walking;

    readonly Component owner;
    readonly Stack<IEnumerator> steps = new(2);
    object? wait;
    int waitingSince = -1, lastEnd = -1;

    Routine(Component owner, IEnumerator first)
    {
        this.owner = owner;
        steps.Push(first);
    }

    public bool IsRunning { get; private set; }
    bool IWait.IsOver => !IsRunning;

    internal static Routine Start(Component owner, IEnumerator first)
    {
        MainThread.Check();
        var routine = new Routine(owner, first);
        if (owner.IsDestroyed || !owner.Object.ActiveInHierarchy)
        {
            Log.Error($"A routine of {owner.GetType().Name} can't start: {owner.Object.Path} is not active");
            return routine;
        }
        routine.IsRunning = true;
        (owner.routines ??= []).Add(routine);
        routine.Step(atEndOfFrame: false);
        if (routine.IsRunning)
            all.Add(routine);
        return routine;
    }

    /// <summary>Stops the routine permanently. Its `finally` blocks don't run.</summary>
    public void Stop()
    {
        IsRunning = false;
        owner.routines?.Remove(this);
    }

    internal static void StopAll(SceneObject o)
    {
        foreach (var component in o.ComponentList)
            StopAll(component);
    }

    internal static void StopAll(Component component)
    {
        if (component.routines == null)
            return;
        foreach (var routine in component.routines)
            routine.IsRunning = false;
        component.routines.Clear();
    }

    internal static void StepAll(bool atEndOfFrame)
    {
        walking++;
        // Routines that start during this loop have already run their first step, so leave them out.
        var end = all.Count;
        for (var i = 0; i < end; i++)
        {
            var routine = all[i];
            if (routine.IsRunning)
                routine.Step(atEndOfFrame);
        }
        if (--walking == 0)
            all.RemoveAll(static r => !r.IsRunning);
    }

    void Step(bool atEndOfFrame)
    {
        try
        {
            if (CanGoOn(atEndOfFrame))
                Advance();
        }
        catch (Exception e)
        {
            Log.Exception(e);
            Stop();
        }
    }

    bool CanGoOn(bool atEndOfFrame)
    {
        if (wait is WaitEndOfFrame)
            return atEndOfFrame && lastEnd != Clock.Frame;
        if (atEndOfFrame || waitingSince == Clock.Frame)
            return false;
        return wait is not IWait w || w.IsOver;
    }

    void Advance()
    {
        if (wait is WaitEndOfFrame)
            lastEnd = Clock.Frame;
        while (IsRunning)
        {
            if (!steps.Peek().MoveNext())
            {
                steps.Pop();
                if (steps.Count == 0)
                    Stop();
                continue;
            }
            var next = steps.Peek().Current;
            if (next is IEnumerator more)
            {
                steps.Push(more);
                continue;
            }
            wait = next;
            waitingSince = Clock.Frame;
            (next as IWaitFrom)?.Begin();
            return;
        }
    }

    internal static void Reset()
    {
        foreach (var routine in all)
            routine.IsRunning = false;
        all.Clear();
    }
}
