using System.Collections;
using static Larkfield.ServerInfoConfController.CheckServerInfoResultCode;

namespace Larkfield;

// Enters the selected world: requests the address of its proxy, logs in, and loads the game's first scene.
public partial class LoginController
{
    const int ALREADY_IN = 1028;

    bool isCancelingReady;

    /// <summary>Enters a world. If `isMaxUser` is true, the world is full and the player must wait in a queue.
    /// `userName` is the name of a newly created hero; otherwise it is empty.</summary>
    public void Login(bool isMaxUser, long userSeq, int worldId, string userName, string? worldName)
    {
        VLLogUtil.SetWorldId(Decimal(worldId));
        if (SDKManager.GetPID() != SDKManager.PreloginPID)
        {
            Server.ShowPopup("접속 오류",
                "클라이언트 계정 정보와 서버 정보가 일치하지 않아 게임을 재시작 합니다.\n지속적인 장애 발생 시, 고객센터(1500 - 1234)로 문의해 주시기 바랍니다.", null);
            return;
        }
        if (Publisher is not { } publisher)
        {
            recheckServerInfo(isMaxUser, userSeq, worldId, userName, worldName);
            return;
        }
        publisher.SetCharacter($"{worldId}_{userSeq}");
        publisher.SetWorld(Decimal(worldId), _ => recheckServerInfo(isMaxUser, userSeq, worldId, userName, worldName));
    }

    // Checks again whether the servers are open, because maintenance may have started while the player chose a world.
    void recheckServerInfo(bool isMaxUser, long userSeq, int worldId, string userName, string? worldName)
    {
        setActiveLoginStep(LOGIN_STEP.LOGIN);
        if (KeyValueStore.GetInt("IS_WHITE_LIST") == 1)
        {
            _Login(isMaxUser, userSeq, worldId, userName, worldName);
            return;
        }
        serverInfoConfController.GetServerInfo(this, ServerInfoConfController.ClientVersion, isSetServerAddr: false, info =>
        {
            if (info == null)
                showConfirmPopup("알림", "게임 정보 확인 중 오류가 발생하였습니다.\n다시 시도하시겠습니까?", "재시도", "취소",
                    () => recheckServerInfo(isMaxUser, userSeq, worldId, userName, worldName),
                    MainSceneItem.QuitApplication, $"[ 에러 코드 : {ERR_CONF} ]\n{UrlManager.NoWorldFound}");
            else if (info.NOTIFY_YN == "Y")
                showNotifyPopup(info.NOTIFY_MESSAGE);
            else
                _Login(isMaxUser, userSeq, worldId, userName, worldName);
        });
    }

    void showNotifyPopup(string? message)
    {
        notifyMsg = WithLineBreaks(message ?? "");
        showNotifyPopup();
    }

    void showNotifyPopup()
        => showConfirmPopup("알림", notifyMsg, "확인", "계정 코드 복사", MainSceneItem.QuitApplication, onCopyPIayerIdBtn,
            $"[ 계정 코드 : {SDKManager.GetPID()} ]");

