namespace Larkfield.Engine;

/// <summary>Names of the layers that panels are drawn in, the first one at the bottom. Above the order of depths.</summary>
public static class SortingLayers
{
    static readonly List<string> names = ["Default"];

    public static IReadOnlyList<string> Names => names;

    /// <summary>Once, at the start of the program.</summary>
    public static void Define(params string[] all)
    {
        names.Clear();
        names.AddRange(all);
    }

    /// <summary>The layer's place; an unknown one is the first.</summary>
    public static int Find(string name)
    {
        var index = names.IndexOf(name);
        if (index < 0)
            Log.Warning($"There is no sorting layer {name}; there are {string.Join(", ", names)}");
        return Math.Max(0, index);
    }
}
