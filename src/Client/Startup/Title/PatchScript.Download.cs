using System.Collections;
using System.Globalization;

namespace Larkfield;

// Downloads missing content, then loads the scene in which the player selects a world.
public partial class PatchScript : IDownloadView
{
    const int NO_MANIFEST = -1;
    static readonly string[] units = ["B", "KB", "MB", "GB"];

    public SceneObject? progressEach, progressTotal, BackgroundTextureObj, MediaObj, Background;
    public ProgressBar? progressBar, progressBarTotal;
    public Label? labelPercentage, labelPercentageTotal;

    bool isMoveNextScene;
    Routine? introWatcher;

    // The number of missing files when the download began. It is kept after a failed attempt, so that the progress bars
    // continue where they were.
    int initTotalDownloadCount;
    long initTotalDownloadSize = -1, totalDownloadedSize;

    public long TotalDownloadedSize
    {
        get => totalDownloadedSize;
        set => totalDownloadedSize = value;
    }

    /// <summary>Allows the startup to continue to the next scene. Called by buttons.</summary>
    public void moveNextScene() => isMoveNextScene = true;

    void InitAssetBundle() => VLAssetBundleManager.Initialize(this, serverInfo?.MANIFEST_URL, () =>
    {
        if (!VLAssetBundleManager.IsInitialized())
        {
            DownloadError(NO_MANIFEST);
            return;
        }
        var missing = VLAssetBundleManager.DownloadAssetBundleInfo();
        var size = missing.Sum(f => f.size);
        if (initTotalDownloadCount == 0)
            initTotalDownloadCount = missing.Count;
        if (initTotalDownloadSize < 0)
            initTotalDownloadSize = size;
        Log.Info($"downloadCount:{initTotalDownloadCount} {missing.Count}, downloadSize:{initTotalDownloadSize} {size}");
        if (missing.Count == 0)
            isMoveNextScene = true;
        else if (QuickStart.IsRunning)
            checkNetwork(missing);
        else
            showConfirmPopup(L.T("Download"), string.Format(L.T("다운로드하시겠습니까? (총 {0})")!, getSize(size)), L.T("다운로드"), L.T("취소"),
                () => checkNetwork(missing), Restart, L.T("Wi-fi가 아닌 이동통신망에 접속된 상태에서 다운로드 시\n별도의 데이터 통화료가 부과될 수 있습니다."));
    });

    void checkNetwork(List<ResourceFileInfo> missing)
    {
        InitProgressInfo();
        if (IsNetworkReachable())
            StartRoutine(downloadAssetBundles(missing));
        else
            showConfirmPopup(L.T("알림"), L.T("서버에 접속할 수 없습니다.\n네트워크 연결 상태를 확인해주세요."), L.T("확인"), L.T("취소"),
                () => checkNetwork(missing), Restart, "");
    }

    IEnumerator downloadAssetBundles(List<ResourceFileInfo> missing)
    {
        LogDownload(1, 0, missing.Count);
        VLLogUtil.SendCheckFunnelLog("CDN_DOWNLOAD_START");
        progressEach.OrNull()?.SetActive(true);
        progressTotal.OrNull()?.SetActive(true);
        yield return VLAssetBundleManager.DownloadAssetBundlesUseMotiveWebRequest(this, missing, initTotalDownloadCount,
            initTotalDownloadSize);
        var code = VLAssetBundleManager.GetCodeDownload();
        LogDownload(code == 0 ? 5 : 4, VLAssetBundleManager.GetCountDownload(), missing.Count);
        if (code != 0)
        {
            DownloadError(code);
            yield break;
        }
        VLLogUtil.SendCheckFunnelLog("CDN_PATCH_FINISH");
        if (SDKManager.instance.OrNull() is { } sdk)
        {
            sdk.tuneMgr.OrNull()?.SendEvent("cdn_complete");
            sdk.kochavaMgr.OrNull()?.KochavaFireEvent("cdn_complete");
        }
        isMoveNextScene = true;
    }

