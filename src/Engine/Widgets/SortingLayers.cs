namespace Larkfield.Engine;

/// <summary>The sorting layers of panels, from bottom to top. They take precedence over depths.</summary>
public static class SortingLayers
{
    static readonly List<string> names = ["Default"];

    public static IReadOnlyList<string> Names => names;

    /// <summary>Defines the names of all layers. Called once when the program starts.</summary>
    public static void Define(params string[] all)
    {
        names.Clear();
        names.AddRange(all);
    }

    /// <summary>Returns the index of a layer. Logs a warning and returns 0 if there is none with this name.</summary>
    public static int Find(string name)
    {
        var index = names.IndexOf(name);
        if (index < 0)
            Log.Warning($"There is no sorting layer {name}; there are {string.Join(", ", names)}");
        return Math.Max(0, index);
    }
}
