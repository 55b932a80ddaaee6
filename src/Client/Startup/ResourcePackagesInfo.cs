using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>The manifest: lists all files that the game needs in addition to the program. The fields have the same
/// names as the JSON keys.</summary>
public sealed partial class ResourcePackagesInfo
{
    // The maximum file size in a manifest. It is far above any real size, but small enough that a sum of sizes can't
    // overflow.
    const long LargestFile = 4L << 30;
    const int LongestDependencyChain = 64;

    public string? baseurl;
    public ResourceStreamFileInfo? introFileInfo;
    public ResourceAssetBundleInfo[]? filesInfos;
    public ResourceStreamFileInfo[]? streamFileInfos;

    /// <summary>Returns the reason why this manifest is unusable, or null. Its names become paths of files to write and
    /// delete, so any path outside the content folder is rejected.</summary>
    public string? FindFault()
    {
        if (introFileInfo is not { size: > 0 } || filesInfos is not { Length: > 0 })
            return "it lacks the intro or the bundles";
        ResourceFileInfo[] streams = [introFileInfo, .. streamFileInfos ?? []];
        foreach (var file in streams.Concat(filesInfos))
        {
            if (string.IsNullOrEmpty(file.name))
                return "a file has no name";
            if (!Hash().IsMatch(file.hash ?? ""))
                return $"{file.name} has no SHA-256 hash";
            if (!Extension().IsMatch(file.ext ?? ""))
                return $"{file.name} has no proper extension";
            if (file.size is < 0 or > LargestFile)
                return $"{file.name} has no proper size";
        }
        var names = filesInfos.CountBy(f => f.name!).Concat(streams.CountBy(f => f.name!));
        return names.FirstOrDefault(n => n.Value > 1).Key is { } twice ? $"{twice} is listed twice"
            : FindCircle(filesInfos) is { } circle ? $"the dependencies of {circle} have no end"
            : null;
    }

    // Finds bundles with circular dependencies, which could never be opened. Each round removes the bundles that don't
    // depend on any of the remaining ones. Those left at the end are part of a circle or depend on one.
    static string? FindCircle(ResourceAssetBundleInfo[] bundles)
    {
        for (var round = 0; round < LongestDependencyChain; round++)
        {
            var left = bundles.Select(bundle => bundle.name).ToHashSet();
            bundles = Array.FindAll(bundles, bundle => bundle.dependenciesInfos?.Any(on => left.Contains(on.name)) == true);
        }
        return bundles.FirstOrDefault()?.name;
    }

    [GeneratedRegex(@"^[0-9A-Fa-f]{64}\z")]
    private static partial Regex Hash();

    [GeneratedRegex(@"^\.[0-9A-Za-z-]+\z")]
    private static partial Regex Extension();
}

public class ResourceFileInfo
{
    public string? name;

    /// <summary>The SHA-256 hash of the content in lower-case hex. Also the file's name on this device and on the
    /// server.</summary>
    public string? hash;
    public string? ext = ".pack";
    public long size;

    /// <summary>The folder from which the file is read if it isn't downloaded. Null for downloaded files.</summary>
    internal string? builtFolder;

    public bool isStreaming => ext != ".pack";
    public string? extz => isStreaming ? null : ".packz";

    /// <summary>The file's name on this device and on the server. Bundles have no extension.</summary>
    internal string FileName => isStreaming ? hash + ext : hash!;
}

public sealed class ResourceAssetBundleInfo : ResourceFileInfo
{
    public ResourceAssetBundleDependencyInfo[]? dependenciesInfos;
}

public sealed class ResourceAssetBundleDependencyInfo
{
    public string? name;
}

public sealed class ResourceStreamFileInfo : ResourceFileInfo;
