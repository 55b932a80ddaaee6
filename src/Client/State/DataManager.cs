namespace Larkfield;

/// <summary>
/// A part of the player's state. Its lists are drawn, and its events heard, by names that stand in layouts.
///
/// An event is declared as `public event EventManager.VoidDelegate? onItemListUpdate;` and is known by that name. Any thread may
/// add and remove listeners; what screens listen to is raised on the main thread.
///
/// Calls to the server take `Server` and, for their reply, `OnReply`, which shows errors.
/// </summary>
public abstract class DataManager
{
    // Before there is a connection: calls lead nowhere.
    static readonly Session nobody = new();

    protected static Session Server => Session.vsession ?? nobody;

    /// <summary>What is done with a reply that brings no error.</summary>
    protected static Action<T, APIError?> OnReply<T>(Action<T> use) => MainDataManager.OnReply(use);

    /// <summary>Handles a reply, and runs `failed` after an error has been shown or when `use` throws: it puts back what
    /// the request has locked, such as a busy flag or a cover. After an exception part of `use` may have run.</summary>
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

    /// <summary>The start-up, on a worker thread. Overrides call this at their end: the game waits until all managers
    /// have.</summary>
    public virtual void Init() => MainDataManager.instance.OrNull()?.DataManagerInitDone();

    /// <summary>After the login, on a worker thread. Those that ask the server call this when the last reply has come.</summary>
    public virtual void InitUser() => MainDataManager.instance.OrNull()?.DataManagerInitUserDone();

    public virtual void InitEvent() { }

    /// <summary>How long the main list is.</summary>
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
