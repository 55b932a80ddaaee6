namespace Larkfield;

/// <summary>
/// The base class of all state managers. Layouts refer to a manager's lists and events by name.
///
/// An event is declared as `public event EventManager.VoidDelegate? onItemListUpdate;` and is found by that name. Any
/// thread may add and remove listeners. Events are raised on the main thread.
///
/// Server calls take `Server` as the session and wrap their reply handler in `OnReply`, which shows errors.
/// </summary>
public abstract class DataManager
{
    // Replaces the session while there is no connection. Calls on it do nothing.
    static readonly Session nobody = new();

    protected static Session Server => Session.vsession ?? nobody;

    /// <summary>Wraps a reply handler: shows an error if there is one, and otherwise runs `use`.</summary>
    protected static Action<T, APIError?> OnReply<T>(Action<T> use) => MainDataManager.OnReply(use);

    /// <summary>Wraps a reply handler. `failed` runs after an error has been shown, or if `use` throws an exception.
    /// Use it to release what the request has locked, such as a busy flag. After an exception, `use` may have run
    /// partly.</summary>
    protected static Action<T, APIError?> OnReply<T>(Action<T> use, Action? failed) => MainDataManager.OnReply(use, failed);

    /// <summary>Wraps the reply handler of a request that costs or gives something. Covers the screen until the reply
    /// arrives, so that a second click can't repeat the request; with `isCovered` false, leaves it open. `ended` runs first,
    /// for every reply. Then `use` gets a successful reply; otherwise the error is shown and `failed` runs.</summary>
    protected static Action<T, APIError?> OnCoveredReply<T>(Action<T> use, Action? failed = null, Action? ended = null,
        bool isCovered = true)
    {
        if (isCovered)
            MainDataManager.StartLoading(true, false);
        return (reply, error) =>
        {
            if (isCovered)
                MainDataManager.StartLoading(false, false);
            ended?.Invoke();
            OnReply(use, failed)(reply, error);
        };
    }

    /// <summary>Covers the screen until the returned action is called, which must also happen after an error. Use it where a
    /// screen knows the result of a request only after further replies.</summary>
    protected static Action Cover()
    {
        MainDataManager.StartLoading(true, false);
        return Once(static () => MainDataManager.StartLoading(false, false));
    }

    /// <summary>Wraps an action so that only the first call runs it. For steps that may be triggered by both success
    /// and failure.</summary>
    protected static Action Once(Action? action) => () =>
    {
        var first = action;
        action = null;
        first?.Invoke();
    };

    /// <summary>Initializes the manager on a worker thread. Overrides must call this when they are done, because the
    /// game waits for all managers.</summary>
    public virtual void Init() => MainDataManager.instance.OrNull()?.DataManagerInitDone();

    /// <summary>Loads the player's data after the login, on a worker thread. Overrides must call this when their last
    /// reply has arrived, because the game waits for all managers.</summary>
    public virtual void InitUser() => MainDataManager.instance.OrNull()?.DataManagerInitUserDone();

    public virtual void InitEvent() { }

    /// <summary>The number of records that the manager holds, for example the number of items in
    /// `ItemDataManager`.</summary>
    public virtual int getDataCount() => 0;

    /// <summary>The type of the records that this manager provides to lists.</summary>
    public virtual Type getDataType() => throw new NotSupportedException("getDataType Not Implemented");

    /// <summary>Adds a listener to the event with this name. Does nothing if there is no such event. To remove the
    /// listener, pass the same delegate to `removeVoidDelegate`.</summary>
    public virtual void setVoidDelegate(string? name, Action ev)
    {
        if (EventManager.Find(this, name) is { } found)
            Change(ref found.Ref(this), Delegate.Combine, new(ev.Invoke));
    }

    public virtual void removeVoidDelegate(string? name, Action ev)
    {
        if (EventManager.Find(this, name) is { } found)
            // This delegate equals the one that was added, because both have the same target and method.
            Change(ref found.Ref(this), Delegate.Remove, new(ev.Invoke));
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
