namespace Larkfield;

/// <summary>
/// The base of all state managers. Layouts name its lists and events.
///
/// An event is declared as `public event EventManager.VoidDelegate? onItemListUpdate;` and is known by that name. Any
/// thread may add and remove listeners; events are raised on the main thread.
///
/// Calls to the server take `Server` and, for their reply, `OnReply`, which shows errors.
/// </summary>
public abstract class DataManager
{
    // Stands in for the session while there is no connection. Its calls do nothing.
    static readonly Session nobody = new();

    protected static Session Server => Session.vsession ?? nobody;

    /// <summary>Wraps the handler of a reply: errors are shown, and `use` runs only without one.</summary>
    protected static Action<T, APIError?> OnReply<T>(Action<T> use) => MainDataManager.OnReply(use);

    /// <summary>Handles a reply, and runs `failed` after an error has been shown or when `use` throws: it puts back
    /// what the request has locked, such as a busy flag or a cover. After an exception part of `use` may have
    /// run.</summary>
    protected static Action<T, APIError?> OnReply<T>(Action<T> use, Action? failed) => (reply, error) =>
    {
        var isHandled = Guard.Run(() => OnReply(use)(reply, error));
        if (error != null || !isHandled)
            failed?.Invoke();
    };

    /// <summary>Runs the action at the first call only: for a step that follows both a success and a failure.</summary>
    protected static Action Once(Action? action) => () =>
    {
        var first = action;
        action = null;
        first?.Invoke();
    };

    /// <summary>Starts the manager up, on a worker thread. Overrides call this at their end: the game waits until all
    /// managers have.</summary>
    public virtual void Init() => MainDataManager.instance.OrNull()?.DataManagerInitDone();

    /// <summary>Loads the player's data. Called after the login on a worker thread. A manager that asks the server
    /// first calls the base when its last reply has arrived.</summary>
    public virtual void InitUser() => MainDataManager.instance.OrNull()?.DataManagerInitUserDone();

    public virtual void InitEvent() { }

    /// <summary>The length of the main list.</summary>
    public virtual int getDataCount() => 0;

    /// <summary>The record class of the main list.</summary>
    public virtual Type getDataType() => throw new NotSupportedException("getDataType Not Implemented");

    /// <summary>Listens to the event of this name; one that the manager doesn't have is ignored. To stop, pass the same
    /// object.</summary>
    public virtual void setVoidDelegate(string? name, Action ev)
    {
        if (EventManager.Find(this, name) is { } found)
            Change(ref found.Ref(this), Delegate.Combine, new(ev.Invoke));
    }

    public virtual void removeVoidDelegate(string? name, Action ev)
    {
        if (EventManager.Find(this, name) is { } found)
            Change(ref found.Ref(this), Delegate.Remove, new(ev.Invoke));   // equal to the one added: same target, same method
    }

    public virtual void Fire(string? name) => EventManager.Find(this, name)?.Read(this).Raise();

    public DataManager GetDataManager() => this;

    static void Change(ref EventManager.VoidDelegate? list, Func<Delegate?, Delegate?, Delegate?> change,
        EventManager.VoidDelegate listener)
    {
        EventManager.VoidDelegate? seen;
        do
            seen = list;
        while (!ReferenceEquals(Interlocked.CompareExchange(ref list, (EventManager.VoidDelegate?)change(seen, listener),
            seen), seen));
    }
}
