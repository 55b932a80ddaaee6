using HalvernS;
using Log = Larkfield.Engine.Log;

namespace Larkfield;

// The publisher's steps at the start of the game: accepting the terms, signing in, and on the first run choosing
// between the progress on this device and that of a linked account.
public partial class PatchScript
{
    const string KEEP_YOUR_GAME = "[FF0000]현재 게임데이터를 보관하시려면 \n설정메뉴에서 계정을 연결해주세요![-]";

    void initHalvrenSDK()
    {
        if (Publisher is not { } publisher)
        {
            checkDownloadAssetBundles();
            return;
        }
        publisher.nGameZone = serverInfo!.HALVERN_SZONE;
        publisher.nUseLog = serverInfo.HALVERN_SLOG_YN == "Y";
        publisher.Init(isReady =>
        {
            if (isReady)
                StartServices(publisher);
            else
                showAlertPopup(L.T("알림"), $"{Halvern.HALVERN_CORE_COMMON_ERROR}\n[ -1 ]", null);
        });
    }

    void StartServices(Halvern publisher)
    {
        var host = SDKManager.instance!;
        if (host.halvernIapMgr.Alive())
            host.halvernIapMgr.Init();
        if (host.tuneMgr.Alive())
            host.tuneMgr.SetUserId(SDKManager.GetPID());
        if (host.kochavaMgr.Alive())
            host.kochavaMgr.KochavaFireEvent("app_open_event");
        if (termsOfService.Alive())
            termsOfService.GetOrAddComponent<UIButtonHandler>().handler = hvShowTermsOfView;
        checkDownloadAssetBundles();
    }

    void checkDownloadAssetBundles() => checkInfoServer(code =>
    {
        if (code == ServerInfoConfController.CheckServerInfoResultCode.OK)
            hvShowTermsOfView();
        else
            checkServerInfoError(code, checkDownloadAssetBundles);
    });

    // Shows the publisher's terms. If the page can't be shown, displays a button to try again.
    void hvShowTermsOfView()
    {
        termsOfService.OrNull()?.SetActive(false);
        if (Publisher is { } publisher)
            publisher.ShowTermsOfService(hvSignIn, () => termsOfService.OrNull()?.SetActive(true));
        else
            checkedDownloadAssetBundles();
    }

    void hvSignIn()
    {
        Log.Info("[HVCore] hvSignIn");
        if (Publisher is not { } publisher || publisher.isSigned)
        {
            checkedDownloadAssetBundles();
            return;
        }
        publisher.SignIn(result =>
        {
            if (result?.IsSuccess() != true)
                showAlertPopup(L.T("오류"), $"{Halvern.HALVERN_CORE_COMMON_ERROR}\n[ {result?.Code} {result?.DetailCode} ]", null);
            else if (KeyValueStore.GetText("PlayerID") == "")
                SignInFirst(publisher);
            else
            {
                Log.Info("[HVCore] Already SignIn");
                checkedDownloadAssetBundles();
            }
        });
    }

    // --- The first sign-in on this device, as a guest or with a linked account

    void SignInFirst(Halvern publisher)
    {
        Log.Info("[HVCore] SignIn First");
        if (!publisher.HasChannelAccount(Halvern.CHANNEL.GOOGLEPLUS))
        {
            // There is no linked account, so there is no existing game to load. Continue as a guest; the player can
            // link an account later.
            publisher.isGuestMode = true;
            setPlayerID();
            return;
        }
        publisher.ConnectToChannel(Halvern.CHANNEL.GOOGLEPLUS, (outcome, _) =>
        {
            switch (outcome)
            {
                case Halvern.RESULT.COMPLETE or Halvern.RESULT.DISABLED:
                    setPlayerID();
                    break;
                case Halvern.RESULT.USED_CHANNELID:
                    connectChannelUsedChannelID(publisher);
                    break;
                case Halvern.RESULT.NEW_CHANNELID:
                    connectChannelNewChannelID(publisher);
                    break;
                default:
                    PlayAsGuest(publisher);
                    break;
            }
        }, onRefused: () => PlayAsGuest(publisher));
    }

    void PlayAsGuest(Halvern publisher)
    {
        publisher.isGuestMode = true;
        showAlertPopup(L.T("게스트 로그인"), L.T("계정 연동에 실패하였습니다.\n게스트 로그인으로 진행합니다."), setPlayerID);
    }

    void connectChannelUsedChannelID(Halvern publisher)
    {
        var form = new WebForm().Add("pid", publisher.GetSelectChannelOptionPID(ChannelConnectOptionType.LoadChannelConnection));
        StartRoutine(VLUtil.RequestWWW2IE(UrlManager.GetURLLastLoginUser(KeyValueStore.GetText("SERVER_ADDR")), form,
            (text, error) =>
        {
            if (string.IsNullOrEmpty(error) && VLUtil.IsWWWError(text) is { Length: > 0 } refusal)
                showAlertPopup(L.T("서버에러"), refusal, null);
            else if (string.IsNullOrEmpty(error) && ServerInfoConfController.Read<rk.UserLastLoginInfo>(text) is { } last)
                AskForGame(publisher, ChannelConnectOptionType.LoadChannelConnection, "불러오기",
                    string.Format(L.T("연결하신 계정에 플레이 이력이 있습니다.\n {0} " + KEEP_YOUR_GAME)!, HistoryOf(last)));
            else
            {
                publisher.SelectChannelConnectOption(ChannelConnectOptionType.Cancel, null);
                showAlertPopup(L.T("서버에러"), L.T("서버와 통신중 오류가 발생했습니다. 다시시도해주세요."), setPlayerID);
            }
        }));
    }

    static string HistoryOf(rk.UserLastLoginInfo last)
        => string.IsNullOrEmpty(last.USER_NAME) ? "" : $"{last.WORLD_NAME} - {last.USER_NAME}\n{last.DISPLAY_LAST_LOGIN_AT}\n";

    void connectChannelNewChannelID(Halvern publisher)
        => AskForGame(publisher, ChannelConnectOptionType.CreateChannelConnection, "새 게임 시작",
            L.T("연결하신 계정에 게임 데이터가 없습니다. \n새 게임을 시작하시겠습니까? \n" + KEEP_YOUR_GAME));

    // Asks whether to switch to the game progress of the linked account or, if it has none, to start a new game. If the
    // player declines, the current progress is kept.
    void AskForGame(Halvern publisher, ChannelConnectOptionType choice, string what, string? text)
        => showConfirmPopup(L.T(what), text, L.T(what), L.T("취소"), () => publisher.SelectChannelConnectOption(choice, isLinked =>
        {
            if (isLinked)
                showAlertPopup(L.T("계정 연동 성공"), L.T("계정 연동에 성공하였습니다.\n게임이 재시작됩니다."), () =>
                {
                    publisher.ResetSignIn(true);
                    VLSceneManager.LoadPatchScene();
                });
            else
                showAlertPopup(L.T("계정 연동 실패"), L.T("계정 연동에 실패하였습니다.\n현재 데이터가 유지됩니다."), setPlayerID);
        }), () =>
        {
            publisher.SelectChannelConnectOption(ChannelConnectOptionType.Cancel, null);
            setPlayerID();
        }, "");

    void setPlayerID()
    {
        if (Publisher is { } publisher)
        {
            KeyValueStore.Set("PlayerID", publisher.nPlayerId);
            Log.Info("Set Player ID : " + KeyValueStore.GetText("PlayerID"));
        }
        checkedDownloadAssetBundles();
    }

    void checkedDownloadAssetBundles() => InitAssetBundle();
}
