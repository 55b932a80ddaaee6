namespace Larkfield.Engine;

/// <summary>The names of the layers, which select what cameras draw and rays hit. In a layer mask, bit n stands for
/// layer n.</summary>
public static class Layers
{
    static readonly List<string> names = ["Default"];

    public static IReadOnlyList<string> Names => names;

    /// <summary>Sets the names of all layers, starting with layer 0. Call it once at the start of the
    /// program.</summary>
    public static void Define(params string[] all)
    {
        if (all.Length > 32)
            throw new ArgumentException("There are 32 layers at most");
        names.Clear();
        names.AddRange(all);
    }

    /// <summary>Returns the mask with the bit of this layer, or 0 if the name is unknown.</summary>
    public static int Mask(string name) => names.IndexOf(name) is >= 0 and var index ? 1 << index : 0;

    public static int Find(string name)
    {
        var index = names.IndexOf(name);
        return index >= 0 ? index : throw new FormatException($"There is no layer {name}; there are {string.Join(", ", names)}");
    }
}
