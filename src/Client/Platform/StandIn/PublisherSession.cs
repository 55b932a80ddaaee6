using System.Globalization;
using System.Security.Cryptography;
using System.Text.Json.Nodes;
using HalvernS;

namespace Larkfield;

/// <summary>Simulates the player's account. A new player gets a guest account. Once a channel is linked to it, signing
/// in with that channel returns the same player.</summary>
sealed class PublisherSession
{
    static PublisherState State => PublisherSdk.State;

    int channelListener;
    string? token;

    /// <summary>Raised when the player has signed in or chosen a world.</summary>
    public event Action? Changed;

    public bool hvg_session_createSession(string receiver)
    {
        PublisherSdk.Listen(receiver);
        return (int?)Answers.Take(nameof(hvg_session_createSession))?["code"] is null or 0;
    }

    public void hvg_session_setChannelSignIn(int handler) => channelListener = handler;

    public void hvg_session_signIn(int handler) => PublisherSdk.Answer(handler, () =>
    {
        if (State.playerId == null)
        {
            State.playerId = LoginToken.NewPlayerId(State);
            if (!State.Save())
            {
                // Without the saved key, nobody could ever play this player's hero again.
                State.playerId = null;
                return new(Result.SERVICE, "The new account can't be saved");
            }
        }
        token = LoginToken.Next(State);
        foreach (var (code, account) in State.channels)
            if (account.playerId == State.playerId)
                TellChannelSignIn(code);
        Changed?.Invoke();
        return Reply.Done;
    });

    void TellChannelSignIn(int code) => PublisherSdk.Send(channelListener, Reply.With(("channelCode", code)));

    /// <summary>Whether the player has linked an account of this channel on this device. A channel is a login provider,
    /// such as Google.</summary>
    public bool hvg_session_hasChannelAccount(int channelCode)
        => State.channels.ContainsKey(channelCode) || Answers.IsScripted(nameof(hvg_session_connectToChannel));

    public void hvg_session_connectToChannel(int channelCode, int handler)
    {
        var scripted = Answers.Take(nameof(hvg_session_connectToChannel));
        var reply = Connect(channelCode, (int?)scripted?["code"]);
        PublisherSdk.Send(handler, (string?)scripted?["message"] is { } message ? reply with { Message = message }
            : reply, scripted);
    }

    // Links the player to his account at a login provider, such as Google. If that account already belongs to another
    // player, the player must choose between the two.
    Reply Connect(int channelCode, int? scripted)
    {
        if (State.playerId == null)
            return new(Result.NOT_AUTHENTICATED, "Sign in first");
        if (!State.channels.TryGetValue(channelCode, out var account))
            State.channels[channelCode] = account = new()
            {
                channelId = $"{channelCode}{RandomNumberGenerator.GetInt32(100_000_000, 1_000_000_000)}"
            };
        var code = scripted ?? (account.playerId == null || account.playerId == State.playerId
            ? 0 : Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID);
        var choice = code switch
        {
            Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID => ChannelConnectOptionType.LoadChannelConnection,
            Result.CONNECT_CHANNEL_OPTION_NEW_CHANNELID => ChannelConnectOptionType.CreateChannelConnection,
            Result.CONNECT_CHANNEL_OPTION_CHANNEL_CONNECTION_MODIFIED => ChannelConnectOptionType.UpdateChannelConnection,
            _ => ChannelConnectOptionType.Cancel,
        };
        if (code == 0)
        {
            account.playerId = State.playerId;
            TellChannelSignIn(channelCode);
        }
        State.Save();
        if (choice == ChannelConnectOptionType.Cancel)
            return code == 0 ? Reply.Done : new(code, "The channel refused");
        var other = account.playerId != null && account.playerId != State.playerId ? account.playerId : LoginToken.NewPlayerId(State);
        var options = new JsonArray(Option(choice, other), Option(ChannelConnectOptionType.Cancel, State.playerId));
        return new(code, "Choose what becomes of the account", new() { ["channelConnectOptionList"] = options });

        JsonObject Option(ChannelConnectOptionType type, string player) => new()
        {
            ["type"] = (int)type, ["playerId"] = player, ["channelCode"] = channelCode, ["channelId"] = account.channelId,
            ["region"] = "KR",
        };
    }

