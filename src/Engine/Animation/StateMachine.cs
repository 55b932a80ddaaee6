namespace Larkfield.Engine;

/// <summary>An action of a state. It is updated while the state is active, until it calls `Finish`.</summary>
[LayoutData]
public abstract class StateAction
{
    public StateMachine Machine { get; internal set; } = null!;
    public bool IsFinished { get; private set; }

    /// <summary>Called once, before all other methods.</summary>
    public virtual void Initialize() { }
    /// <summary>Prepares the action for another run. Called before each `Enter`.</summary>
    public virtual void Reset() { }
    public virtual void Enter() { }
    public virtual void Update() { }
    protected void Finish() => IsFinished = true;

    internal void Start()
    {
        IsFinished = false;
        Reset();
        Enter();
    }
}

/// <summary>Calls a method of a component by name and finishes at once.</summary>
[LayoutData]
public sealed class CallAction : StateAction
{
    public Component? target;
    public string method = "";
    /// <summary>The argument with which `method` is called. If null, it is called without one.</summary>
    public Component? argument;

    public override void Update()
    {
        if (!target.Alive() || !MemberTable.Of(target.GetType()).TryCall(target, method, argument.Alive() ? [argument] : []))
            Log.Error($"{Machine.Object.Path}: nobody is there for {method}");
        Finish();
    }
}

/// <summary>A transition from one `MachineState` to another.</summary>
[LayoutData]
public sealed class MachineStep
{
    /// <summary>The event that triggers the transition. If empty, it is triggered when all actions of the state have
    /// finished.</summary>
    public string on = "";
    public string to = "";
}

[LayoutData]
public sealed class MachineState
{
    public string name = "";
    public StateAction[] actions = [];
    public MachineStep[] next = [];
}

/// <summary>A state machine that runs the actions of one state at a time. It restarts from the first state each time
/// its object is enabled.</summary>
public sealed class StateMachine : Component
{
    public MachineState[] states = [];

    MachineState? current;
    bool isInitialized;
    int entries;

    public string CurrentState => current?.name ?? "";

    /// <summary>Follows the current state's transition for this event. Does nothing if there is none.</summary>
    public void SendEvent(string name)
    {
        if (current != null && Array.Find(current.next, s => s.on == name) is { } step)
            Go(step.to);
    }

    public void Go(string state)
    {
        current = Array.Find(states, s => s.name == state);
        if (current == null)
            Log.Error($"{Object.Path} has no state {state}");
        var entry = ++entries;
        foreach (var action in current?.actions ?? [])
            // Skip the remaining actions if an earlier one has changed the state.
            if (entry == entries && current != null)
                Guard.Run(action.Start);
    }

    protected override void OnEnabled()
    {
        if (!isInitialized)
            foreach (var action in states.SelectMany(s => s.actions))
            {
                action.Machine = this;
                Guard.Run(action.Initialize);
            }
        isInitialized = true;
        if (states.Length > 0)
            Go(states[0].name);
    }

    protected override void OnDisabled() => current = null;

    protected override void OnUpdate()
    {
        var state = current;
        if (state == null)
            return;
        var isFinished = true;
        foreach (var action in state.actions)
        {
            if (!action.IsFinished)
                Guard.Run(action.Update);
            if (current != state)
                // The action has changed the state or closed the scene, so the remaining actions must not run.
                return;
            isFinished &= action.IsFinished;
        }
        if (isFinished && Array.Find(state.next, s => s.on.Length == 0) is { } step)
            Go(step.to);
    }
}
