namespace Larkfield;

/// <summary>A list of objects that are updated in each frame, in the order in which they were added. `step` updates
/// one, and returns false to remove it. Objects may be added and removed during an update. If one throws an exception,
/// it is removed, so that it can't stop the others.</summary>
sealed class ModuleList<T>(Func<T, bool> step) where T : class
{
    // `Remove` only sets an entry to null, because it may be called during an update. The end of the next update
    // deletes these entries.
    readonly List<T?> modules = [];
    readonly Dictionary<T, int> places = new(ReferenceEqualityComparer.Instance);

    public int Count => places.Count;

    public void Add(T module)
    {
        if (places.TryAdd(module, modules.Count))
            modules.Add(module);
    }

    public void Remove(T module)
    {
        if (places.Remove(module, out var place))
            modules[place] = null;
    }

    public void Clear()
    {
        modules.Clear();
        places.Clear();
    }

    public void Step()
    {
        for (var i = 0; i < modules.Count; i++)
            if (modules[i] is { } module && !Stays(module) && places.GetValueOrDefault(module, -1) == i)
                Remove(module);
        if (modules.Count > places.Count)
            CloseGaps();
    }

    bool Stays(T module)
    {
        try
        {
            return step(module);
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return false;
        }
    }

    void CloseGaps()
    {
        modules.RemoveAll(static module => module == null);
        for (var i = 0; i < modules.Count; i++)
            places[modules[i]!] = i;
    }
}
