namespace Larkfield;

/// <summary>Downloads one file on its own thread. The main thread checks it once a frame.</summary>
public sealed class NativeDownloadURL
{
    readonly byte[] hash = new byte[32];
    long progress;
    int r;
    volatile bool done;

    /// <summary>Starts the download. Tries the compressed file first, which not every server offers. Writes at most
    /// `size` bytes.</summary>
    public NativeDownloadURL(string url, string file, long size)
    {
        VLPluginManager.Init();
        NetCommon.StartThread("Download", () =>
        {
            Log.Info($"[NativeDownloadURL] Try download_brotli url:{url}.pack");
            r = Guarded(() => VLPluginManager.download_brotli(url + ".pack", file, hash, ref progress, size));
            Log.Info($"[NativeDownloadURL] download_brotli result:{r}");
            if (r is VLPluginManager.NOT_OFFERED or VLPluginManager.NOT_FOUND)
            {
                Log.Info($"[NativeDownloadURL] Try download url:{url}");
                r = Guarded(() => VLPluginManager.download(url, file, hash, ref progress, size));
                Log.Info($"[NativeDownloadURL] download result:{r}");
            }
            done = true;
        });
    }

    static int Guarded(Func<int> transfer)
    {
        var result = VLPluginManager.NO_ANSWER;
        Guard.Run(() => result = transfer());
        return result;
    }

    public bool isDone => done;
    public long receivedBytes => Volatile.Read(ref progress);

    /// <summary>The result code. It stays 0 until the download has ended, because a failed attempt may be followed by
    /// another.</summary>
    public int Result => done ? r : 0;
    public string hashString => Convert.ToHexStringLower(hash);
}