    static void LogDownload(int type, int done, int count)
        => VLLogUtil.SendLogToHalvern(1, 10, "", new Dictionary<string, object?>
        {
            ["Now"] = VLLogUtil.GetDateTime(), ["TYPE"] = type, ["FileNum"] = done, ["MaxFileNum"] = count,
        });

    void DownloadError(int d)
    {
        var missing = VLAssetBundleManager.DownloadAssetBundleInfo();
        var size = missing.Sum(f => f.size);
        var text = L.T("다운로드 중 오류가 발생했습니다.\n다시 시도하시겠습니까?") + (size > 0 ? string.Format(L.T(" ( 총 {0} )")!, getSize(size)) : "");
        if (d == VLPluginManager.NOT_WRITTEN && !HasRoom(size))
            showAlertPopup(L.T("알림"), L.T("저장 공간이 부족합니다."), AskToRetry);
        else
            AskToRetry();

        void AskToRetry() => showConfirmPopup(L.T("다운로드 오류"), text, L.T("재시도"), L.T("취소"), () =>
        {
            VLAssetBundleManager.InitCodeDownload();
            if (d == NO_MANIFEST)
                InitAssetBundle();
            else
                checkNetwork(missing);
        }, Restart, Detail("에러 코드", d));
    }

    static bool HasRoom(long size) => !Directory.Exists(VLAssetBundleManager.AssetBundleSavePath)
        || new DriveInfo(VLAssetBundleManager.AssetBundleSavePath).AvailableFreeSpace >= size;

    public static string getSize(long downloadSize)
    {
        var value = (float)downloadSize;
        var unit = 0;
        for (; value > 1024; value /= 1024)
            if (++unit == units.Length)
                return "";
        return (unit == 3 ? value.ToString("F2", CultureInfo.InvariantCulture)
            : ((int)value).ToString(CultureInfo.InvariantCulture)) + units[unit];
    }

    IEnumerator addServerScene()
    {
        if (LoadingIndicatorController.s_instance.Alive())
        {
            // Remove this loading indicator, because the next scene contains its own.
            LoadingIndicatorController.s_instance.GetComponent<DontDestroyObject>().OrNull()?.DestoryThis();
            LoadingIndicatorController.s_instance = null;
        }
        introWatcher?.Stop();
        BackgroundTextureObj.OrNull()?.SetActive(true);
        MediaObj.OrNull()?.SetActive(false);
        yield return null;
        var load = VLAssetBundleManager.LoadSceneAsync("Server", LoadSceneMode.Additive);
        yield return load;
        if (load?.Scene == null)
        {
            VLAssetBundleManager.DistrustManifest();
            DownloadError(NO_MANIFEST);
            yield break;
        }
        Scenes.SetActive("Server");
        Background.OrNull()?.SetActive(false);
        UIRoot.OrNull()?.SetActive(false);
        Enabled = false;
    }

    void InitProgressInfo()
    {
        ShowFileProgress(0);
        ShowTotalProgress(initTotalDownloadSize > 0 ? (float)((double)totalDownloadedSize / initTotalDownloadSize) : 0, "");
        ShowFileNumber("");
    }

    public void ShowFileNumber(string text)
    {
        if (labelPercentage.Alive())
            labelPercentage.text = text;
    }

    public void ShowFileProgress(float value)
    {
        if (progressBar.Alive())
            progressBar.value = value;
    }

    public void ShowTotalProgress(float value, string text)
    {
        if (progressBarTotal.Alive())
            progressBarTotal.value = value;
        if (labelPercentageTotal.Alive())
            labelPercentageTotal.text = text;
    }

    // Waits until the intro picture has been downloaded, then shows it during the rest of the download.
    IEnumerator initLoadingResource()
    {
        while (initTotalDownloadSize < 0 || !VLAssetBundleManager.IsInitializedIntro()
            || !VLAssetBundleManager.CheckDownloadedAssetBundle(VLAssetBundleManager.IntroStreamFileInfo, isStreamFile: true))
            yield return null;
        if (initTotalDownloadSize == 0)
            yield break;
        MediaObj.OrNull()?.SetActive(true);
        BackgroundTextureObj.OrNull()?.SetActive(false);
    }
}
