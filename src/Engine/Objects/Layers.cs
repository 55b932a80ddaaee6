namespace Larkfield.Engine;

/// <summary>Names of the layers that cameras show and rays hit. A mask has bit n for layer n.</summary>
public static class Layers
{
    static readonly List<string> names = ["Default"];

    public static IReadOnlyList<string> Names => names;

    /// <summary>Names the layers from 0 on, once, at the start of the program.</summary>
    public static void Define(params string[] all)
    {
        if (all.Length > 32)
            throw new ArgumentException("There are 32 layers at most");
        names.Clear();
        names.AddRange(all);
    }

    /// <summary>The bit of a layer; 0 when there is none of this name.</summary>
    public static int Mask(string name) => names.IndexOf(name) is >= 0 and var index ? 1 << index : 0;

    public static int Find(string name)
    {
        var index = names.IndexOf(name);
        return index >= 0 ? index : throw new FormatException($"There is no layer {name}; there are {string.Join(", ", names)}");
    }
}
