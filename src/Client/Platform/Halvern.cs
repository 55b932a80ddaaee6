using HalvernS;

namespace Larkfield;

/// <summary>The game's only interface to the publisher's SDK: the account and its sign-in channels, web pages, push
/// settings, and the current player and world.
///
/// The patch scene starts it with `Init(cb)`. Without a session, requests are dropped and text properties are empty.
/// All callbacks run on the main thread. Those of web pages run at most once.</summary>
public partial class Halvern : SDKComponent
{
    public enum CHANNEL { NONE = -1, FACEBOOK, GOOGLEPLUS, GAMECENTER, EVERYHALVERN }

    /// <summary>The possible results when the player links a sign-in account, such as Google, to the game.</summary>
    public enum RESULT { COMPLETE, USED_CHANNELID, CONNECTION_MODIFIED, NEW_CHANNELID, FAILED, DISABLED }

    public static readonly string CHANNEL_CONNECT_DISABLED = L.T("계정연동이 비활성화 되어있습니다.")!;
    public static readonly string HALVERN_CORE_COMMON_ERROR = L.T("사용자 정보 확인 중 오류가 발생했습니다.")!;

    static readonly CHANNEL[] byCode =
    [
        CHANNEL.EVERYHALVERN, CHANNEL.FACEBOOK, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.GOOGLEPLUS, CHANNEL.GAMECENTER
    ];

    /// <summary>What the player can choose if the account that he wants to link already belongs to another
    /// player.</summary>
    [State] public List<ChannelConnectOption>? nChannelConnectOption;

    /// <summary>Called after the player's account was unlinked from a sign-in channel, so that the open screen can
    /// update.</summary>
    [State] public Action? ChannelDisconnectEvent;

    [State] public HalvernS.Session? nSession;

    /// <summary>Whether the publisher's notice still has to be shown.</summary>
    [State] public bool flagNotice = true;

    /// <summary>Whether the player has signed in. Stays set when the player returns to the title.</summary>
    [State] public bool isSigned;
    [State] public bool isSessionCreated, isDisconnecting;

    string characterId = "";
    string? commonLog;

    public string nPlayerId => nSession?.GetPlayerID() ?? "";
    public string nGameToken => nSession?.GetGameToken() ?? "";
    public string nContryCode => nSession?.GetJoinedCountryCode() ?? "";
    public string nIPAdress => nSession?.GetIPAddress() ?? "";
    public string nCharacterId => characterId;
    public string? nCommonLog => commonLog;

    public string? nGameZone
    {
        get => Configuration.GetZone();
        set => Configuration.SetZone(value);
    }

    public bool nUseLog
    {
        get => Configuration.GetUseLog();
        set => Configuration.SetUseLog(value);
    }

    /// <summary>Whether the player hasn't linked the game to an account, such as Google. True for new
    /// players.</summary>
    public bool isGuestMode
    {
        get => KeyValueStore.GetInt("GuestMode") == 0;
        set => KeyValueStore.Set("GuestMode", value ? 0 : 1);
    }

    /// <summary>Returns the SDK's code for a sign-in service such as Facebook, or -1 if it has none.</summary>
    public static int GetChannelCode(CHANNEL channel) => channel switch
    {
        CHANNEL.FACEBOOK => Facebook.CHANNEL_CODE,
        CHANNEL.GOOGLEPLUS => Google.CHANNEL_CODE,
        CHANNEL.GAMECENTER => GameCenter.CHANNEL_CODE,
        _ => -1,
    };

    public static CHANNEL GetChannelCode(int code) => (uint)code < byCode.Length ? byCode[code] : CHANNEL.NONE;

    /// <summary>Does nothing, because `PatchScript` starts the publisher's SDK with `Init(cb)`.</summary>
    public override void Init() { }

    /// <summary>Initialises the SDK. `cb` receives whether it succeeded. After a failure it can be called
    /// again.</summary>
    public void Init(Action<bool>? cb)
    {
        EngineLog.Info("[Halvern] Zone : " + nGameZone);
        if (!isSessionCreated && HalvernS.Session.CreateSession())
        {
            nSession = HalvernS.Session.GetInstance();
            SetChannelSignInEvent();
            CommonLog.SetCommonLogUpdateEventDelegate(() => GetCommonLogElement(null));
            SetWebviewConfiguration();
            isSessionCreated = true;
        }
        cb?.Invoke(isSessionCreated);
    }

    void SetChannelSignInEvent() => nSession!.SetChannelSignInDelegate((result, code) =>
    {
        EngineLog.Info($"{GetChannelCode(code)} Connected");
        isGuestMode = false;
    });

    static void SetWebviewConfiguration()
    {
        Coupon.SetViewConfiguration(new() { UseRotation = false });
        CustomerSupport.SetViewConfiguration(new() { UseRotation = false });
        Notice.SetViewConfiguration(new() { UseDim = true, UseRotation = false, UseTitleBar = false });
        Promotion.SetViewConfiguration(new() { UseDim = true, UseRotation = false, UseTitleBar = false });
    }

    public void SignIn(Action<Result?>? callback) => nSession?.SignIn(result =>
    {
        isSigned |= result?.IsSuccess() == true;
        callback?.Invoke(result);
        GetCommonLogElement(null);
    });

    /// <summary>Prepares for the next sign-in. Called after a logout or after linking an account such as Google, before
    /// the player returns to the title.</summary>
    public void ResetSignIn(bool isForceNotGuestMode)
    {
        CancelLocalPushNotification("COOLTIME_FREE_SUMMON_WEAPON");
        CancelLocalPushNotification("COOLTIME_FREE_SUMMON_ARMOR");
        if (isForceNotGuestMode)
            isGuestMode = false;
        flagNotice = true;
    }

    // --- Telling the publisher's SDK which character plays in which game world, and writing logs

    public void SetCharacter(string id)
    {
        characterId = id;
        Profile.SetCharacterID(id);
    }

    /// <summary>Sets the id of the game world that the publisher's SDK writes into its logs. `cb` then receives the
    /// updated log fields.</summary>
    public void SetWorld(string id, Action<string?>? cb)
    {
        nSession?.SetWorld(id);
        GetCommonLogElement(cb);
    }

    public void GetCommonLogElement(Action<string?>? cb) => CommonLog.GetElements(elements =>
    {
        commonLog = elements;
        var waiting = cb;
        cb = null;   // The SDK never releases its handlers. Clear `cb`, or each login's scene would stay in memory.
        waiting?.Invoke(elements);
    });

    /// <summary>Reports the game's first start after the installation to the publisher's log. Later calls do
    /// nothing.</summary>
    public void LogFirst()
    {
        if (KeyValueStore.GetInt("LogFirst") != 0)
            return;
        KeyValueStore.Set("LogFirst", 1);
        VLLogUtil.SendLogToHalvern(1, 1, null, new Dictionary<string, object?> { ["Now"] = VLLogUtil.GetDateTime() });
        VLLogUtil.SendCheckFunnelLog("SET_PID");
    }

    public void GetChannelSigninList() => EngineLog.Info("[Halvern] Channels : " + nSession?.GetConnectedChannelsByAuthServer());

    public void SetGameCenterDelegate() => GameCenter.ObserveAuthStatus(status =>
    {
        var (linked, signed) = (nSession?.GetChannelID(GameCenter.CHANNEL_CODE), GameCenter.PlayerID());
        EngineLog.Info(
            $"[Halvern] GameCenter {status} : {linked}, {signed}{(status == GameCenterAuthStatus.Changed && linked != signed ? " changed" : "")}");
    });

    public void SetDeepLinkDelegate() { }
}
