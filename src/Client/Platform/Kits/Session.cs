using HalvernS.Internal;

namespace HalvernS;

/// <summary>The player's account at the publisher: signing in, linking sign-in channels, and one-time passwords that
/// transfer the account to another device.</summary>
public sealed class Session
{
    public delegate void SignInDelegate(Result? result);
    public delegate void ChannelSignInDelegate(Result? result, int channelCode);
    public delegate void ConnectToChannelDelegate(Result? result, List<ChannelConnectOption>? channelConnectOptionList);
    public delegate void SelectChannelConnectOptionDelegate(Result? result);
    public delegate void DisconnectFromChannelDelegate(Result? result);
    public delegate void IssueOTPDelegate(Result? result, string? otp,
        List<OTPAuthenticationHistory>? otpAuthenticationHistoryList);
    public delegate void RequestOTPInfoDelegate(Result? result, OTPInfo? otpInfo, RestrictOTPInput? restrictOTPInput);
    public delegate void CopyPlayerIdWithOTPDelegate(Result? result, RestrictOTPInput? restrictOTPInput);

    static readonly Kit session = new("Session");
    static Session? instance;

    Session() { }

    public static Session? GetInstance() => instance;

    /// <summary>Creates the only instance of this class. Returns false if it exists already, or if the publisher's SDK
    /// refuses. After a refusal, it can be tried again.</summary>
    public static bool CreateSession()
    {
        EngineLog.Info("[Session] CreateSession");
        if (instance != null)
            return false;
        EngineLog.Info(
            $"[Core] HVGMotive Version : {Configuration.GetMotivePluginVersion()}({Configuration.GetNativePluginVersion()})");
        if (session.IsThere && !session.Ask<bool>("createSession", CallbackManager.HalvernGameObject!.Name))
            return false;
        instance = new();
        return true;
    }

    internal static void Forget() => instance = null;

    public void SignIn(SignInDelegate? callback)
        => session.Debug("SignIn").Call("signIn", session.Reply("SignInCallback: ", callback, (c, m) => c(m.GetResult())));

    /// <summary>Sets the callback that runs after a sign-in through a channel, that is a login provider such as
    /// Google.</summary>
    public void SetChannelSignInDelegate(ChannelSignInDelegate? callback)
        => session.Debug("SetChannelSignIn").Call("setChannelSignIn",
            session.Reply("ChannelSignInCallback: ", callback, (c, m) => c(m.GetResult(), m.GetInt("channelCode"))));

    public void ConnectToChannel(int channelCode, ConnectToChannelDelegate? callback)
        => session.Debug("ConnectToChannel").Call("connectToChannel", channelCode,
            session.Reply("ConnectToChannelCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetList("channelConnectOptionList", ChannelConnectOption.Read))));

    public void SelectChannelConnectOption(ChannelConnectOption option, SelectChannelConnectOptionDelegate? callback)
        => session.Debug("SelectChannelConnectOption").Call("selectChannelConnectOption", (int)option.Type,
            option.ChannelCode, option.PlayerID, option.ChannelID, option.Region,
            session.Reply("SelectChannelConnectOptionCallback: ", callback, (c, m) => c(m.GetResult())));

    public void DisconnectFromChannel(int channelCode, DisconnectFromChannelDelegate? callback)
        => session.Debug("DisconnectFromChannel").Call("disconnectFromChannel", channelCode,
            session.Reply("DisconnectFromChannelCallback: ", callback, (c, m) => c(m.GetResult())));

    public void IssueOTP(IssueOTPDelegate? callback)
        => session.Debug("IssueOTP").Call("issueOTP", session.Reply("IssueOTPCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetString("otp"),
                m.GetList("otpAuthenticationHistoryList", OTPAuthenticationHistory.Read)), isSecret: true));

    public void RequestOTPInfo(string otp, RequestOTPInfoDelegate? callback)
        => session.Debug("RequestOTPInfo").Call("requestOTPInfo", otp, session.Reply("RequestOTPInfoCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetRecord("otpInfo", OTPInfo.Read),
                m.GetRecord("restrictOTPInput", RestrictOTPInput.Read)), isSecret: true));

    public void CopyPlayerIDWithOTP(string otp, CopyPlayerIdWithOTPDelegate? callback)
        => session.Debug("CopyPlayerIdWithOTP").Call("copyPlayerIdWithOTP", otp,
            session.Reply("CopyPlayerIdWithOTPCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetRecord("restrictOTPInput", RestrictOTPInput.Read))));

    public void ResetSession() => session.Debug("ResetSession").Call("resetSession");
    public string? GetRegion() => session.Debug("GetRegion").Ask<string>("getRegion");
    public string? GetPlayerID() => session.Debug("GetPlayerID").Ask<string>("getPlayerId");
    public string? GetGameToken() => session.Debug("GetGameToken").Ask<string>("getGameToken");
    public string? GetChannelID(int channelCode)
        => session.Debug($"GetChannelID. channel:{channelCode}").Ask<string>("getChannelId", channelCode);
    public bool HasChannelAccount(int channelCode) => session.Ask<bool>("hasChannelAccount", channelCode);
    public string? GetCountryCode() => session.Debug("GetCountryCode").Ask<string>("getCountryCode");
    public string? GetJoinedCountryCode() => session.Debug("GetJoinedCountryCode").Ask<string>("getJoinedCountryCode");
    public string? GetIPAddress() => session.Debug("GetIPAddress").Ask<string>("getIPAddress");
    public void SetWorld(string? worldId) => session.Debug($"SetWorld worldId:{worldId}").Call("setWorld", worldId);
    public string? GetWorld() => session.Debug("GetWorld").Ask<string>("getWorld");
    public void RemoveWorld() => session.Debug("RemoveWorld").Call("removeWorld");
    public string? GetConnectedChannelsByAuthServer()
        => session.Debug("GetConnectedChannelsByAuthServer").Ask<string>("getConnectedChannelsByAuthServer");

    /// <summary>Returns a cipher with a key from the SDK. The SDK may choose another type than `cipherType`.</summary>
    public Cipher? GetCipherData(CipherType cipherType)
    {
        if (session.Debug($"GetCipherData cipherType:{cipherType}").Ask<string>("getCipherData", (int)cipherType) is not { } text)
            return null;
        var data = new CallbackMessage(text);
        return new((CipherType)data.GetInt("cipherTypeNum"), data.GetString("secretKey"), data.GetString("aesInitialVector"));
    }
}
