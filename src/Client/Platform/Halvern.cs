using HalvernS;

namespace Larkfield;

/// <summary>
/// The game's one door to the publisher: the account and its sign-in channels, web views, push switches, and who plays
/// where.
///
/// The patch scene starts it with `Init(cb)`. Without a session, requests are dropped and its texts are empty. All
/// callbacks run on the main thread; those of web views at most once.
/// </summary>
public partial class Halvern : SDKComponent
{
    public enum CHANNEL { NONE = -1, FACEBOOK, GOOGLEPLUS, GAMECENTER, EVERYHALVERN }

    /// <summary>The results of linking a channel. For the three in the middle the SDK waits for
    /// `SelectChannelConnectOption`.</summary>
    public enum RESULT { COMPLETE, USED_CHANNELID, CONNECTION_MODIFIED, NEW_CHANNELID, FAILED, DISABLED }

    public static readonly string CHANNEL_CONNECT_DISABLED = L.T("계정연동이 비활성화 되어있습니다.")!;
    public static readonly string HALVERN_CORE_COMMON_ERROR = L.T("사용자 정보 확인 중 오류가 발생했습니다.")!;

    static readonly CHANNEL[] byCode =
    [
        CHANNEL.EVERYHALVERN, CHANNEL.FACEBOOK, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.GOOGLEPLUS, CHANNEL.GAMECENTER
    ];

    /// <summary>The choices for the player when a link met another account.</summary>
    [State] public List<ChannelConnectOption>? nChannelConnectOption;

    /// <summary>Called when a channel was unlinked, so that the open screen shows it.</summary>
    [State] public Action? ChannelDisconnectEvent;

    [State] public HalvernS.Session? nSession;

    /// <summary>Whether the publisher's notice is still to be shown.</summary>
    [State] public bool flagNotice = true;

    /// <summary>Whether the player has signed in. Stays set until the program ends, also after a return to the
    /// title.</summary>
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

    /// <summary>Whether the player has no linked channel. The stored setting is the opposite, so that a new player
    /// counts as a guest.</summary>
    public bool isGuestMode
    {
        get => KeyValueStore.GetInt("GuestMode") == 0;
        set => KeyValueStore.Set("GuestMode", value ? 0 : 1);
    }

    /// <summary>The SDK's code for a channel; -1 for none.</summary>
    public static int GetChannelCode(CHANNEL channel) => channel switch
    {
        CHANNEL.FACEBOOK => Facebook.CHANNEL_CODE,
        CHANNEL.GOOGLEPLUS => Google.CHANNEL_CODE,
        CHANNEL.GAMECENTER => GameCenter.CHANNEL_CODE,
        _ => -1,
    };

    public static CHANNEL GetChannelCode(int code) => (uint)code < byCode.Length ? byCode[code] : CHANNEL.NONE;

    /// <summary>Does nothing: the patch scene starts the SDK with `Init(cb)`, not the host.</summary>
    public override void Init() { }

    /// <summary>Initialises the SDK. `cb` gets false when it refuses; it may be tried again.</summary>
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

    /// <summary>Called before the return to the title after a logout or a link, so that the sign-in starts
    /// again.</summary>
    public void ResetSignIn(bool isForceNotGuestMode)
    {
        CancelLocalPushNotification("COOLTIME_FREE_SUMMON_WEAPON");
        CancelLocalPushNotification("COOLTIME_FREE_SUMMON_ARMOR");
        if (isForceNotGuestMode)
            isGuestMode = false;
        flagNotice = true;
    }

    // --- Who plays where

    public void SetCharacter(string id)
    {
        characterId = id;
        Profile.SetCharacterID(id);
    }

    /// <summary>Sets the world that logs name. `cb` runs when the log's fields contain it.</summary>
    public void SetWorld(string id, Action<string?>? cb)
    {
        nSession?.SetWorld(id);
        GetCommonLogElement(cb);
    }

    public void GetCommonLogElement(Action<string?>? cb) => CommonLog.GetElements(elements =>
    {
        commonLog = elements;
        var waiting = cb;
        cb = null;   // the SDK keeps its handlers for good, and `cb` would keep the whole scene of each login with it
        waiting?.Invoke(elements);
    });

    /// <summary>Logs the first start of an installation.</summary>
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
