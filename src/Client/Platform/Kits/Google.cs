using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

public sealed record GoogleProfile(string? PlayerID, string? GoogleID, string? Nickname, string? ProfileImageUrl)
{
    internal static GoogleProfile Read(Dictionary<string, JsonElement> m)
        => new(m.GetString("playerId"), m.GetString("googleId"), m.GetString("nickname"), m.GetString("profileImageUrl"));

    public override string ToString()
        => $"[GoogleProfile] PlayerId({PlayerID}), GoogleId({GoogleID}), Nickname({Nickname}), ProfileImageUrl({ProfileImageUrl})";
}

public static class Google
{
    public delegate void AuthenticateDelegate(Result? result);
    public delegate void RequestMyProfileDelegate(Result? result, GoogleProfile? profile);
    public delegate void RequestFriendsDelegate(Result? result, List<GoogleProfile>? appFriendProfileList,
        List<GoogleProfile>? nonAppFriendProfileList);

    public const int CHANNEL_CODE = 5;
    public const string VERSION = "1.1.0.4000";

    static readonly Kit google = new("Google", VERSION);

    public static void SetAddPlusScope(bool add) => google.Debug("SetAddPlusScope").Call("setAddPlusScope", add);
    public static bool GetAddPlusScope() => google.Debug("GetAddPlusScope").Ask<bool>("getAddPlusScope");

    public static void Authenticate(AuthenticateDelegate? callback)
        => google.Debug("Authenticate").Call("authenticate",
            google.Reply("AuthenticateCalblack: ", callback, (c, m) => c(m.GetResult())));

    public static void RequestMyProfile(RequestMyProfileDelegate? callback)
        => google.Debug("RequestMyProfile").Call("requestMyProfile", google.Reply("RequestMyProfileCalblack: ", callback,
            (c, m) => c(m.GetResult(), m.GetRecord("googleProfile", GoogleProfile.Read))));

    public static void RequestFriends(RequestFriendsDelegate? callback)
        => google.Debug("RequestFriends").Call("requestFriends", google.Reply("RequestFriendsCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetList("appFriendProfileList", GoogleProfile.Read),
                m.GetList("nonAppFriendProfileList", GoogleProfile.Read))));
}
