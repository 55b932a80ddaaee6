namespace Larkfield;

/// Names, descriptions and icons of currencies, and whether the player can pay.
public static partial class CostUtil
{
    /// A hero's experience is described where the player's is.
    static string Code(string? type) => type == "HERO_EXP" ? "EXP" : type ?? "";
    static rk.UserResourceType? Row(string? type) => MainDataProvider.getUserResourceTypeProvider()?.getInfo(Code(type));

    public static string getCostTypeName(string? type) => L.T(Row(type)?.RESOURCE_NAME) ?? Code(type);
    public static string getCostDesc(string? type) => L.T(Row(type)?.DESC) ?? Code(type);
    public static string getCostSprite(string? type) => Row(type)?.SPRITE_NAME ?? "";
    public static bool checkCost(string? type, int cost) => MainDataManager.getUserInfoDataManager()?.getUserResource(type).ALL_AMT >= cost;
}
