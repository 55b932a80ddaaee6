using System.Collections;
using static Larkfield.ServerInfoConfController.CheckServerInfoResultCode;

namespace Larkfield;

using Code = ServerInfoConfController.CheckServerInfoResultCode;

// Checks whether this client version is allowed and whether the servers are open.
public partial class PatchScript
{
    static readonly string[] switches =
    [
        "TALK_YN", "VOICETALK_YN", "FAKEAD_YN", "WITHDRAW_TEXT_YN", "FLATRATE_YN", "CHANNEL_YN", "STOREKIT_YN",
        "APPSTORE_BUILD_YN"
    ];

    readonly ServerInfoConfController serverInfoConfController = new();
    string currentClientVersion = "", notifyMsg = "";

    /// <summary>The most recent server information; null if the last request failed.</summary>
    [State] public rk.ServerInfo? serverInfo;

    // Whether the player was sent to the app store and hasn't returned yet.
    bool isOpenURL;

    // Whether the player has declined the recommended update.
    bool isCheckedBuildUpdateRecommend;
    Routine? recommendation;

    void init()
    {
        MainPanel.OrNull()?.SetActive(true);
        UIRoot.OrNull()?.SetActive(true);
        if (!IsNetworkReachable())
            showAlertPopup(L.T("알림"), L.T("서버에 접속할 수 없습니다.\n네트워크 연결 상태를 확인해 주세요."), init);
        else
            checkServerInfoConf(CheckedVersion);
    }

    static bool IsNetworkReachable() => MainDataManager.Reachability() != 0;

    void CheckedVersion(Code code)
    {
        if (code == OK)
        {
            initHalvrenSDK();
            return;
        }
        checkServerInfoError(code, init);
        recommendation?.Stop();
        if (code == BUILD_UPDATE_RECOMMEND)
            recommendation = StartRoutine(checkBuildUpdateRecommend());
    }

    void checkServerInfoConf(Action<Code> callback)
    {
        KeyValueStore.Delete("PROXY_SERVER_ADDR");
        currentClientVersion = ServerInfoConfController.ClientVersion;
        serverInfoConfController.GetServerInfo(this, currentClientVersion, isSetServerAddr: true, info =>
        {
            serverInfo = info;
            var code = info?.NOTIFY_YN == null
                ? ERR_CONF : checkClientVersion(currentClientVersion, info.MIN_VERSION, info.MAX_VERSION);
            if (code == OK)
                KeepSwitches(info!);
            callback(code);
        });
    }

    public Code checkClientVersion(string curVersion, string? minVersion, string? maxVersion)
        => ServerInfoConfController.Compare(curVersion, minVersion, maxVersion);

    // Stores the feature switches that the server sends. Switches that are missing are reset to their defaults.
    static void KeepSwitches(rk.ServerInfo info)
    {
        foreach (var name in switches)
            if (MemberTable.Of(typeof(rk.ServerInfo)).Find(name)?.Get(info) is string value)
                KeyValueStore.Set(name, value);
            else
                KeyValueStore.Delete(name);
        Log.Info($"CHANNEL_YN: {info.CHANNEL_YN}, STOREKIT_YN: {info.STOREKIT_YN}");
    }

    // Waits until the player has answered the question about the recommended update.
    IEnumerator checkBuildUpdateRecommend()
    {
        while (!isCheckedBuildUpdateRecommend && !isOpenURL)
            yield return null;
        if (!isOpenURL)
            initHalvrenSDK();
    }

    void checkedBuildUpdateRecommend() => isCheckedBuildUpdateRecommend = true;

    // Requests the settings for this device and whether this player may enter during maintenance.
    void checkInfoServer(Action<Code> callback)
    {
        var form = new WebForm().Add("pid", Publisher is { } publisher ? publisher.nPlayerId : "VLPID")
            .Add("market", "android").Add("deviceName", Platform.DeviceModel);
        var isClosed = serverInfo!.NOTIFY_YN!.ToUpperInvariant() != "N";
        StartRoutine(VLUtil.RequestWWW2IE(UrlManager.GetURLClientInfo(serverInfo.SERVER_ADDR ?? ""), form, (text, error) =>
        {
            var isAnswer = string.IsNullOrEmpty(error) && string.IsNullOrEmpty(VLUtil.IsWWWError(text));
            var result = isAnswer ? ServerInfoConfController.Read<rk.CheckResultInfo>(text) : null;
            if (result != null)
                Follow(result);
            if (isClosed && result is not { CODE: 1 })
                notifyMsg = serverInfo.NOTIFY_MESSAGE ?? "";
            callback(isClosed && result is not { CODE: 1 } ? CHECK : result == null ? ERR_SERVER : OK);
        }));
    }

