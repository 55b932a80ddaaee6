using System.Diagnostics;
using System.Security.Cryptography;

namespace Larkfield;

// The content folder.
public static partial class VLAssetBundleManager
{
    static readonly HashSet<string> usedExts = [".db", ".db-journal"];

    public static bool CheckDownloadedAssetBundle(ResourceFileInfo resourceFileInfo, bool isStreamFile)
        => checkFileSize(Path.Combine(AssetBundleSavePath,
            resourceFileInfo.hash + (isStreamFile ? resourceFileInfo.ext : "")), resourceFileInfo.size, false);

    public static bool checkFileSize(string path, long size, bool isDebug)
        => new FileInfo(path) is { Exists: true } file && file.Length == size;

    /// <summary>Whether the file's SHA-256 is this one, in lower-case hex.</summary>
    public static bool CheckFile(string path, string hashValue, bool showLogError)
    {
        var since = Stopwatch.GetTimestamp();
        string hash;
        using (var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete, 1 << 20))
            hash = Convert.ToHexStringLower(SHA256.HashData(file));
        var result = hash == hashValue;
        if (showLogError && !result)
            Log.Error($"File check FALSE! hash:{hash}:hashValue:{hashValue}");
        Log.Info($"[{Stopwatch.GetElapsedTime(since).TotalSeconds}] result:{result} // path:{path}");
        return result;
    }

    /// <summary>Deletes a file. A missing or write-protected one counts as deleted.</summary>
    public static bool deleteFile(string filePath)
    {
        var file = new FileInfo(filePath);
        if (!file.Exists || file.IsReadOnly)
            return true;
        try
        {
            file.Delete();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"[deleteFile] Failed: {filePath} {e}");
            return false;
        }
    }

    /// <summary>Called after a complete download: deletes all files that the manifest doesn't name, old databases
    /// included.</summary>
    public static void deleteUnusedAssetBundles(string savePath)
    {
        ResourceFileInfo[] registered = [.. ResourceAssetBundleInfos.Values, .. ResourceStreamFileInfo.Values];
        var kept = registered.Where(f => checkFileSize(Path.Combine(savePath, f.FileName), f.size, false))
            .Select(f => f.FileName).ToHashSet();
        foreach (var path in Directory.GetFiles(savePath))
            if (Path.GetFileName(path) is var name && !name.Contains(commitHash + ".txt") && !kept.Contains(name))
                deleteFile(path);
    }

    /// <summary>All database files but the one in use and those that the manifest names.</summary>
    public static void DeleteUnusedSQLiteDBFile(string savePath, string usedFileName)
    {
        var kept = ResourceStreamFileInfo.Values.Where(f => usedExts.Contains(f.ext!)).Select(f => f.FileName)
            .Append(usedFileName).ToHashSet();
        foreach (var path in Directory.GetFiles(savePath))
        {
            var name = Path.GetFileName(path);
            var dot = name.LastIndexOf('.');
            if (usedExts.Contains(dot > 0 ? name[dot..] : name) && !kept.Contains(name))
                deleteFile(path);
        }
    }

    /// <summary>The folder of the files that ship with the program.</summary>
    public static string GetStreamingAssetsPath() => AppContext.BaseDirectory;
}
