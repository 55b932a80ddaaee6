namespace Larkfield;

#pragma warning disable CS8981   // the name is all lower case
public delegate void evt();
#pragma warning restore CS8981
public delegate void eventChangedZ_t();
public delegate void defaultEvent_t();

/// <summary>An expression that raises `onChanged_t` whenever one of the values it reads changes. Dispose it after use,
/// because those values keep a reference to it.</summary>
public class VLExNotify<T> : IDisposable
{
    public readonly T ex;
    public readonly HashSet<IZValue>? h;

    public event evt? onChanged_t;

    public VLExNotify(T ex, HashSet<IZValue>? h)
    {
        this.ex = ex;
        this.h = h;
        foreach (var value in h ?? [])
            value.eventChanged += E;
    }

    public void E() => onChanged_t?.Invoke();

    public virtual void Dispose()
    {
        foreach (var value in h ?? [])
            value.eventChanged -= E;
    }
}
