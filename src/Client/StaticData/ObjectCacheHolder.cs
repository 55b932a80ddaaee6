namespace Larkfield;

/// <summary>Keeps recently used objects alive. An object that was added once stays until 20 newer ones were added. One
/// that was added twice stays longer.</summary>
[UnusedHere]
public sealed class ObjectCacheHolder
{
    const int LL = 20;

    static readonly ObjectCacheHolder instance = new();

    internal readonly Queue<object> cachesYoung = new(LL), cachesOld = new(LL);

    public static void Add(object o)
    {
        lock (instance)
            instance.AddCache(o);
    }

    public void AddCache(object o)
    {
        if (cachesOld.Contains(o))
            return;
        if (!cachesYoung.Contains(o))
        {
            if (cachesYoung.Count >= LL)
                cachesYoung.Dequeue();
            cachesYoung.Enqueue(o);
            return;
        }
        if (cachesOld.Count >= LL)
        {
            cachesYoung.Dequeue();
            cachesYoung.Enqueue(cachesOld.Dequeue());
        }
        cachesOld.Enqueue(o);
    }
}

/// <summary>Returns the same string instance for equal texts, and never frees it. Not thread-safe.</summary>
[UnusedHere]
public sealed class Compactor
{
    readonly Dictionary<string, string> store = new(1000);

    public string? Intern(string? a)
    {
        if (a == null)
            return null;
        if (!store.TryGetValue(a, out var shared))
            store[a] = shared = string.Intern(a);
        return shared;
    }
}
