namespace Larkfield;

/// <summary>Modules that are stepped in the order they came, each until `step` answers false for it.
/// They may add and remove modules, themselves too, while they are stepped; one added then is stepped in the same pass.
/// A module that throws is logged and removed, so that it can't stop the others in every frame.</summary>
sealed class ModuleList<T>(Func<T, bool> step) where T : class
{
    // A removed module leaves a gap until the next pass has ended.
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
