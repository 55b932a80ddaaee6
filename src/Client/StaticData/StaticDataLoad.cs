using System.Diagnostics;

namespace Larkfield;

/// <summary>Loads the static data. The server names the database by its SHA-256 hash, and a worker thread checks or
/// downloads the file. The providers are created on the main thread and filled on a thread pool. The last provider to
/// finish completes the load.</summary>
sealed class StaticDataLoad(MainDataProvider root, Action cb, bool isRelease)
{
    const int Attempts = 3;

    static readonly object files = new();
    static StaticDataLoad? current;

    string info = "";
    LoadThreadPool pool = null!;
    List<DataProvider> provList = [];
    int doneCount;
    long st;

    // Whether this load was replaced by a newer one or cancelled.
    bool IsAbandoned => Volatile.Read(ref current) != this || !root.Alive();

    public static void Abandon() => current = null;

    public static void Begin(Action cb, bool isRelease)
    {
        var load = current = new(MainDataProvider.instance!, cb, isRelease);
        RC.resource.get_resource_info2(Session.vsession!, L.L_TYPE(), load.OnNamed);
    }

    void OnNamed(RC.resource.get_resource_info2_res reply, APIError? error)
    {
        if (IsAbandoned)
            return;
        if (MainDataManager.instance!.IsError(error))
        {
            if (LoadingIndicatorController.s_instance.Alive())
                LoadingIndicatorController.s_instance.HiddenIfNotCheckNetworkText();
            return;
        }
        info = reply.info ?? "";
        Log.Info("======> " + info);
        // Accept only the hash that names the database, because it becomes part of a file name and a URL.
        if (!IsHash(info))
        {
            Fail();
            return;
        }
        NetCommon.StartThread("Static data", BringFile);
    }

    static bool IsHash(string text) => text.Length == 64 && text.All(char.IsAsciiHexDigitLower);

    void BringFile()
    {
        var path = Path.Combine(VLAssetBundleManager.AssetBundleSavePath, info + ".db");
        var isThere = false;
        lock (files)   // A cancelled load may still be using the same file.
            Guard.Run(() => isThere = Obtain(path));
        MainDataManager.AddMainAction(() =>
        {
            if (IsAbandoned)
                return;
            if (isThere)
                LoadTables(path);
            else
                Fail();
        });
    }

    // Checks the file, and downloads it if needed. If that fails, deletes it and returns false.
    bool Obtain(string path)
    {
        var folder = Path.GetDirectoryName(path)!;
        Directory.CreateDirectory(folder);
        DataProvider.Clear();   // Close the database first, because some systems can't delete an open file.
        VLAssetBundleManager.DeleteUnusedSQLiteDBFile(folder, Path.GetFileName(path));
        for (var attempt = 1; attempt <= Attempts && !IsAbandoned; attempt++)
        {
            var isRight = false;
            Guard.Run(() => isRight = new FileInfo(path) is { Exists: true, Length: > 0 }
                ? VLAssetBundleManager.CheckFile(path, info, true) : Download(path));
            if (isRight)
                return true;
            VLAssetBundleManager.DeleteUnusedSQLiteDBFile(folder, "");
        }
        return false;
    }

    bool Download(string path)
    {
        var hash = VLAssetBundleManager.DownloadBrotli(UrlManager.GetURLResourceSQLite(info, isRelease), path);
        Log.Info($"SQLite verify check: {hash} vs {info}");
        return hash == info;
    }

    static void Fail() => MainDataManager.instance!.DisconnectPopup(L.T("리소스를 읽어 오는 중 오류가 발생하여 재시작합니다."));

    void LoadTables(string path)
    {
        DataProvider.Clear();
        MainDataProvider.SQLiteDBFullPath = path;
        st = Stopwatch.GetTimestamp();
        provList = MainDataProvider.initProviderList();
        pool = new(Environment.ProcessorCount - 1);
        foreach (var provider in provList.Order(MainDataProvider.s_sortPRov))
            provider.LoadData2(pool, OnDone);
    }

    // Called on the loader thread after each provider. After the last one, completes the load.
    void OnDone(DataProvider provider, string? unused)
    {
        if (Interlocked.Increment(ref doneCount) != provList.Count)
            return;
        LogTime("Done");
        pool.Done();
        if (IsAbandoned)
            return;
        foreach (var loaded in provList)
            Guard.Run(loaded.InitSerial);   // An error in one table must not stop the initialization of the others.
        LogTime("Done2");
        if (IsAbandoned)
            return;
        Interlocked.CompareExchange(ref current, null, this);
        Guard.Run(cb);
        MainDataManager.AddMainAction(MainDataManager.ClearMemory);
    }

    void LogTime(string what)
        => Log.Info($"{what} = {doneCount} {provList.Count} {Stopwatch.GetElapsedTime(st).TotalSeconds:0.###}sec ");
}
