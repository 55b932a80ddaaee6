using System.Collections;
using System.Globalization;

namespace Larkfield;

/// <summary>Shows the progress of a download.</summary>
public interface IDownloadView
{
    /// <summary>Bytes of the files that are complete, over all tries since the screen opened.</summary>
    long TotalDownloadedSize { get; set; }

    /// <summary>Shows which file is being downloaded: "3 / 12".</summary>
    void ShowFileNumber(string text);

    /// <summary>Shows the progress of the current file, from 0 to 1.</summary>
    void ShowFileProgress(float value);
    void ShowTotalProgress(float value, string text);
}

// Fetches the missing files, one after the other.
public static partial class VLAssetBundleManager
{
    const int DIFFERENT_CONTENT = -10;

    // The limit for the database's download, because the manifest doesn't contain its size.
    const long LargestDatabase = 256 << 20;

    static int codeDownload, countDownload;

    /// <summary>The result of the last download. 0: all files came and are what the manifest says; -10: one had other
    /// content; else a result of VLPluginManager.</summary>
    public static int GetCodeDownload() => codeDownload;
    public static void InitCodeDownload() => codeDownload = 0;

    /// <summary>Files fetched and verified in this run.</summary>
    public static int GetCountDownload() => countDownload;
    public static void InitCountDownload() => countDownload = 0;

    /// <summary>Downloads the missing files, as a routine. The totals are those of the first list since the screen
    /// opened: after a failed run both bars go on where they were.</summary>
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

    // Moves the progress bars until the file is there. Bytes arrive in bursts, so each burst is shown in as many equal
    // steps as frames passed without one. A file that is complete doesn't keep the next one waiting for its bar.
    static IEnumerator ShowProgress(IDownloadView view, NativeDownloadURL download, long size, long totalSize)
    {
        long previous = 0;
        var frames = 1;
        while (true)
        {
            var isDone = download.isDone;   // read before the count, which is then the last one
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

    /// <summary>Fetches a packed file and waits for it; not for the main thread. The digest of what came tells whether
    /// it is the right file.</summary>
    public static string DownloadBrotli(string url, string target)
    {
        VLPluginManager.Init();
        var hash = new byte[32];
        long progress = 0;
        Log.Info("res = " + VLPluginManager.download_brotli(url, target, hash, ref progress, LargestDatabase));
        return Convert.ToHexStringLower(hash);
    }

    /// <summary>Whether the server has a file. Waits for the answer.</summary>
    public static bool remoteFileExists(string url) => VLPluginManager.IsOffered(url);
}
