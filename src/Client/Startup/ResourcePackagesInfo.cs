using System.Text.RegularExpressions;

namespace Larkfield;

/// <summary>The manifest: all files that the game needs beside the program. Its fields carry the names of its JSON
/// keys.</summary>
public sealed partial class ResourcePackagesInfo
{
    // The largest size of a file that a manifest may give: far above any real one, and small enough that no sum of
    // sizes overflows.
    const long LargestFile = 4L << 30;
    const int LongestDependencyChain = 64;

    public string? baseurl;
    public ResourceStreamFileInfo? introFileInfo;
    public ResourceAssetBundleInfo[]? filesInfos;
    public ResourceStreamFileInfo[]? streamFileInfos;

    /// <summary>Returns what makes this manifest unusable, or null. Its texts become paths that are written and
    /// deleted, so only those that stay inside the content folder pass.</summary>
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

    // Finds bundles that depend on each other in a circle and could never be opened. It takes away, round by round,
    // those that depend on none of the rest.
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

    /// <summary>The SHA-256 of the content in lower-case hex, which is also the file's name here and on the
    /// server.</summary>
    public string? hash;
    public string? ext = ".pack";
    public long size;

    /// <summary>The folder of the built file, if it is used from there instead of being downloaded.</summary>
    internal string? builtFolder;

    public bool isStreaming => ext != ".pack";
    public string? extz => isStreaming ? null : ".packz";

    /// <summary>The file's name here and on the server. A bundle's has no extension.</summary>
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
