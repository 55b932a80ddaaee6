using HalvernS.Internal;
using Larkfield;

namespace HalvernS;

/// <summary>Parses the replies of the sign-in service `GameCenter`. Each method registers a callback for one kind of
/// reply, and returns its number for the SDK.</summary>
[UnusedHere]
public static class GameCenterCallback
{
    public static int SetAuthenticateCallback(GameCenter.AuthenticateDelegate? callback)
        => Add("AuthenticateCallback", callback, (c, m) => c(m.GetResult()));

    public static int SetRequestMyProfileCallback(GameCenter.RequestMyProfileDelegate? callback)
        => Add("RequestMyProfileCallback", callback,
            (c, m) => c(m.GetResult(), m.GetRecord("gameCeterProfile", GameCenterProfile.Read)));

    public static int SetRequestFriendsCallback(GameCenter.RequestFriendsDelegate? callback)
        => Add("RequestFriendsCallback", callback, (c, m) => c(m.GetResult(),
            m.GetList("appFriendProfileList", GameCenterProfile.Read), m.GetList("nonAppFriendProfileList",
                GameCenterProfile.Read)));

    public static int SetObserveAuthStatusCallback(GameCenter.ObserveAuthStatusDelegate? callback)
        => Add("ObserveAuthStatusCallback", callback, (c, m) => c((GameCenterAuthStatus)m.GetInt("authStatus")));

    public static int SetLoadProfileImageCallback(GameCenterProfile.LoadProfileImageDelegate? callback)
        => Add("LoadProfileImageCallback", callback, (c, m) => c(m.GetResult(), ReadImage(m)));

    public static int SetLoadProfileThumbnailImageCallback(GameCenterProfile.LoadProfileThumbnailImageDelegate? callback)
        => Add("LoadProfileThumbnailImageCallback", callback, (c, m) => c(m.GetResult(), ReadImage(m)));

    static int Add<C>(string title, C? callback, Action<C, CallbackMessage> deliver) where C : Delegate
        => callback == null ? 0 : CallbackManager.AddHandler(message =>
        {
            Log.Debug($"[GameCenterCallback] {title}: {message}");
            deliver(callback, message);
        });

    // Loads the image that the SDK has saved in the cache folder. Rejects file names that contain a path, because they
    // could point outside that folder.
    static Texture? ReadImage(CallbackMessage message)
    {
        if (message.GetString("imageFileName") is not { Length: > 0 } name || name != Path.GetFileName(name))
            return null;
        var path = Path.Combine(Platform.CacheFolder, name);
        if (!File.Exists(path))
            return null;
        try
        {
            var image = Pictures.Read(name, File.ReadAllBytes(path));
            Log.Debug("Texture load success!");
            return image;
        }
        catch (Exception e) when (e is InvalidDataException or IOException)
        {
            EngineLog.Warning($"{name}: {e.Message}");
            return new(name, Math.Clamp(message.GetInt("imageWidth"), 1, 4096),
                Math.Clamp(message.GetInt("imageHeight"), 1, 4096), TextureFormat.Color);
        }
    }
}
