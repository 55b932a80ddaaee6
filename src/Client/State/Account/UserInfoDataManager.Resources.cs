using RC;

namespace Larkfield;

// Currencies and other counted resources, and the caps that some of them have.
public partial class UserInfoDataManager
{
    const string OverTitle = "재화 보유 한도 초과";
    const string OverMessage = "[{0}]\n최대 보유 한도를 초과하여, 더이상 획득할 수 없습니다.";
    const string OverHint = "무한의 탑 클리어 보상과 가이드 보상은 초과 획득 가능합니다.\n상점 재화 구입, 길드 자금 기부를 통한 재화 획득은 우편으로 전송됩니다.";
    const string OverOnce = "\n경고는 1회만 노출됩니다.";
    const string OverInTower = "[{0}] 최대 보유 한도를 초과하여도 무한의 탑에서는 획득할 수 있습니다.\n*다른 컨텐츠에서는 획득할 수 없습니다.";

    // Resources for which the player is warned when the cap is reached.
    static readonly string[] capped = ["GEM", "GM1", "GLD", "GTK", "PVP_POINT", "FRP"];

    // The player's resources by their RESOURCE_TYPE, such as "GLD" for gold, in the server's order. Null until they are
    // loaded.
    OrderedDictionary<string, rk.UserResource>? UserResourceDic;

    /// <summary>Returned for resources that the player doesn't have. Shared, so don't change it.</summary>
    public static rk.UserResource EMPTY_RESOURCE { get; } = new();

    /// <summary>Returns the player's amount of a resource. For an unknown type, returns `EMPTY_RESOURCE`, never
    /// null.</summary>
    public rk.UserResource getUserResource(string? type)
        => UserResourceDic != null && UserResourceDic.TryGetValue(type ?? "", out var resource) ? resource : EMPTY_RESOURCE;

    /// <summary>Loads all resources. With `checkMax`, warns the player of each resource that has reached its cap since
    /// the last load.</summary>
    public void loadUserResource(Action? cb, bool checkMax, bool showLoading)
    {
        if (showLoading)
            PopupManager.showLoadingPopup(true);
        user.user_resource_list(Server, (reply, error) =>
        {
            if (showLoading)
                PopupManager.showLoadingPopup(MainDataManager.IsLoading());
            if (error != null && MainDataManager.instance.OrNull()?.isLoadingUser != true)
                Log.Error($"The resources can't be loaded: {error.ErrorCode} {error.ErrorMsg}");
            else
                OnReply<user.user_resource_list_res>(r => Take(r.list ?? [], checkMax, cb))(reply, error);
        });
    }

    void Take(rk.UserResource[] list, bool checkMax, Action? cb)
    {
        var before = UserResourceDic;
        UserResourceDic = [];
        var over = new List<rk.UserResource>();
        foreach (var resource in list)
        {
            var code = resource.RESOURCE_TYPE ?? "";
            if (checkMax && before != null && before.TryGetValue(code, out var old) && old.IS_OVER == "N"
                && resource.IS_OVER == "Y")
                over.Add(resource);
            UserResourceDic[code] = resource;
        }
        if (over.Count > 0)
            checkUserResourceMaxByList(over);
        onResourceUpdate.Raise();
        cb?.Invoke();
    }

    /// <summary>Updates how much the player owns of one resource, such as gold. `data` is a `UserResource` as
    /// JSON.</summary>
    public void UpdateUserResource(string? data)
    {
        if (VLJson.ToObject<rk.UserResource?>(data ?? "") is not { RESOURCE_TYPE: { } code } resource)
            return;
        (UserResourceDic ??= [])[code] = resource;
        onResourceUpdate.Raise();
        var changed = code switch
        {
            "GLD" => onResourceGLDUpdate,
            "GEM" => onResourceGEMUpdate,
            "GTK" => onResourceGTKUpdate,
            "TKA" => onResourceTKAUpdate,
            "TKB" => onResourceTKBUpdate,
            "TKQ" => onResourceTKQUpdate,
            "DTK" => onResourceDTKUpdate,
            "RTK" => onResourceRTKUpdate,
            _ => code.StartsWith("INV", StringComparison.Ordinal) ? onResourceINVUpdate : null,
        };
        changed.Raise();
    }

    /// <summary>Whether the player has enough of the resource that the product costs. Always true if the product isn't
    /// paid with a resource.</summary>
    public bool checkBuyResource(rk.Product prd)
        => MainDataProvider.getUserResourceTypeProvider()?.isUserResource(prd.PAYMENT_TYPE) != true
            || getUserResource(prd.PAYMENT_TYPE).ALL_AMT >= prd.PAYMENT_VALUE;

    // --- Resources that have reached their maximum amount

    /// <summary>Shows a popup that names the player's currencies and points that have reached their maximum.</summary>
    public void checkUserResourceMax()
    {
        if (NamesOver(UserResourceDic?.Values) is not { } names)
            return;
        if (PopupManager.showPopup("ResourceMaxPopup", isFirst: true).OrNull()?.GetComponent<NormalAlertMsg>() is not { } body)
            return;
        body.setInfo(L.T(OverTitle), string.Format(L.T(OverMessage)!, names));
        body.setSubMessage(L.T(OverHint));
    }

    public void checkUserResourceMaxByList(List<rk.UserResource> overList)
    {
        if (NamesOver(overList) is { } names)
            Calm.Tell(L.T(OverTitle), string.Format(L.T(OverMessage)!, names), L.T(OverHint + OverOnce));
    }

    /// <summary>Returns a text that names the resources that have reached their cap, and says that the player still
    /// gets them in the tower. Empty if there are none.</summary>
    public string getUserResourceMaxMsg()
        => NamesOver(UserResourceDic?.Values) is { } names ? string.Format(L.T(OverInTower)!, names) : "";

    static string? NamesOver(IEnumerable<rk.UserResource>? resources)
    {
        var names = string.Join(",",
            (resources ?? []).Where(IsOver).Select(resource => CostUtil.getCostTypeName(resource.RESOURCE_TYPE)));
        return names == "" ? null : names;
    }

    static bool IsOver(rk.UserResource resource)
        => capped.Contains(resource.RESOURCE_TYPE) && resource.IS_OVER == "Y"
            && MainDataProvider.getUserResourceTypeProvider()?.getInfo(resource.RESOURCE_TYPE) is { MAX_VALUE: > 0 };
}
