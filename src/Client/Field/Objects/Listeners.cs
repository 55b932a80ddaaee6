namespace Larkfield;

/// <summary>An ordered list of listeners without duplicates. Changes create a new array, so a listener may add or
/// remove listeners while it is being called.</summary>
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
