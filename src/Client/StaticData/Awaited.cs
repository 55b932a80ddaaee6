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

// State managers

public partial class MainDataManager
{
    internal static ItemDataManager? itemData;
    internal static UserInfoDataManager? userInfoData;
    internal static PvpDataManager? pvpData;

    public static ItemDataManager? getItemDataManager() => itemData;
    public static UserInfoDataManager? getUserInfoDataManager() => userInfoData;
    public static PvpDataManager? getPvpDataManager() => pvpData;
}

public partial class ItemDataManager
{
    internal Func<int, int> CountInBag = idx => 0;

    public rk.UserItem? getUserItemInfo(long item_seq) => null;
    public int getUserItemCountByInvenType(int item_idx, string inven_type) => CountInBag(item_idx);
}

public partial class UserInfoDataManager
{
    internal rk.UserInfo? userInfo;
    internal readonly Dictionary<string, rk.UserResource> resources = [];

    public rk.UserInfo? getUserInfo() => userInfo;
    public rk.UserResource getUserResource(string? type) => resources.GetValueOrDefault(type ?? "") ?? new();
}

public partial class PvpDataManager
{
    internal readonly List<string> Fired = [];

    public void Fire(string eventName) => Fired.Add(eventName);
}

/// Names, descriptions and icons of currencies.
public static partial class CostUtil
{
    static rk.UserResourceType? Row(string? type)
        => MainDataProvider.getUserResourceTypeProvider()?.getInfo(type == "HERO_EXP" ? "EXP" : type);

    public static string getCostTypeName(string? type) => L.T(Row(type)?.RESOURCE_NAME) ?? (type == "HERO_EXP" ? "EXP" : type ?? "");
    public static string getCostDesc(string? type) => L.T(Row(type)?.DESC) ?? (type == "HERO_EXP" ? "EXP" : type ?? "");
    public static string getCostSprite(string? type) => Row(type)?.SPRITE_NAME ?? "";
}
