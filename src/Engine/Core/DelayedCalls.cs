namespace Larkfield.Engine;

/// <summary>Delayed calls of component methods by name. They also run while the component is inactive, and are
/// cancelled when it is destroyed.</summary>
static class DelayedCalls
{
    sealed record Call(Component Component, string Method, float Every)
    {
        public double Due;
        public bool Cancelled;
    }

    static readonly List<Call> calls = [];

    public static void Add(Component component, string method, float seconds, float every)
        => calls.Add(new(component, method, every) { Due = Now(every) + seconds });

    // The delay of a call that repeats is measured in real time, that of a single call in game time.
    static double Now(float every) => every > 0 ? Clock.RealTime : Clock.GameTime;

    public static void Cancel(Component component, string? method)
    {
        foreach (var call in calls)
            if (ReferenceEquals(call.Component, component) && (method == null || call.Method == method))
                call.Cancelled = true;
    }

    public static bool IsPending(Component component, string method)
    {
        foreach (var call in calls)
            if (ReferenceEquals(call.Component, component) && call.Method == method && !call.Cancelled)
                return true;
        return false;
    }

    public static void Step()
    {
        if (calls.Count == 0)
            return;
        var end = calls.Count;
        for (var i = 0; i < end; i++)
        {
            var call = calls[i];
            if (call.Component.IsDestroyed)
                call.Cancelled = true;
            if (call.Cancelled || Now(call.Every) < call.Due - 1e-6)
                continue;
            if (call.Every > 0)
                call.Due += call.Every;
            else
                call.Cancelled = true;
            if (!MemberTable.Of(call.Component.GetType()).TryCall(call.Component, call.Method, []))
                Log.Error($"{call.Component.GetType().Name} has no method {call.Method} to call later");
        }
        calls.RemoveAll(static c => c.Cancelled);
    }

    internal static void Reset() => calls.Clear();
}
