using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Loads assets that this build has made so far, with the game's own loaders. For steps that need finished
/// models.</summary>
sealed class BuiltAssets(Dictionary<string, List<BundledFile>> groups)
{
    static readonly Lock gate = new();

    Bundle[]? bundles;

    /// <summary>Loads an asset from the first bundle that has it. Null when none has. Any thread may call it, but the
    /// game's loaders work for one at a time.</summary>
    public T? Load<T>(string name) where T : class
    {
        lock (gate)
            return (T?)Load(typeof(T), name);
    }

    object? Load(Type type, string name)
    {
        bundles ??= [.. groups.Select(
            g => new Bundle(g.Key, g.Value.Where(f => AssetKind.Find(f.Kind) != null), Load, isStrict: true))];
        foreach (var bundle in bundles)
            if (bundle.Load(type, name) is { } found)
                return found;
        return null;
    }
}
