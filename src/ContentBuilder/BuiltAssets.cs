using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Loads assets that this build has already made, using the game's own loaders. For build steps that need
/// finished models.</summary>
sealed class BuiltAssets(Dictionary<string, List<BundledFile>> groups)
{
    static readonly Lock gate = new();

    Bundle[]? bundles;

    /// <summary>Loads an asset from the first bundle that contains it, or returns null. Can be called from any thread.
    /// Only one call runs at a time, because the game's loaders aren't thread-safe.</summary>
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
