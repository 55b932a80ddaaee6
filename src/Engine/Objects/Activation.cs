namespace Larkfield.Engine;

/// <summary>Runs the life-cycle hooks of components. First sets the active flags of the whole subtree, then runs the
/// hooks, parents first. Hooks may activate, create and destroy any object, so each step checks the current state
/// again.</summary>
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

    /// <summary>Activates new object trees. All their objects are active before the first hook runs.</summary>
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

    // Runs a hook for each component. If the hook removes a component, the indices change, so the loop restarts. That
    // is safe, because each hook runs only once per component.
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
            // Stops the routines before the hooks run, because the hooks may activate the object again and start new
            // ones.
            Routine.StopAll(o);
        changed.Add(o);
        foreach (var child in o.ChildList)
            if (child.ActiveSelf && child.ActiveInHierarchy != active)
                SetFlags(child, active, changed);
    }

    /// <summary>Calls a component's `OnCreated`, `OnEnabled` or `OnDisabled` if the component or its object has just
    /// been enabled or disabled.</summary>
    internal static void Refresh(Component component)
    {
        if (component is Transform || component.removed)
            return;
        if (!component.createdRan && !component.IsDestroyed && component.Object.ActiveInHierarchy)
        {
            // Set this first, because `OnCreated` may enable or disable the component, which calls `Refresh` again.
            component.createdRan = true;
            Run(component, Hook.Created);
        }
        // Must be read after `OnCreated`, which may enable or disable the component.
        var active = component.IsActiveAndEnabled;
        if (active == component.enabledRan)
            return;
        component.enabledRan = active;
        if (active)
            Frame.Register(component);
        else
            Frame.Unregister(component);
        Run(component, active ? Hook.Enabled : Hook.Disabled);
    }

    /// <summary>Destroys an object. When this returns, the object has been removed from the tree and all its hooks have
    /// run.</summary>
    internal static void Destroy(SceneObject root)
    {
        MainThread.Check();
        if (!root.dying && !root.IsDestroyed)
            Destroy([root]);
    }

    /// <summary>Destroys several trees together, such as those of a scene. Disables all of them before the first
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
        // Clears the list, so that a reference to one destroyed object doesn't keep the whole tree in memory.
        o.ChildList.Clear();
    }

    internal static void Destroy(Component component)
    {
        MainThread.Check();
        if (component.IsDestroyed || component is Transform || !component.Object.ComponentList.Remove(component))
            return;
        component.removed = true;   // Set this first, so that the component's last hooks can't enable it again.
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