    public void hvg_session_selectChannelConnectOption(int type, int channelCode, string playerId, string channelId,
        string region, int handler) => PublisherSdk.Answer(handler, () =>
    {
        if (type == (int)ChannelConnectOptionType.Cancel)
            return Reply.Done;
        State.channels[channelCode] = new() { channelId = channelId, playerId = playerId };
        State.playerId = playerId;
        token = LoginToken.Next(State);   // This also saves the changes above.
        TellChannelSignIn(channelCode);
        Changed?.Invoke();
        return Reply.Done;
    });

    public void hvg_session_disconnectFromChannel(int channelCode, int handler) => PublisherSdk.Answer(handler, () =>
    {
        if (!IsLinked(channelCode))
            return new(Result.INVALID_PARAM, "This channel isn't linked");
        State.channels[channelCode].playerId = null;
        State.Save();
        return Reply.Done;
    });

    // The one-time password that was issued last. The simulated publisher accepts no other.

    string? password;
    int wrongPasswords;

    public void hvg_session_issueOTP(int handler) => PublisherSdk.Answer(handler, () =>
    {
        password = RandomNumberGenerator.GetInt32(0, 100_000_000).ToString("D8", CultureInfo.InvariantCulture);
        wrongPasswords = 0;
        return Reply.With(("otp", password), ("otpAuthenticationHistoryList", new JsonArray()));
    });

    public void hvg_session_requestOTPInfo(string otp, int handler)
        => PublisherSdk.Answer(handler, () => otp != password ? WrongPassword() : Reply.With(("otpInfo", new JsonObject
        {
            ["otp"] = otp, ["playerId"] = State.playerId, ["region"] = "KR", ["otpAuthenticationHistoryList"] = new JsonArray()
        })));

    public void hvg_session_copyPlayerIdWithOTP(string otp, int handler) => PublisherSdk.Answer(handler, () =>
    {
        if (otp != password)
            return WrongPassword();
        password = null;
        return Reply.Done;
    });

    Reply WrongPassword()
        => new(++wrongPasswords < 5 ? Result.OTP_IS_NOT_VALID : Result.OTP_INPUT_RESTRICT, "Wrong password", new()
        {
            ["restrictOTPInput"] = new JsonObject
            {
                ["failCount"] = wrongPasswords, ["retryDateTime"] = Clock.Now.AddMinutes(10).ToString("yyyy-MM-dd HH:mm:ss")
            },
        });

    public void hvg_session_resetSession()
    {
        State.playerId = token = null;
        State.Save();
    }

    public string hvg_session_getRegion() => "KR";

    /// <summary>The player's id. Available before the player signs in, because the check whether the player may enter
    /// during maintenance needs it.</summary>
    public string? hvg_session_getPlayerId() => State.playerId;

    public string? hvg_session_getGameToken() => token;
    public string? hvg_session_getChannelId(int channelCode)
        => IsLinked(channelCode) ? State.channels[channelCode].channelId : null;
    public string hvg_session_getCountryCode() => "KR";
    public string hvg_session_getJoinedCountryCode() => "KR";
    public string hvg_session_getIPAddress() => "127.0.0.1";
    public string? hvg_session_getWorld() => State.world;
    public void hvg_session_setWorld(string? worldId) => SetWorld(worldId);
    public void hvg_session_removeWorld() => SetWorld(null);

    public string hvg_session_getConnectedChannelsByAuthServer()
        => new JsonArray([.. State.channels.Keys.Where(IsLinked).Order().Select(code => (JsonNode)code)]).ToJsonString();

    /// <summary>Returns the key with which the publisher's SDK encrypts texts for the game. It is created at each start
    /// and kept only in memory.</summary>
    public string hvg_session_getCipherData(int type) => new JsonObject
    {
        ["cipherTypeNum"] = type, ["secretKey"] = Convert.ToBase64String(PublisherCipher.Key),
        ["aesInitialVector"] = Convert.ToBase64String(PublisherCipher.Vector),
    }.ToJsonString();

    static bool IsLinked(int channelCode)
        => State.playerId != null && State.channels.TryGetValue(channelCode, out var account)
            && account.playerId == State.playerId;

    // Stores the world that the player logs in to and creates a token for it. The game calls this only before a login.
    void SetWorld(string? worldId)
    {
        State.world = worldId;
        if (token == null)
            State.Save();
        else
            token = LoginToken.Next(State);   // also saves `State`
        Changed?.Invoke();
    }
}
