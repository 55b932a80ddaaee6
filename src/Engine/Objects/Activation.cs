namespace Larkfield.Engine;

/// <summary>Runs the life-cycle hooks. Flags of a whole subtree are set first, then the hooks run, parents first, one
/// component after the other. Hooks may switch, create and destroy anything, so every step looks at the state it
/// finds.</summary>
static class Activation
{
    static readonly Stack<List<SceneObject>> pool = new();

    internal static void Refresh(SceneObject root, bool active)
    {
        if (root.ActiveInHierarchy == active)
            return;
        var changed = pool.Count > 0 ? pool.Pop() : [];
        SetFlags(root, active, changed);
        RunHooks(changed);
    }

    /// <summary>Wakes trees that were built without hooks: all flags first, then the hooks in order.</summary>
    internal static void Activate(List<SceneObject> roots)
    {
        var changed = pool.Count > 0 ? pool.Pop() : [];
        foreach (var root in roots)
            if (root.ActiveSelf && !root.ActiveInHierarchy)
                SetFlags(root, true, changed);
        RunHooks(changed);
    }

    static void RunHooks(List<SceneObject> changed)
    {
        foreach (var o in changed)
            ForEachComponent(o, Refresh);
        changed.Clear();
        pool.Push(changed);
    }

    // A hook that removes a component moves the later ones up. Then the loop starts over: each hook runs only once
    // anyway.
    static void ForEachComponent(SceneObject o, Action<Component> runHook)
    {
        var components = o.ComponentList;
        for (var i = 0; i < components.Count; i++)
        {
            var component = components[i];
            runHook(component);
            if (i >= components.Count || !ReferenceEquals(components[i], component))
                i = -1;
        }
    }

    static void SetFlags(SceneObject o, bool active, List<SceneObject> changed)
    {
        o.ActiveInHierarchy = active;
        if (!active)
            Routine.StopAll(o);   // before the hooks, which may activate the object again and start new routines
        changed.Add(o);
        foreach (var child in o.ChildList)
            if (child.ActiveSelf && child.ActiveInHierarchy != active)
                SetFlags(child, active, changed);
    }

    /// <summary>Brings a component's hooks in line with its flags.</summary>
    internal static void Refresh(Component component)
    {
        if (component is Transform || component.removed)
            return;
        if (!component.createdRan && !component.IsDestroyed && component.Object.ActiveInHierarchy)
        {
            component.createdRan = true;   // also for a component that is disabled
            Run(component, Hook.Created);
        }
        var active = component.IsActiveAndEnabled;   // the hook may have changed that
        if (active == component.enabledRan)
            return;
        component.enabledRan = active;
        if (active)
            Frame.Register(component);
        else
            Frame.Unregister(component);
        Run(component, active ? Hook.Enabled : Hook.Disabled);
    }

    /// <summary>When it returns, the object has left the tree, all its hooks have run, and it counts as
    /// destroyed.</summary>
    internal static void Destroy(SceneObject root)
    {
        MainThread.Check();
        if (!root.dying && !root.IsDestroyed)
            Destroy([root]);
    }

    /// <summary>Destroys several trees together, such as those of a scene: all are disabled before the first
    /// *destroyed* hook runs.</summary>
    internal static void Destroy(ReadOnlySpan<SceneObject> roots)
    {
        var changed = pool.Count > 0 ? pool.Pop() : [];
        foreach (var root in roots)
        {
            MarkDying(root);
            root.Detach();
            if (root.ActiveInHierarchy)
                SetFlags(root, false, changed);
        }
        RunHooks(changed);
        foreach (var root in roots)
            RunDestroyed(root);
        foreach (var root in roots)
            MarkDestroyed(root);
    }

    static void MarkDying(SceneObject o)
    {
        o.dying = true;
        foreach (var child in o.ChildList)
            MarkDying(child);
    }

    static void RunDestroyed(SceneObject o)
    {
        ForEachComponent(o, RunDestroyed);
        for (var i = 0; i < o.ChildList.Count; i++)
            RunDestroyed(o.ChildList[i]);
    }

    static void RunDestroyed(Component component)
    {
        if (!component.createdRan)
            return;
        component.createdRan = false;
        Run(component, Hook.Destroyed);
    }

    static void MarkDestroyed(SceneObject o)
    {
        foreach (var component in o.ComponentList)
        {
            Routine.StopAll(component);
            component.MarkDestroyed();
        }
        o.MarkDestroyed();
        foreach (var child in o.ChildList)
        {
            MarkDestroyed(child);
            child.ForgetParent();
        }
        o.ChildList.Clear();   // a reference to one object must not keep the whole tree in memory
    }

    internal static void Destroy(Component component)
    {
        MainThread.Check();
        if (component.IsDestroyed || component is Transform || !component.Object.ComponentList.Remove(component))
            return;
        component.removed = true;   // or its last hooks could enable it again
        if (component.enabledRan)
        {
            component.enabledRan = false;
            Frame.Unregister(component);
            Run(component, Hook.Disabled);
        }
        RunDestroyed(component);
        Routine.StopAll(component);
        component.MarkDestroyed();
    }

    internal static void Run(Component component, Hook hook)
    {
        try
        {
            component.RunHook(hook);
        }
        catch (Exception e)
        {
            Log.Exception(e);
        }
    }
}
