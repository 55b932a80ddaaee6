namespace HalvernS.Internal;

/// <summary>Calls one service of the publisher's SDK. Each request is logged. Its last argument is the number of the
/// handler for the reply, which arrives later.</summary>
public sealed class Kit(string name, string? version = null, Action? whenMade = null)
{
    static readonly List<WeakReference<Kit>> all = [];

    KitForm? form;

    // Forwards calls to the SDK's module. Created when it is first used.
    KitForm Form => form ?? Make();

    KitForm Make()
    {
        lock (all)
            all.Add(new(this));
        form = ClassLoader.GetTargetClass(name) ?? throw new InvalidOperationException($"There is no kit {name}");
        if (version != null)
            Debug($"HVGMotive Version : {version}({VERSION})");
        if (IsThere)
            whenMade?.Invoke();
        return form;
    }

    /// <summary>Makes each `Kit` look up its implementation again when it is next used, because the simulated SDK was
    /// installed or removed.</summary>
    internal static void ForgetForms()
    {
        lock (all)
        {
            foreach (var kit in all)
                if (kit.TryGetTarget(out var used))
                    used.form = null;
            all.Clear();
        }
    }

    /// <summary>Whether this service of the SDK is available on the player's platform.</summary>
    public bool IsThere => Form.IsThere;
    public string VERSION => Form.VERSION;
    public Larkfield.NativeClass? Native => Form.Native;

    /// <summary>Writes a line such as "[Push] text" to the SDK wrapper's own log.</summary>
    public Kit Debug(string text)
    {
        Log.Debug($"[{name}] {text}");
        return this;
    }

    public void Call(string operation, params ReadOnlySpan<object?> arguments) => Form.Ask<object>(operation, arguments);
    public T? Ask<T>(string operation, params ReadOnlySpan<object?> arguments) => Form.Ask<T>(operation, arguments);

    /// <summary>Asks the SDK for the number of one of its pages. `operation` is the SDK's method that returns it, such
    /// as "get_home".</summary>
    public int Location(string operation) => Form.Number(operation);
    public int Field(string field) => Form.Field(field);

    /// <summary>Registers a callback for a reply and returns its number, or 0 if there is no callback. `isSecret` keeps
    /// the reply out of the log.</summary>
    public int Reply<C>(string title, C? callback, Action<C, CallbackMessage> deliver, bool isSecret = false) where C : Delegate
        => callback == null || !IsThere ? 0 : CallbackManager.AddHandler(message =>
        {
            Log.Debug($"[{name}Callback] {title}{(isSecret ? "" : message)}");
            deliver(callback, message);
        });
}
