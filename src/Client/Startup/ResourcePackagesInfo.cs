using System.Text.RegularExpressions;

namespace Larkfield;

/// The manifest: all files that the game needs beside the program. Its fields carry the names of its JSON keys.
public sealed partial class ResourcePackagesInfo
{
    public string? baseurl;
    public ResourceStreamFileInfo? introFileInfo;
    public ResourceAssetBundleInfo[]? filesInfos;
    public ResourceStreamFileInfo[]? streamFileInfos;

    /// Null, or what makes this manifest unusable. Its texts become paths that are written and deleted, so only
    /// those that stay inside the content folder pass.
    public string? FindFault()
    {
        ResourceFileInfo[] files = [.. filesInfos ?? [], .. streamFileInfos ?? []];
        if (introFileInfo is { size: not 0 })
            files = [introFileInfo, .. files];
        foreach (var file in files)
        {
            if (string.IsNullOrEmpty(file.name))
                return "a file has no name";
            if (!Hash().IsMatch(file.hash ?? ""))
                return $"{file.name} has no SHA-256 hash";
            if (!Extension().IsMatch(file.ext ?? ""))
                return $"{file.name} has no proper extension";
            if (file.size < 0)
                return $"{file.name} has no proper size";
        }
        return filesInfos?.GroupBy(f => f.name).FirstOrDefault(g => g.Count() > 1) is { } twice ? $"{twice.Key} is listed twice" : null;
    }

    [GeneratedRegex(@"^[0-9A-Fa-f]{64}\z")]
    private static partial Regex Hash();

    [GeneratedRegex(@"^\.[0-9A-Za-z-]+\z")]
    private static partial Regex Extension();
}

public class ResourceFileInfo
{
    public string? name;

    /// The SHA-256 of the content in lower-case hex, which is also the file's name here and on the server.
    public string? hash;
    public string? ext = ".pack";
    public long size;

    public bool isStreaming => ext != ".pack";
    public string? extz => isStreaming ? null : ".packz";

    /// A bundle's file has no extension.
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
