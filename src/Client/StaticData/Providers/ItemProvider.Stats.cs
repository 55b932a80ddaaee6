namespace Larkfield;

// Classifies equipment, and calculates the stat bonuses for an item's level, tier and fusion. The formulas are in the
// settings.
public partial class ItemProvider
{
    public static bool IsWeapon(string? item_type) => IsOf("WEAPON", item_type);
    public static bool IsArmor(string? item_type) => IsOf("ARMOR", item_type);
    public static bool IsAccessory(string? item_type) => IsOf("ACCESSORY", item_type);
    public static bool IsEquip(string? item_type) => IsWeapon(item_type) || IsArmor(item_type) || IsAccessory(item_type);

    static bool IsOf(string kind, string? item_type)
        => item_type != null && MainDataProvider.getSettingProvider()?.getInfoKeyUpperStrings(
            "FILTER_ITEM_EQUIP_" + kind)?.Contains(item_type) == true;

    public static int GetItemFinalStat(rk.UserItem item, int ori)
        => ori + GetLevelUpStat(item, ori) + GetTierUpStat(item, ori) + GetFusionStat(item, ori);
    public static int GetItemFinalStat2(rk.UserItem item, int ori) => ori + GetFusionStat2(item, ori);

    public static int GetLevelUpStat(rk.UserItem item, int ori) => GetLevelUpStat(item.TAB_TYPE, item.LEVEL, ori);
    public static int GetTierUpStat(rk.UserItem item, int ori) => GetTierUpStat(item.ITEM?.ITEM_TYPE, item.TIER, ori);
    public static int GetFusionStat(rk.UserItem item, int ori) => GetFusionStat(item.ITEM?.TAB_TYPE, item.FUSION_LV, ori);
    public static int GetFusionStat2(rk.UserItem item, int ori) => GetFusionStat2(item.ITEM?.TAB_TYPE, item.FUSION_LV, ori);

    // `type` is the item's `TAB_TYPE`, except for `GetTierUpStat`, which needs the `ITEM_TYPE`.
    public static int GetLevelUpStat(string? type, int level, int ori) => Bonuses.OfLevel(type, level, ori);
    public static int GetTierUpStat(string? type, int level, int ori) => Bonuses.OfTier(type, level, ori);
    public static int GetFusionStat(string? type, int level, int ori) => Bonuses.OfFusion(type, level, ori);
    public static int GetFusionStat2(string? type, int level, int ori) => Bonuses.OfSecondFusion(type, level, ori);

    /// <summary>Calculates the stat bonuses that an item gets from its level, tier and fusions. The formulas are in the
    /// table SETTING.</summary>
    public static ItemBonuses Bonuses { get; } = new(key => MainDataProvider.getSettingProvider()?.getInfo(key)?.SETTING_VALUE);
}