    static void Follow(rk.CheckResultInfo result)
    {
        GraphicOptionSetter.InitializeLevel(result.GRAPHIC_OPTION, result.MAX_GRAPHIC_OPTION_YN == "Y");
        OptionController.SetFrameRate(OptionController.FrameValue, setValue: true);
        if (!string.IsNullOrEmpty(result.INIT_MOVIE_YN))
            KeyValueStore.Set("INIT_MOVIE_YN", result.INIT_MOVIE_YN);
        GraphicOptionSetter.ApplyAll();
        GraphicOptionController.RestoreInterfaceResolution();
        KeyValueStore.Set("IS_WHITE_LIST", result.CODE);
    }

    // --- Error messages for the player

    void checkServerInfoError(Code code, Action retry)
    {
        Log.Error($"[checkServerInfoError] {code}");
        switch (code)
        {
            case CHECK:
                showNotifyPopup();
                break;
            case BUILD_UPDATE_RECOMMEND:
                showConfirmPopup(L.T("공지"),
                    L.T("최신 권장 버전이 존재합니다.\n업데이트를 하지 않으면 게임 플레이에\n문제가 발생할 수 있습니다.\n\n업데이트를 위해 스토어로 이동하시겠습니까?"),
                    L.T("이동"), L.T("게임 시작"), updateBuild, checkedBuildUpdateRecommend, "");
                break;
            case BUILD_UPDATE_FORCE:
                showConfirmPopup(L.T("공지"), L.T("최신 버전으로 업데이트가 필요합니다.\n\n업데이트를 위해 스토어로 이동하시겠습니까?"), L.T("이동"), L.T("취소"),
                    updateBuild, Restart, "");
                break;
            default:
                showConfirmPopup(L.T("알림"), L.T("게임 정보 확인 중 오류가 발생하였습니다.\n다시 시도하시겠습니까?"), L.T("재시도"), L.T("취소"), retry,
                    Restart, Detail("에러 코드", (int)code) + (serverInfo == null ? $"\n{UrlManager.NoWorldFound}" : ""));
                break;
        }
    }

    static string Detail(string what, object value) => $"[ {L.T(what)} : {value} ]";

    // Shows the maintenance notice, with a button to copy the account code for customer support. New players have no
    // code yet.
    void showNotifyPopup()
    {
        if (SDKManager.GetPID() == "")
            showAlertPopup(L.T("알림"), notifyMsg, null);
        else
            showConfirmPopup(L.T("알림"), notifyMsg, L.T("확인"), L.T("계정 코드 복사"), Restart, onCopyPIayerIdBtn,
                Detail("계정 코드", SDKManager.GetPID()));
    }

    void onCopyPIayerIdBtn()
    {
        if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is not { } device)
        {
            showNotifyPopup();   // Show the maintenance notice again, because the player can only continue from there.
            return;
        }
        device.SetTextClipBoard(SDKManager.GetPID());
        showAlertPopup(L.T("알림"), L.T("계정 코드 복사에 성공하였습니다."), showNotifyPopup);
    }

    // --- Updating the program in the app store

    void updateBuild()
    {
        var url = serverInfo?.MARKET_URL;
        Log.Info("[updateBuild] MARKET_URL: " + url);
        isOpenURL = true;
        var text = Platform.OpenURL(url) ? "스토어를 열었습니다.\n업데이트를 마친 뒤 다시 확인해 주세요." : "스토어를 열 수 없습니다.\n잠시 후 다시 시도해 주세요.";
        showAlertPopup(L.T("공지"), L.T(text), ReturnFromStore);
    }

    // Checks the version again after the player comes back from the app store.
    void ReturnFromStore()
    {
        if (!isOpenURL)
            return;
        isOpenURL = false;
        popupAlert.OrNull()?.SetActive(false);
        init();
    }
}
