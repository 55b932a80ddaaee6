using System.Text.RegularExpressions;

namespace Larkfield.LocalWorld;

/// <summary>The built content on disk:
/// <code>
///   version                          the version of the program that was built with it
///   manifest/android-{commit}.txt    the list of bundles and stream files
///   ab/{hash}{ext}                   a bundle (without ext) or stream file; {hash}{ext}.pack is its Brotli copy, if there is one
///   resource/{hash}                  the static database
///   ways/{place}                     a level's navigation mesh, which only the battle server reads
///   banner/{name}                    a picture for the store
/// </code>
/// The newest manifest and the newest database are used. A new build may replace them while the world runs.</summary>
public sealed partial class ContentFolder(string folder)
{
    public string? Manifest => Newest("manifest", ManifestName());
    public string? Database => Newest("resource", Hash());

    /// <summary>The version of the program that understands all of the content. Null if it is unknown.</summary>
    public string? Version => Path.Combine(folder, "version") is var file && File.Exists(file) ? File.ReadAllText(file) : null;

    internal string? FindManifest(string name) => Find("manifest", name, ManifestName());
    internal string? FindBundle(string name) => Find("ab", name, BundleName());
    internal string? FindBanner(string name) => Find("banner", name, PlaceName());
    internal string? FindDatabase(string name) => Find("resource", name, Hash());

    /// <summary>Reads a level's navigation mesh. Returns null if the level has none.</summary>
    public NavMesh? LoadMesh(string place)
        => Find("ways", place, PlaceName()) is { } file ? NavMesh.Load(place, File.ReadAllBytes(file)) : null;

    // Returns the path of a file, or null. The name must match `form`, so that it can't lead out of the folder.
    string? Find(string kind, string name, Regex form)
        => form.IsMatch(name) && Path.Combine(folder, kind, name) is var path && File.Exists(path) ? path : null;

    string? Newest(string kind, Regex form)
        => new DirectoryInfo(Path.Combine(folder, kind)) is { Exists: true } directory
            ? directory.EnumerateFiles().Where(f => form.IsMatch(f.Name)).MaxBy(f => f.LastWriteTimeUtc)?.Name
            : null;

    [GeneratedRegex(@"^android-[0-9A-Za-z-]+\.txt\z")]
    private static partial Regex ManifestName();

    [GeneratedRegex(@"^[0-9a-f]{64}(\.[0-9A-Za-z-]+){0,2}\z")]
    private static partial Regex BundleName();

    [GeneratedRegex(@"^\w+\z")]
    private static partial Regex PlaceName();

    [GeneratedRegex(@"^[0-9a-f]{64}\z")]
    private static partial Regex Hash();
}
