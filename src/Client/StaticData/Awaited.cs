namespace Larkfield;

// What the static data calls of the hub, the popups and the address builder, which are being built elsewhere.
// Each goes when the real one arrives.

public partial class MainDataManager
{
    /// Whether the caller must stop. Shows the error.
    public bool IsError(APIError? error)
    {
        if (error != null)
            Log.Warning($"{error.ErrorCode} {error.ErrorMsg}");
        return error != null;
    }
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

/// Names, descriptions and icons of currencies.
public static partial class CostUtil
{
    static rk.UserResourceType? Row(string? type)
        => MainDataProvider.getUserResourceTypeProvider()?.getInfo(type == "HERO_EXP" ? "EXP" : type);

    public static bool checkCost(string? type, int cost) => MainDataManager.getUserInfoDataManager()?.getUserResource(type).ALL_AMT >= cost;

    public static string getCostTypeName(string? type) => L.T(Row(type)?.RESOURCE_NAME) ?? (type == "HERO_EXP" ? "EXP" : type ?? "");
    public static string getCostDesc(string? type) => L.T(Row(type)?.DESC) ?? (type == "HERO_EXP" ? "EXP" : type ?? "");
    public static string getCostSprite(string? type) => Row(type)?.SPRITE_NAME ?? "";
}
