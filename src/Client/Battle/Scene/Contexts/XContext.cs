namespace Larkfield;

/// <summary>Anything that can be ended.</summary>
public interface ISkillContextEndCheck
{
    bool isEnd { get; }
    void setEnd();
}

/// <summary>A lifetime that other things hang on.</summary>
public interface IXContext : ISkillContextEndCheck
{
    /// <summary>A new context that ends with this one.</summary>
    IXContext Derive();

    /// <summary>Runs `f` when this context ends; at once if it has ended.</summary>
    void onEnd(Action f);

    /// <summary>Makes an existing context end with this one. A context with several parents ends with the first of
    /// them.</summary>
    void AsDerive(IXContext child);

    int contextId { get; }
}

/// <summary>The plain context. When it ends, its children end first, then its end actions run in the order they were
/// added, each once. One that throws is logged and the rest still run. Main thread only.</summary>
public class XContext : IXContext
{
    static int lastId;

    // What ends with this context. Both collections come from pools when they are first needed, and go back at the end.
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
        children = null;   // so that the children don't remove themselves from the table while it is walked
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

/// <summary>A context that belongs to the choice of one unit.</summary>
public class SelectedUnitContext(ZUnitObject unitObject) : XContext
{
    public ZUnitObject unitObject = unitObject;
}
