namespace Larkfield.Engine;

/// <summary>The layers that panels are drawn in, the first one at the bottom. They count before depths.</summary>
public static class SortingLayers
{
    static readonly List<string> names = ["Default"];

    public static IReadOnlyList<string> Names => names;

    /// <summary>Sets the names, once, at the start of the program.</summary>
    public static void Define(params string[] all)
    {
        names.Clear();
        names.AddRange(all);
    }

    /// <summary>The index of a layer; 0 for an unknown one.</summary>
    public static int Find(string name)
    {
        var index = names.IndexOf(name);
        if (index < 0)
            Log.Warning($"There is no sorting layer {name}; there are {string.Join(", ", names)}");
        return Math.Max(0, index);
    }
}
