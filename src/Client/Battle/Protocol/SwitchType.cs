namespace Larkfield;

/// <summary>Runs the action registered for an object's exact type. Base classes and interfaces don't match.</summary>
public sealed class SwitchType
{
    readonly Dictionary<Type, Action<object>> a = [];

    /// <summary>Makes `Switch` run this action for objects of type `T`. Replaces an earlier action for `T`.</summary>
    public SwitchType Case<T>(Action<T> act)
    {
        a[typeof(T)] = message => act((T)message);
        return this;
    }

    /// <summary>Another name for `Case`.</summary>
    public SwitchType CaseFree<T>(Action<T> act) => Case(act);

    /// <summary>Runs the action for an object's type. Returns false if there is none. Exceptions reach the
    /// caller.</summary>
    public bool Switch(object? o)
    {
        if (o == null || !a.TryGetValue(o.GetType(), out var act))
            return false;
        act(o);
        return true;
    }
}
