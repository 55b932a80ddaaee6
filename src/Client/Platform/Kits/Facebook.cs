using HalvernS.Internal;
using Larkfield;

namespace HalvernS;

public sealed class FacebookProfile(string? playerId, string? facebookId, string? name)
{
    public string? PlayerID => playerId;
    public string? FacebookID => facebookId;
    public string? Name => name;
    public string? ProfileImageURL => GetProfileImageURL(false);
    public string? ProfileThumbnailImageURL => GetProfileImageURL(true);

    public string? GetProfileImageURL(bool isThumbnail)
        => facebookId == null ? null
            : $"{ServiceKeys.Current.facebookGraphUrl}/{facebookId}/picture?type={(isThumbnail ? "small" : "large")}";

    public override string ToString() => $"[FacebookProfile] PlayerId({playerId}), FacebookId({facebookId}), Name({name})";
}

/// <summary>The social network. Most of its functions are deprecated and immediately return an error.</summary>
public static class Facebook
{
    public delegate void RequestMyProfileDelegate(Result? result, FacebookProfile profile);
    public delegate void RequestFriendsDelegate(Result? result, List<FacebookProfile> friends);
    public delegate void InviteFriendsDelegate(Result? result, List<string> facebookIdList);
    public delegate void RequestInvitersDelegate(Result? result, List<FacebookProfile> inviters);
    public delegate void DeleteInvitersDelegate(Result? result);
    public delegate void PostPhotoDelegate(Result? result);
    public delegate void PostStatusUpdateDelegate(Result? result);
    public delegate void RequestProfilesDelegate(Result? result, Dictionary<string, string?>? profiles);

    public const int CHANNEL_CODE = 1;

    /// <summary>The object that signs in to the social network. It survives scene changes.</summary>
    internal static HVFacebookObject? facebookObject;

    static Result Deprecated => new(Result.HALVERNS_DOMAIN, Result.NOT_SUPPORTED, "deprecated at 1.1.0");

    public static void RequestMyProfile(RequestMyProfileDelegate? callback)
        => Say("RequestMyProfile", () => callback?.Invoke(Deprecated, new("", "", "")));
    public static void RequestFriends(RequestFriendsDelegate? callback)
        => Say("RequestFriends", () => callback?.Invoke(Deprecated, []));
    public static void InviteFriends(string message, string title, InviteFriendsDelegate? callback)
        => Say($"InviteFriends message:{message}, title:{title}", () => callback?.Invoke(Deprecated, []));
    public static void RequestInviters(RequestInvitersDelegate? callback)
        => Say("RequestInviters", () => callback?.Invoke(Deprecated, []));
    public static void DeleteInviters(List<string> facebookIdList, DeleteInvitersDelegate? callback)
        => Say("DeleteInviters", () => callback?.Invoke(Deprecated));
    public static void PostPhoto(string message, Texture? texture, PostPhotoDelegate? callback)
        => Say($"PostPhoto [message:{message}]", () => callback?.Invoke(Deprecated));

    public static void PostStatusUpdate(string message, string name, string picture, string link, string caption,
        string description, PostStatusUpdateDelegate? callback)
        => Say("PostStatusUpdate", () => callback?.Invoke(Deprecated));

    public static void PostStatusUpdate(string name, string picture, string link, string caption, string description,
        Dictionary<string, string>? extras, PostStatusUpdateDelegate? callback)
        => Say("PostStatusUpdate", () => callback?.Invoke(Deprecated));

    public static void AddPermissions(List<string> permissions)
        => Say("AddPermissions", () => Say("deprecated at 1.1.0", () => { }));

    public static void RequestProfiles(List<string>? profiles, RequestProfilesDelegate? callback) => Say("RequestProfiles", () =>
    {
        if (facebookObject.Alive())
            facebookObject.RequestProfiles(profiles, callback);
        else
            Log.Debug("[Facebook] Not Initialized");
    });

    static void Say(string line, Action action)
    {
        Log.Debug("[Facebook] " + line);
        action();
    }

    /// <summary>Creates `facebookObject` if it doesn't exist. Returns true if it was created; the caller must then
    /// initialize it.</summary>
    public static bool CreateGameObject()
    {
        Log.Debug("[Facebook] CreateGameObject");
        if (facebookObject.Alive())
            return false;
        facebookObject = World.FindComponent<HVFacebookObject>();
        if (facebookObject.Alive())
            return false;
        Log.Debug("[Facebook] Create HVFBGameObject");
        facebookObject = new SceneObject("HVFBGameObject").AddComponent<HVFacebookObject>();
        World.Keep(facebookObject.Object);
        return true;
    }
}

/// <summary>The SDK's class for the social network. Receives the results of signing in and out.</summary>
public sealed class FacebookKit
{
    readonly Kit facebook = new("Facebook");
    readonly NativeClass? instance;

    public FacebookKit() => instance = facebook.Native?.CallForObject("getInstance");

    public string VERSION => facebook.VERSION;

    public void OnAutoSignIn(string param) => instance?.Call("onAutoSignIn", param);
    public void OnSignIn(string param) => instance?.Call("onSignIn", param);
    public void OnSignOut(string param) => instance?.Call("onSignOut", param);

    public void RequestProfiles(List<string> profiles, Facebook.RequestProfilesDelegate? callback)
        => instance?.Call("requestProfiles", Utils.ToJson(profiles), facebook.Reply("RequestProfilesCallback: ", callback,
            (c, m) =>
                c(m.GetResult(),
                    m.GetDictionary("profiles")?.ToDictionary(p => p.Key, p => DicExtension.AsText(p.Value)))));
}
