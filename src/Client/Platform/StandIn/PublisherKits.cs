using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Larkfield;

// Simulations of smaller parts of the publisher's SDK, such as its logs.

sealed class PublisherKits
{
    public bool containsKit(string className) => NativeClass.Exists(className);
}

sealed class PublisherLogs
{
    public void hvg_log_sendGameLog(int logId, int detailId, string? pcSeq, string? data)
        => ServiceLog.Write("publisher", "gameLog", ("logId", logId), ("detailId", detailId), ("pcSeq", pcSeq),
            ("data", ServiceLog.Json(data)));
}

/// <summary>Provides the fields that all log entries share, such as the player's id and country. Notifies the game when
/// they change.</summary>
sealed class PublisherCommonLog
{
    readonly PublisherSession session;
    int listener;

    public readonly string VERSION = "1.0.0.4000";

    public PublisherCommonLog(PublisherSession session)
    {
        this.session = session;
        session.Changed += () => PublisherSdk.Send(listener, Reply.Done);
    }

    public void hvg_commonLog_setCommonLogUpdateEventDelegate(int handler) => listener = handler;
    public void hvg_commonLog_getElements(int handler)
        => PublisherSdk.Answer(handler, () => Reply.With(("elements", Elements())));

    string Elements() => HalvernS.Internal.Utils.ToJson(new JsonObject
    {
        ["I_CountryCD"] = session.hvg_session_getCountryCode(), ["I_PID"] = session.hvg_session_getPlayerId()
            ?? "", ["I_World"] = PublisherSdk.State.world ?? "",
        ["I_Region"] = session.hvg_session_getRegion(),
        ["I_JoinedCountryCode"] = session.hvg_session_getJoinedCountryCode(), ["I_OS"] = "1",
        ["I_DeviceModel"] = Platform.DeviceModel, ["I_LanguageCD"] = "ko_KR",
        ["I_SDKVersion"] = HalvernS.Configuration.GetSDKVersion(),
        ["I_GameCode"] = HalvernS.Configuration.GetGameCode(), ["I_HVMarket"] = HalvernS.Configuration.GetMarket(),
    })!;
}

/// <summary>Replaces the part of the publisher's SDK that reports deep links and rewards. Does nothing, because a
/// desktop program receives neither.</summary>
sealed class PublisherAppEvents
{
    public void hvg_appEvents_setDeepLinkDelegate(int handler) { }
    public void hvg_appEvents_setRewardDelegate(int handler) { }
}

sealed class PublisherProfile
{
    // `PublisherState.tags` keeps the tag that the game gives to the player's account under this key, and the tag of
    // each character under the character's id.
    const string Player = "";

    public readonly string VERSION = "1.0.0.4000";

    public void hvg_profile_setCharacterID(string? characterId)
    {
        PublisherSdk.State.characterId = characterId;
        PublisherSdk.State.Save();
    }

    public void hvg_profile_setPlayerIDTag(string tag, int handler) => Set(Player, tag, handler);
    public void hvg_profile_setCharacterIDTag(string tag, string characterId, int handler) => Set(characterId, tag, handler);
    public void hvg_profile_requestMyPlayerIDTag(int handler) => Get(Player, handler);
    public void hvg_profile_requestMyCharacterIDTag(string characterId, int handler) => Get(characterId, handler);

    static void Set(string whose, string tag, int handler) => PublisherSdk.Answer(handler, () =>
    {
        PublisherSdk.State.tags[whose] = tag;
        PublisherSdk.State.Save();
        return Reply.Done;
    }, "hvg_profile_setTag");

    static void Get(string whose, int handler) => PublisherSdk.Answer(handler,
        () => Reply.With(("tagList", PublisherSdk.State.tags.TryGetValue(whose, out var tag)
            ? new JsonArray(tag) : new JsonArray())), "hvg_profile_requestMyTag");
}

sealed class PublisherUtil
{
    public string hvg_util_getTimeZone() => Clock.Now.ToString("zzz");
    public string hvg_util_getHVDeviceKey()
        => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(Environment.MachineName)))[..32];
}

/// <summary>Encrypts texts with AES and returns them as Base64. The keys are valid only until the program
/// ends.</summary>
sealed class PublisherCipher
{
    public static readonly byte[] Key = RandomNumberGenerator.GetBytes(16), Vector = RandomNumberGenerator.GetBytes(16);

    public string? hvg_cipher_encrypt(string? text, int type)
    {
        using var aes = Aes.Create();
        aes.Key = Key;
        return text == null ? null : Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(text), Vector));
    }

    public string? hvg_cipher_decrypt(string? text, int type)
    {
        using var aes = Aes.Create();
        aes.Key = Key;
        return text == null ? null : Encoding.UTF8.GetString(aes.DecryptCbc(Convert.FromBase64String(text), Vector));
    }
}

sealed class PublisherGoogle
{
    bool addPlusScope;

    public readonly string VERSION = "1.1.0.4000";

    public void hvg_google_setAddPlusScope(bool add) => addPlusScope = add;
    public bool hvg_google_getAddPlusScope() => addPlusScope;
    public void hvg_google_authenticate(int handler) => PublisherSdk.Answer(handler, () => Reply.Done);
    public void hvg_google_requestFriends(int handler)
        => PublisherSdk.Answer(handler,
            () => Reply.With(("appFriendProfileList", new JsonArray()), ("nonAppFriendProfileList", new JsonArray())));

    public void hvg_google_requestMyProfile(int handler) => PublisherSdk.Answer(handler, () =>
        PublisherSdk.State.channels.TryGetValue(HalvernS.Google.CHANNEL_CODE, out var account)
            ? Reply.With(("googleProfile", new JsonObject
            {
                ["playerId"] = account.playerId, ["googleId"] = account.channelId, ["nickname"] = "종달새", ["profileImageUrl"] = ""
            }))
            : new(HalvernS.Result.NOT_AUTHENTICATED, "No account is linked"));
}

/// <summary>Receives the results of signing in to the social network.</summary>
sealed class PublisherFacebook
{
    public readonly string VERSION = "1.1.1.4000";

    public PublisherFacebook getInstance() => this;
    public void onAutoSignIn(string outcome) => LastOutcome = outcome;
    public void onSignIn(string outcome) => LastOutcome = outcome;
    public void onSignOut(string outcome) => LastOutcome = outcome;

    internal static string? LastOutcome { get; private set; }

    public void requestProfiles(string channelIds, int handler) => PublisherSdk.Answer(handler, () =>
    {
        var profiles = new JsonObject();
        foreach (var id in JsonNode.Parse(channelIds)!.AsArray())
            profiles[(string)id!] = PublisherSdk.State.channels.Values.FirstOrDefault(
                a => a.channelId == (string)id!)?.playerId ?? "";
        return Reply.With(("profiles", profiles));
    });
}

sealed class PublisherNotification
{
    public readonly string VERSION = "1.0.0.4100";

    public int hvg_notification_getNewNotificationCount(string serviceCode) => 0;
}