    void onCopyPIayerIdBtn()
    {
        if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is not { } device)
        {
            // This device has no clipboard. Show the previous popup again, because the player still needs its buttons.
            showNotifyPopup();
            return;
        }
        device.SetTextClipBoard(SDKManager.GetPID());
        ShowPopup("알림", "계정 코드 복사에 성공하였습니다.", isClose: false, showNotifyPopup);
    }

    void _Login(bool isMaxUser, long userSeq, int worldId, string userName, string? worldName)
    {
        var form = new WebForm().Add("worldId", Decimal(worldId)).Add("pid", SDKManager.GetPID());
        StartRoutine(VLUtil.RequestWWW2IE(UrlManager.GetURLGetProxyServer(InfoServer), form, (text, error) =>
        {
            if (!string.IsNullOrEmpty(error))
                ShowPopup(null, error, isClose: true);
            else if (VLUtil.IsWWWError(text) is { Length: > 0 } refusal)
                ShowPopup(null, refusal, isClose: false);
            else if (ServerInfoConfController.Read<rk.Result>(text) is not { } proxy)
                ShowPopup("접속 오류", "로그인 중 오류가 발생했습니다. [PS]", isClose: false);
            else if (string.IsNullOrEmpty(proxy.RESULT))
                ShowPopup("접속 오류", "로그인 중 오류가 발생했습니다. [PS2]", isClose: false);
            else if (proxy.RESULT == Maintenance)
                showNotifyPopup(proxy.DATA);
            else
                Connect(proxy);
        }));

        void Connect(rk.Result proxy)
        {
            if (KeyValueStore.GetText("PROXY_SERVER_ADDR") == "")
                KeyValueStore.Set("PROXY_SERVER_ADDR", proxy.RESULT!);
            (this.isMaxUser, this.worldId, this.worldName) = (isMaxUser || proxy.DATA == "MAX", worldId, worldName);
            KeyValueStore.Set("LASTLOGIN_WORLD", worldId);
            Server.Connect(this.isMaxUser, userSeq, worldId, () => SignIn(userSeq, worldId, userName));
        }
    }

    /// <summary>Asks whether to leave the login queue. Does nothing while the dialog is being used to ask about
    /// reconnecting.</summary>
    public void CancelReady()
    {
        if (!isCancelingReady && !MainDataManager.IsAskingReconnect)
            showConfirmPopup("안내", "대기를 취소하시겠습니까?", "확인", "취소", LeaveQueue, null,
                "대기를 취소하면 대기 순위가 초기화될 수 있습니다.");
    }

    void LeaveQueue()
    {
        isCancelingReady = true;
        RC.user.cancel_ready(Session.vsession!, (_, error) =>
        {
            isCancelingReady = false;
            if (!this.Alive())
                return;
            if (error?.ErrorCode == ALREADY_IN)
                ShowPopup(null, RkErrors.ErrString[ALREADY_IN], isClose: false);
            else if (!MainDataManager.instance!.IsError(error))
                MainDataManager.instance.Disconnect(isMovePrevScene: true);
        });
    }

    // Signs the player in once the connection is open and the game data has been loaded.
    void SignIn(long userSeq, int worldId, string userName)
    {
        if (Session.vsession is not { } session)
            return;
        if (SDKManager.instance.OrNull() is { } sdk)
        {
            sdk.tuneMgr.OrNull()?.SendEvent("login");
            sdk.kochavaMgr.OrNull()?.KochavaFireEvent("login");
        }
        LoadingIndicatorController.s_instance.OrNull()?.Show("계정 정보를 불러오는 중입니다...");
        var (log, token) = Publisher is { } publisher ? (publisher.nCommonLog, publisher.nGameToken)
            : (VLLogUtil.GetTempCommonLog(), "");
        RC.user.cipher_login(session, userSeq, userName, worldId, SDKManager.GetPID(), log, token, (reply, error) =>
        {
            if (!this.Alive())
                return;
            if (error != null)
                TellRefusal(error);
            else
                SignedIn(session, reply.info!);
        });
    }

    void TellRefusal(APIError error)
    {
        Log.Error($"ErrorCode {error.ErrorCode}");
        var known = error.ErrorCode is 7003 or 7005 ? RkErrors.ErrString.GetValueOrDefault(error.ErrorCode) : null;
        // The server may give a reason, for instance that its disk is full.
        var reason = error.ErrorType == APIError.ClientFailure || string.IsNullOrEmpty(error.ErrorMsg) ? "" : "\n" + error.ErrorMsg;
        ShowPopup("로그인 오류", known ?? "로그인 중 오류가 발생했습니다. [2]" + reason, isClose: error.ErrorCode != 7005);
    }

    void SignedIn(Session session, rk.UserInfo player)
    {
        session.userInfo = player;
        TimerUtil.setServerTime(player.LAST_LOGIN_AT);
        MainDataManager.instance!.PassOverOpenTimes();
        Log.Info("DebugMode : " + player.DEBUG_MODE);
        Log.ToConsole = player.DEBUG_MODE == "Y";
        KeyValueStore.Set("UserId", PlayerId);
        KeyValueStore.Set(prefix + "UserId", PlayerId);
        if (Publisher is { } publisher)
        {
            MainDataManager.getCashProductDataManager()?.ExecGetRemainTransactions(
                CashProductDataManager.GetRemainTransactionCallType.AUTO);
            RC.user.verify_token(session, publisher.nGameZone, publisher.nPlayerId, publisher.nGameToken, (_, _) => { });
        }
        var heroes = MainDataManager.getUnitDataManager()!;
        heroes.loadUnitList(() =>
        {
            if (heroes.MAIN_UNIT is { UNIT_SEQ: > 0 })
                MainDataManager.instance!.loadUser(Complete);
            else
                Complete();
        }, () => MainDataManager.instance.OrNull()?.EndFailedLoad());
    }

    public void Complete()
    {
        VLLuaUtil.GetLuaScript("RedIconChecker", "C");
        // Run the routine on another object, because this scene is unloaded meanwhile.
        MainDataManager.instance!.StartRoutine(OpenGame());
    }

    static IEnumerator OpenGame()
    {
        VLAssetBundleManager.LoadScene("UI_Default", LoadSceneMode.Additive);
        Scenes.SetActive("UI_Default");
        yield return null;   // Wait one frame, because the UI scene is loaded only at the end of the current frame.
        MotiveConst.Initialize();
        MainDataManager.getUserInfoDataManager()!.EnterFirst(false, null, true);
    }
}

/// <summary>Opens the game's first scene if the player is already signed in.</summary>
[UnusedHere]
public class LoginScript : Component
{
    protected override void OnCreated()
    {
        if (!MainDataManager.instance.Alive())
            return;
        MainDataManager.instance.StartRoutine(Open());

        static IEnumerator Open()
        {
            VLAssetBundleManager.LoadScene("UI_Default", LoadSceneMode.Additive);
            yield return null;
            MotiveConst.Initialize();
            MainDataManager.getUserInfoDataManager()!.EnterFirst(false, null, true);
        }
    }
}
