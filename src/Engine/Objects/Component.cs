namespace Larkfield.Engine;

/// <summary>A part of a scene object. Hooks run in this order: *created* (once, when the object is first active, also
/// if the component is disabled) and *enabled* inside the activating call, *started* (once) before the first update or
/// drawing, *update*, *late update*, *disabled*, and *destroyed* where *created* ran. A component on an object that was
/// never active has run no hook, but its methods may be called at any time.</summary>
public abstract class Component : EngineObject
{
    SceneObject? owner;
    bool enabled = true;

    internal bool createdRan, enabledRan, startedRan, startPending, removed;
    internal int updateSlot = -1, lateUpdateSlot = -1;
    internal List<Routine>? routines;

    /// <summary>The object this is part of; stays known in the hooks of a dying component and after.</summary>
    public SceneObject Object
    {
        get => owner!;
        internal set => owner = value;
    }

    public Transform Transform => owner!.Transform;

    public override string Name
    {
        get => ReferenceEquals(owner, null) ? "" : owner.Name;
        set => owner!.Name = value;
    }

    /// <summary>A disabled component gets no update, but still messages, and its routines go on. The setter runs the
    /// *enabled* or *disabled* hook before it returns.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value)
                return;
            enabled = value;
            if (!ReferenceEquals(owner, null))
                Activation.Refresh(this);
        }
    }

    internal void SetEnabledSilently(bool on) => enabled = on;

    public bool IsActiveAndEnabled => enabled && !IsDestroyed && owner!.ActiveInHierarchy;

    internal void RunHook(Hook hook)
    {
        switch (hook)
        {
            case Hook.Created: OnCreated(); break;
            case Hook.Enabled: OnEnabled(); break;
            case Hook.Started: OnStarted(); break;
            case Hook.Update: OnUpdate(); break;
            case Hook.LateUpdate: OnLateUpdate(); break;
            case Hook.Disabled: OnDisabled(); break;
            case Hook.Destroyed: OnDestroyed(); break;
            case Hook.Quit: OnQuit(); break;
            case Hook.FocusGained: OnFocus(true); break;
            case Hook.FocusLost: OnFocus(false); break;
            case Hook.Paused: OnPause(true); break;
            case Hook.Resumed: OnPause(false); break;
        }
    }

    protected virtual void OnCreated() { }
    protected virtual void OnEnabled() { }
    protected virtual void OnStarted() { }
    protected virtual void OnUpdate() { }
    protected virtual void OnLateUpdate() { }
    protected virtual void OnDisabled() { }
    protected virtual void OnDestroyed() { }

    /// <summary>Called when the program is about to end, before anything is destroyed.</summary>
    protected virtual void OnQuit() { }
    /// <summary>The window gained or lost the focus.</summary>
    protected virtual void OnFocus(bool hasFocus) { }
    /// <summary>The system slept or woke up.</summary>
    protected virtual void OnPause(bool paused) { }

    public T? GetComponent<T>() where T : class => owner!.GetComponent<T>();
    public Component? GetComponent(string typeName) => owner!.GetComponent(typeName);
    public T? GetComponentAbove<T>() where T : class => owner!.GetComponentAbove<T>();
    public T? GetComponentBelow<T>(bool includeInactive = false) where T : class => owner!.GetComponentBelow<T>(includeInactive);

    /// <summary>Runs the routine at once up to its first wait. It goes on while the component is disabled
    /// and ends when the object is deactivated or the component destroyed.</summary>
    public Routine StartRoutine(System.Collections.IEnumerator steps) => Routine.Start(this, steps);
    public void StopRoutines() => Routine.StopAll(this);

    /// <summary>Calls a method of this component by name after some game time, also on an inactive object.</summary>
    public void CallLater(string method, float seconds) => DelayedCalls.Add(this, method, seconds, 0);
    /// <summary>Calls a method by name again and again, in real time: countdowns must not stretch in slow
    /// motion.</summary>
    public void CallRepeatedly(string method, float firstAfter, float every) => DelayedCalls.Add(this, method, firstAfter, every);
    public void CancelCalls(string? method = null) => DelayedCalls.Cancel(this, method);
    public bool IsCallPending(string method) => DelayedCalls.IsPending(this, method);
}

/// <summary>Marks components that are updated before all others.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UpdatesFirstAttribute : Attribute;

enum Hook { Created, Enabled, Started, Update, LateUpdate, Disabled, Destroyed, Quit, FocusGained, FocusLost, Paused, Resumed }
