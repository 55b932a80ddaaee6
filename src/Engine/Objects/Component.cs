namespace Larkfield.Engine;

/// <summary>A component of a scene object. Hooks run in this order: *created* (once, when the object is first active,
/// even if the component is disabled), *enabled*, *started* (once, before the first update or drawing), *update*, *late
/// update*, *disabled* and *destroyed* (only if *created* has run). *Created* and *enabled* run before the activating
/// call returns. If the object was never active, no hook has run, but methods may still be called.</summary>
public abstract class Component : EngineObject
{
    SceneObject? owner;
    bool enabled = true;

    internal bool createdRan, enabledRan, startedRan, startPending, removed;
    internal int updateSlot = -1, lateUpdateSlot = -1;
    internal List<Routine>? routines;

    /// <summary>The object that this component belongs to. Stays set while the component is being destroyed, and
    /// afterwards.</summary>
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

    /// <summary>Whether the component is enabled. A disabled component isn't updated, but it still receives messages,
    /// and its routines continue. The setter runs the *enabled* or *disabled* hook before it returns.</summary>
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
    /// <summary>Called when the window gains or loses the focus.</summary>
    protected virtual void OnFocus(bool hasFocus) { }
    /// <summary>Called when the system goes to sleep or wakes up.</summary>
    protected virtual void OnPause(bool paused) { }

    public T? GetComponent<T>() where T : class => owner!.GetComponent<T>();
    public Component? GetComponent(string typeName) => owner!.GetComponent(typeName);
    public T? GetComponentAbove<T>() where T : class => owner!.GetComponentAbove<T>();
    public T? GetComponentBelow<T>(bool includeInactive = false) where T : class => owner!.GetComponentBelow<T>(includeInactive);

    /// <summary>Starts a routine and runs it up to its first wait before returning. It continues while the component is
    /// disabled, and ends when the object is deactivated or the component is destroyed.</summary>
    public Routine StartRoutine(System.Collections.IEnumerator steps) => Routine.Start(this, steps);
    public void StopRoutines() => Routine.StopAll(this);

    /// <summary>Calls a method of this component by name after `seconds` of game time, even if the object is inactive
    /// by then.</summary>
    public void CallLater(string method, float seconds) => DelayedCalls.Add(this, method, seconds, 0);
    /// <summary>Calls a method by name repeatedly. Uses real time, so that countdowns don't run slower in slow
    /// motion.</summary>
    public void CallRepeatedly(string method, float firstAfter, float every) => DelayedCalls.Add(this, method, firstAfter, every);
    public void CancelCalls(string? method = null) => DelayedCalls.Cancel(this, method);
    public bool IsCallPending(string method) => DelayedCalls.IsPending(this, method);
}

/// <summary>Marks components that are updated before all others.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class UpdatesFirstAttribute : Attribute;

enum Hook { Created, Enabled, Started, Update, LateUpdate, Disabled, Destroyed, Quit, FocusGained, FocusLost, Paused, Resumed }
