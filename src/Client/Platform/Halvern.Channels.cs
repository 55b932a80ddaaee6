using HalvernS;

namespace Larkfield;

// Links the player's account to services with which he can sign in, such as Google, and unlinks it again.
public partial class Halvern
{
    /// <summary>Links a sign-in channel. `onRefused` runs if the player declines in the channel's own dialog. Screens
    /// that have nothing to undo can omit it.</summary>
    public void ConnectToChannel(CHANNEL channel, Action<RESULT, int>? callback, Action? onRefused = null)
    {
        if (!OptionController.ChannelEnabled)
        {
            callback?.Invoke(RESULT.DISABLED, 0);
            return;
        }
        if (nSession == null)
            return;
        if (LoadingIndicatorController.s_instance.Alive())
            LoadingIndicatorController.s_instance.Show(L.T("잠시 기다려주세요.")!);
        KeepConnected(true);
        nSession.ConnectToChannel(GetChannelCode(channel), (result, options) =>
        {
            KeepConnected(false);
            if (LoadingIndicatorController.s_instance.Alive())
                LoadingIndicatorController.s_instance.Hidden();
            Connected(channel, result ?? new(Result.HALVERNS_DOMAIN, Result.UNKNOWN, "No result"), options, callback, onRefused);
        });
    }

    // Sets whether the game stays connected to its server in the background. It must while the sign-in page of an
    // account provider, such as Google, covers the game.
    static void KeepConnected(bool on)
    {
        if (MainDataManager.instance.Alive())
            MainDataManager.instance.SetIsBackroundSendPing(on);
    }

    void Connected(CHANNEL channel, Result result, List<ChannelConnectOption>? options, Action<RESULT, int>? callback,
        Action? onRefused)
    {
        var outcome = result.Code switch
        {
            Result.SUCCESS => RESULT.COMPLETE,
            Result.CONNECT_CHANNEL_OPTION_CHANNEL_CONNECTION_MODIFIED => RESULT.CONNECTION_MODIFIED,
            Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID => RESULT.USED_CHANNELID,
            Result.CONNECT_CHANNEL_OPTION_NEW_CHANNELID => RESULT.NEW_CHANNELID,
            _ => RESULT.FAILED,
        };
        if (result.Code == Result.NOT_AUTHENTICATED)
        {
            onRefused?.Invoke();
            return;
        }
        if (outcome == RESULT.COMPLETE)
        {
            SendLinkLog(channel, "");
            isGuestMode = false;
        }
        else if (outcome == RESULT.FAILED)
        {
            EngineLog.Info($"[Halvern] ConnectToChannel {result.Message} {result.Code}");
        }
        else
        {
            nChannelConnectOption = options;
        }
        callback?.Invoke(outcome, result.Code);
    }

    static void SendLinkLog(CHANNEL channel, string playerBefore)
        => VLLogUtil.SendLogToHalvern(1, 29, null, new Dictionary<string, object?>
        {
            ["Now"] = VLLogUtil.GetDateTime(), ["LinkType"] = channel.ToString(), ["BefPid"] = playerBefore,
        });

    ChannelConnectOption? FindOption(ChannelConnectOptionType type) => nChannelConnectOption?.FindLast(o => o.Type == type);

    /// <summary>Answers what the SDK asks after an attempt to link an account, such as whether to load the game saved
    /// there. `callback` receives whether this has succeeded.</summary>
    public void SelectChannelConnectOption(ChannelConnectOptionType channelConnectOptionType, Action<bool>? callback)
    {
        if (FindOption(channelConnectOptionType) is not { } option || nSession == null)
        {
            callback?.Invoke(false);
            return;
        }
        var before = nPlayerId;
        nSession.SelectChannelConnectOption(option, result =>
        {
            if (option.Type != ChannelConnectOptionType.Cancel)
                SendLinkLog(GetChannelCode(option.ChannelCode), before);
            callback?.Invoke(result?.IsSuccess() == true);
        });
    }

    /// <summary>Returns the id of the player whose saved game is used after this choice. There is a choice if the
    /// account to link already belongs to another player.</summary>
    public string GetSelectChannelOptionPID(ChannelConnectOptionType channelConnectOptionType)
        => FindOption(channelConnectOptionType)?.PlayerID ?? "";

    /// <summary>Unlinks the player's account from a sign-in channel, such as Google. Does nothing while an earlier
    /// request is still open.</summary>
    public void DisconnectFromChannel(CHANNEL channel, Action<Result?>? callback)
    {
        if (nSession == null || isDisconnecting)
            return;
        isDisconnecting = true;
        nSession.DisconnectFromChannel(GetChannelCode(channel), result =>
        {
            isDisconnecting = false;
            callback?.Invoke(result);
        });
    }

    /// <summary>Unlinks the Google account. Called by name from the platform's native code.</summary>
    public void DisconnectGoogle() => DisconnectFromChannel(CHANNEL.GOOGLEPLUS, _ => ChannelDisconnectEvent?.Invoke());

    /// <summary>Whether the player has ever signed in to this kind of account on this device.</summary>
    public bool HasChannelAccount(CHANNEL channel) => nSession?.HasChannelAccount(GetChannelCode(channel)) == true;

    public bool isConnectedChannel(CHANNEL channel)
    {
        var id = nSession?.GetChannelID(GetChannelCode(channel));
        return id != null && (channel != CHANNEL.GAMECENTER || GameCenter.IsAuthenticated() && GameCenter.PlayerID() == id);
    }
}
