using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

public enum GameCenterAuthStatus { Signed, Changed, Logout }

public sealed record GameCenterProfile(string? PlayerID, string? GameCenterID, string? Nickname)
{
    public delegate void LoadProfileImageDelegate(Result? result, Texture? image);
    public delegate void LoadProfileThumbnailImageDelegate(Result? result, Texture? image);

    public void LoadProfileImage(LoadProfileImageDelegate? callback)
        => GameCenter.Refuse("GameCenterProfile", "LoadProfileImage",
            () => callback?.Invoke(GameCenter.NotSupported, null));
    public void LoadProfileThumbnailImage(LoadProfileThumbnailImageDelegate? callback)
        => GameCenter.Refuse("GameCenterProfile", "LoadProfileThumbnailImage",
            () => callback?.Invoke(GameCenter.NotSupported, null));

    internal static GameCenterProfile Read(Dictionary<string, JsonElement> m)
        => new(m.GetString("playerId"), m.GetString("gameCenterId"), m.GetString("nickname"));

    public override string ToString()
        => $"[GameCenterProfile] PlayerId({PlayerID}), GameCenterId({GameCenterID}), nickname({Nickname})";
}

/// <summary>A sign-in service for other platforms. Here every request immediately returns "not supported".</summary>
public static class GameCenter
{
    public delegate void AuthenticateDelegate(Result? result);
    public delegate void RequestMyProfileDelegate(Result? result, GameCenterProfile? profile);
    public delegate void RequestFriendsDelegate(Result? result, List<GameCenterProfile>? appFriendProfileList,
        List<GameCenterProfile>? nonAppFriendProfileList);
    public delegate void ObserveAuthStatusDelegate(GameCenterAuthStatus status);

    public const int CHANNEL_CODE = 6;
    public const string VERSION = "1.1.0.4000";

    static readonly Kit gameCenter = new("GameCenter", VERSION);

    internal static Result NotSupported => new(Result.HALVERNS_DOMAIN, Result.NOT_SUPPORTED, "Not supported channel");

    public static void RequestMyProfile(RequestMyProfileDelegate? callback)
        => Refuse("RequestMyProfile", () => callback?.Invoke(NotSupported, null));
    public static void RequestFriends(RequestFriendsDelegate? callback)
        => Refuse("RequestFriends", () => callback?.Invoke(NotSupported, null, null));
    public static void Authenticate(AuthenticateDelegate? callback)
        => Refuse("Authenticate", () => callback?.Invoke(NotSupported));
    public static void ObserveAuthStatus(ObserveAuthStatusDelegate? callback)
        => Refuse("ObserveAuthStatus", () => callback?.Invoke(GameCenterAuthStatus.Logout));
    public static void OpenGameCenterApp() => Refuse("OpenGameCenterApp");
    public static void ShowAuthenticationTryAlertView() => Refuse("ShowAuthenticationTryAlertView");
    public static void SetIntervalTryAlertView(float interval)
        => Refuse(FormattableString.Invariant($"SetIntervalTryAlertView{interval}"));
    public static void SetEnableAuthenticationView(bool enable) => Refuse("SetEnableAuthenticationView");

    public static bool IsAuthenticated()
    {
        Refuse("IsAuthenticated");
        return false;
    }

    public static string? PlayerID()
    {
        Refuse("PlayerID");
        return null;
    }

    static void Refuse(string operation, Action? answer = null) => Refuse("GameCenter", operation, answer);

    internal static void Refuse(string title, string operation, Action? answer)
    {
        Log.Debug($"[{title}] {operation}");
        if (!gameCenter.IsThere)
            return;
        Log.Debug("[GameCenterAndroid] not supported API");
        answer?.Invoke();
    }
}
