namespace Larkfield;

/// <summary>Listeners in the order they were added, each held once. Adding and removing make a new array, so a listener
/// may do either while it is being called.</summary>
sealed class Listeners<T> where T : class
{
    T[] all = [];

    public ReadOnlySpan<T> Snapshot => all;

    public void Add(T listener)
    {
        if (Array.IndexOf(all, listener) < 0)
            all = [.. all, listener];
    }

    public void Remove(T listener)
    {
        if (Array.IndexOf(all, listener) is >= 0 and var at)
            all = [.. all.AsSpan(0, at), .. all.AsSpan(at + 1)];
    }
}
