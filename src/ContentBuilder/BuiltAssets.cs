using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Loads what has been built so far with the game's own loaders: for steps that work on finished models.</summary>
sealed class BuiltAssets(Dictionary<string, List<BundledFile>> groups)
{
    Bundle[]? bundles;

    /// <summary>From whichever bundle has it.</summary>
    public T? Load<T>(string name) where T : class => (T?)Load(typeof(T), name);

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
