using System.Collections;
using System.Globalization;

namespace Larkfield;

/// <summary>Shows the progress of a download.</summary>
public interface IDownloadView
{
    /// <summary>The total size in bytes of all files completed since the screen opened, including previous
    /// attempts.</summary>
    long TotalDownloadedSize { get; set; }

    /// <summary>Shows the number of the current file and the total: "3 / 12".</summary>
    void ShowFileNumber(string text);

    /// <summary>Shows the progress of the current file, from 0 to 1.</summary>
    void ShowFileProgress(float value);
    void ShowTotalProgress(float value, string text);
}

// Downloads the missing files, one after the other.
public static partial class VLAssetBundleManager
{
    const int DIFFERENT_CONTENT = -10;

    // The maximum download size of the database, because the manifest doesn't contain its real size.
    const long LargestDatabase = 256 << 20;

    static int codeDownload, countDownload;

    /// <summary>Returns the result of the last download. 0: all files were downloaded and match the manifest. -10: the
    /// content of a file didn't match. Other values: an error code of `VLPluginManager`.</summary>
    public static int GetCodeDownload() => codeDownload;
    public static void InitCodeDownload() => codeDownload = 0;

    /// <summary>The number of files that the last download attempt has downloaded and verified.</summary>
    public static int GetCountDownload() => countDownload;
    public static void InitCountDownload() => countDownload = 0;

    /// <summary>Downloads the missing files. The totals include the files of earlier attempts, so that the progress
    /// bars continue where they were.</summary>
    public static IEnumerator DownloadAssetBundlesUseMotiveWebRequest(IDownloadView patchScript,
        List<ResourceFileInfo> resourceFileInfos,
        int initTotalDownloadCount, long initTotalDownloadSize)
    {
        Log.Info("[Download Path] " + AssetBundleSavePath);
        countDownload = 0;
        var number = initTotalDownloadCount - resourceFileInfos.Count;
        foreach (var file in resourceFileInfos)
        {
            deleteFile(LocalPath(file));
            Log.Info("[Download] " + RemotePath(file));
            var download = new NativeDownloadURL(RemotePath(file), LocalPath(file), file.size);
            patchScript.ShowFileProgress(0);
            patchScript.ShowFileNumber($"{++number} / {initTotalDownloadCount}");
            yield return ShowProgress(patchScript, download, file.size, initTotalDownloadSize);
            codeDownload = download.Result != 0 ? download.Result : Verify(file, download.hashString);
            if (codeDownload != 0)
            {
                deleteFile(LocalPath(file));
                DistrustManifest();
                yield break;
            }
            patchScript.TotalDownloadedSize += file.size;
            countDownload++;
        }
        deleteUnusedAssetBundles(AssetBundleSavePath);
    }

    static int Verify(ResourceFileInfo file, string hash)
    {
        var path = LocalPath(file);
        if (hash == file.hash && checkFileSize(path, file.size, false))
            return 0;
        Log.Error(
            $"name:{file.name}, org:{file.hash}/{file.size}, dn:{hash}/{(File.Exists(path) ? new FileInfo(path).Length : -1)}");
        return DIFFERENT_CONTENT;
    }

    // Updates the progress bars until the file is complete. Moves them in small steps, because data arrives in bursts.
    static IEnumerator ShowProgress(IDownloadView view, NativeDownloadURL download, long size, long totalSize)
    {
        long previous = 0;
        var frames = 1;
        while (true)
        {
            var isDone = download.isDone;   // Read `isDone` first: if it is true, the byte count read next is final.
            var current = download.receivedBytes;
            if (isDone && (current == previous || download.Result != 0))
                yield break;
            if (current == previous)
            {
                if (current > 0)
                    frames++;
                yield return null;
                continue;
            }
            if (isDone)
                frames = 1;
            var step = (current - previous) / frames;
            for (var k = 1; k <= frames; k++)
            {
                var shown = previous + k * step;
                var total = (view.TotalDownloadedSize + (float)shown) / totalSize;
                view.ShowFileProgress((float)shown / size);
                view.ShowTotalProgress(total, string.Format(CultureInfo.InvariantCulture, "{0:0.00}%", total * 100));
                if (isDone)
                    yield break;
                yield return null;
                if (download.isDone)
                    break;
            }
            frames++;
            previous = current;
            if (!download.isDone)
                yield return null;
        }
    }

    /// <summary>Downloads a Brotli-compressed file and returns its SHA-256, so that the caller can verify it. Blocks,
    /// so don't call it on the main thread.</summary>
    public static string DownloadBrotli(string url, string target)
    {
        VLPluginManager.Init();
        var hash = new byte[32];
        long progress = 0;
        Log.Info("res = " + VLPluginManager.download_brotli(url, target, hash, ref progress, LargestDatabase));
        return Convert.ToHexStringLower(hash);
    }

    /// <summary>Whether the server has a file. Blocks until the server answers.</summary>
    public static bool remoteFileExists(string url) => VLPluginManager.IsOffered(url);
}
