using System.Diagnostics;

namespace Larkfield;

/// <summary>Loads the static data. The server names the database by its SHA-256, a worker checks or downloads the file,
/// and the providers are created on the main thread and filled on a thread pool. The last one ends the load.</summary>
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

    // Whether a newer load has replaced this one.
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
        if (!IsHash(info))   // it becomes a file name and an address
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
        lock (files)   // an abandoned load may still be at it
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

    // Makes sure that the file has the right content. If it can't, it leaves none and returns false.
    bool Obtain(string path)
    {
        var folder = Path.GetDirectoryName(path)!;
        Directory.CreateDirectory(folder);
        DataProvider.Clear();   // some systems delete no open file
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

    // Called on the thread that has just loaded a provider. After the last provider it finishes the load.
    void OnDone(DataProvider provider, string? unused)
    {
        if (Interlocked.Increment(ref doneCount) != provList.Count)
            return;
        LogTime("Done");
        pool.Done();
        if (IsAbandoned)
            return;
        foreach (var loaded in provList)
            Guard.Run(loaded.InitSerial);   // a fault in one table must not cost the others their indexes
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
