namespace Larkfield;

/// <summary>Something with a limited lifetime that can be ended early, such as an effect.</summary>
public interface ISkillContextEndCheck
{
    bool isEnd { get; }
    void setEnd();
}

/// <summary>The lifetime of something in a scene, such as an effect. When it ends, all lifetimes derived from it end
/// too, and the actions added with `onEnd` run.</summary>
public interface IXContext : ISkillContextEndCheck
{
    /// <summary>Returns a new context that ends together with this one, if not earlier.</summary>
    IXContext Derive();

    /// <summary>Runs `f` when this context ends, or immediately if it has already ended.</summary>
    void onEnd(Action f);

    /// <summary>Makes `child` end together with this context.</summary>
    void AsDerive(IXContext child);

    int contextId { get; }
}

/// <summary>The standard implementation of `IXContext`. When it ends, it first ends its children, then runs its end
/// actions once, in the order they were added. Exceptions are logged and don't stop the rest. Main thread
/// only.</summary>
public class XContext : IXContext
{
    static int lastId;

    // Both collections come from a pool when the first child or end action is added.
    Dictionary<int, IXContext>? children;
    Queue<Action>? ends2;

    public int contextId { get; } = NewContextId();
    public bool isEnd { get; private set; }

    internal int ChildCount => children?.Count ?? 0;

    public static int NewContextId() => ++lastId;

    public virtual IXContext Derive()
    {
        var child = new XContext();
        AsDerive(child);
        return child;
    }

    public virtual void AsDerive(IXContext child)
    {
        if (isEnd)
        {
            child.setEnd();
            return;
        }
        var id = child.contextId;
        (children ??= OPool.s_int2Ctx.Get())[id] = child;
        child.onEnd(() => children?.Remove(id));
    }

    public virtual void onEnd(Action f)
    {
        if (isEnd)
            f();
        else
            (ends2 ??= OPool.s_qAction.Get()).Enqueue(f);
    }

    public virtual void setEnd()
    {
        if (isEnd)
            return;
        isEnd = true;
        EndChildren();
        RunEndActions();
    }

    void EndChildren()
    {
        if (children is not { } ending)
            return;
        children = null;   // Each child would otherwise remove itself from the dictionary during the loop.
        foreach (var child in ending.Values)
            try
            {
                child.setEnd();
            }
            catch (Exception e)
            {
                Log.Exception(e);
            }
        OPool.s_int2Ctx.Free(ending);
    }

    void RunEndActions()
    {
        if (ends2 is not { } actions)
            return;
        ends2 = null;
        while (actions.TryDequeue(out var action))
            Guard.Run(action);
        OPool.s_qAction.Free(actions);
    }
}

/// <summary>A lifetime for effects that are shown while a unit is selected. Nothing in this program uses it.</summary>
[UnusedHere]
public class SelectedUnitContext(ZUnitObject unitObject) : XContext
{
    public ZUnitObject unitObject = unitObject;
}
