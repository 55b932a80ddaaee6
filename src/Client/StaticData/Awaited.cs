namespace Larkfield;

// What the static data calls of the hub, the popups and the address builder, which are being built elsewhere.
// Each goes when the real one arrives.

public partial class MainDataManager
{
    /// Types that scripts may use, in the order they came.
    internal static readonly List<Type> ScriptTypes = [];

    public static void RegisterLUAType<T>() => RegisterLUAType(typeof(T));
    public static void RegisterLUAType(Type t) => ScriptTypes.Add(t);

    /// Whether the caller must stop. Shows the error.
    public bool IsError(APIError? error)
    {
        if (error != null)
            Log.Warning($"{error.ErrorCode} {error.ErrorMsg}");
        return error != null;
    }

    /// Tells that the connection is over, and leads back to the title.
    public void DisconnectPopup(string? text) => Log.Warning(text ?? "");

    /// Calls the action each time the window of `timeKey` opens.
    public void AddOnTimeAction(string timeKey, Action action) => OnTimeActions.Add((timeKey, action));
    internal readonly List<(string Key, Action Action)> OnTimeActions = [];
}

public partial class LoadingIndicatorController : Component
{
    public static LoadingIndicatorController? s_instance;

    public void HiddenIfNotCheckNetworkText() => Object.SetActive(false);
}

public partial class PopupManager
{
    /// Queues a notice that content has opened.
    public static Action<string, string, Action?> ShowContentsOpen = (popup, msg, onOpen) => Log.Info($"{popup}: {msg}");
}

public static partial class UrlManager
{
    public static string GetURLResourceSQLite(string fileName, bool isRelease)
    {
        var url = $"{VLAssetBundleManager.DefaultBaseURL}/resource/{fileName}";
        Log.Info("GetURLResourceSQLite: " + url);
        return url;
    }
}
