using System.Diagnostics;
using System.Security.Cryptography;

namespace Larkfield;

// Checks the size and hash of downloaded files, and deletes files that are no longer needed.
public static partial class VLAssetBundleManager
{
    static readonly HashSet<string> usedExts = [".db", ".db-journal"];

    public static bool CheckDownloadedAssetBundle(ResourceFileInfo resourceFileInfo, bool isStreamFile)
        => checkFileSize(Path.Combine(AssetBundleSavePath,
            resourceFileInfo.hash + (isStreamFile ? resourceFileInfo.ext : "")), resourceFileInfo.size, false);

    public static bool checkFileSize(string path, long size, bool isDebug)
        => new FileInfo(path) is { Exists: true } file && file.Length == size;

    /// <summary>Whether the file's SHA-256 equals `hashValue` (lower-case hex).</summary>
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

    /// <summary>Deletes a file, unless it is write-protected. Returns false only if deleting it has failed.</summary>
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

    /// <summary>Deletes all files that the manifest doesn't list, including old databases. Called after a complete
    /// download.</summary>
    public static void deleteUnusedAssetBundles(string savePath)
    {
        ResourceFileInfo[] registered = [.. ResourceAssetBundleInfos.Values, .. ResourceStreamFileInfo.Values];
        var kept = registered.Where(f => checkFileSize(Path.Combine(savePath, f.FileName), f.size, false))
            .Select(f => f.FileName).ToHashSet();
        foreach (var path in Directory.GetFiles(savePath))
            if (Path.GetFileName(path) is var name && !name.Contains(commitHash + ".txt") && !kept.Contains(name))
                deleteFile(path);
    }

    /// <summary>Deletes all database files except the one in use and those listed in the manifest.</summary>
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

    /// <summary>Returns the folder with the files that are installed with the program.</summary>
    public static string GetStreamingAssetsPath() => AppContext.BaseDirectory;
}
