namespace HalvernS.Internal;

/// <summary>One service of the publisher's SDK, as its facade uses it. Every request is logged, then calls the SDK's
/// class with the number of its handler as the last argument; the reply comes later.</summary>
public sealed class Kit(string name, string? version = null, Action? whenMade = null)
{
    static readonly List<WeakReference<Kit>> all = [];

    KitForm? form;

    // The kit's form on this platform, made at the first use.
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

    /// <summary>Makes all kits look for the SDK anew, for those that were asked before it was there.</summary>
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

    /// <summary>Whether this platform has the service.</summary>
    public bool IsThere => Form.IsThere;
    public string VERSION => Form.VERSION;
    public Larkfield.NativeClass? Native => Form.Native;

    /// <summary>Writes a line such as "[Push] text" when the bridge's log is on.</summary>
    public Kit Debug(string text)
    {
        Log.Debug($"[{name}] {text}");
        return this;
    }

    public void Call(string operation, params ReadOnlySpan<object?> arguments) => Form.Ask<object>(operation, arguments);
    public T? Ask<T>(string operation, params ReadOnlySpan<object?> arguments) => Form.Ask<T>(operation, arguments);

    /// <summary>A view's location: the SDK hands it out once.</summary>
    public int Location(string operation) => Form.Number(operation);
    public int Field(string field) => Form.Field(field);

    /// <summary>Registers who waits for the reply, and returns the number for the SDK; without a callback 0, "none
    /// wanted". With `isSecret` the reply stays out of the log.</summary>
    public int Reply<C>(string title, C? callback, Action<C, CallbackMessage> deliver, bool isSecret = false) where C : Delegate
        => callback == null || !IsThere ? 0 : CallbackManager.AddHandler(message =>
        {
            Log.Debug($"[{name}Callback] {title}{(isSecret ? "" : message)}");
            deliver(callback, message);
        });
}
