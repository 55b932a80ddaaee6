namespace Larkfield;

/// <summary>Runs the action registered for an object's exact type. Base classes and interfaces don't match.</summary>
public sealed class SwitchType
{
    readonly Dictionary<Type, Action<object>> a = [];

    /// <summary>Replaces an earlier action for the same type.</summary>
    public SwitchType Case<T>(Action<T> act)
    {
        a[typeof(T)] = message => act((T)message);
        return this;
    }

    /// <summary>For a message that its handler doesn't keep. Messages are never reused, so there is nothing to free.</summary>
    public SwitchType CaseFree<T>(Action<T> act) => Case(act);

    /// <summary>False if there is no action for it. An exception of the action passes to the caller.</summary>
    public bool Switch(object? o)
    {
        if (o == null || !a.TryGetValue(o.GetType(), out var act))
            return false;
        act(o);
        return true;
    }
}
