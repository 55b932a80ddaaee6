using Larkfield;

namespace rk;

public partial class ItemSetEffect
{
    /// <summary>The name of the stat that the set bonus increases, despite the property's name.</summary>
    public string ITEM_TYPE => MainDataProvider.getStatDefProvider()?.getInfo(STAT_IDX)?.DP_NAME ?? "";
    public string ITEM_EFFECT_DP => $"{ITEM_TYPE} +{Texts.Number(VALUE)}";
    public string SET_DP => $"{CNT} Set:";
    public string DP_INFO_WITH_EFFECT => $"{INFO}: {ITEM_TYPE} +{VALUE}";

    /// <summary>Whether the displayed hero wears enough pieces for this bonus, in gear or in runes.</summary>
    public bool IS_ACTIVE => IsReachedBy(ShownGear)
        || MainDataManager.userInfoMgr?.SELECTED_USER == null && IsReachedBy(MainDataManager.itemMgr?.getEquipedRuneList() ?? []);

    /// <summary>Whether the displayed hero wears this piece of the set.</summary>
    public bool IS_ACTIVE2 => ITEM is { ITEM_IDX: not 0 and var piece } && ShownGear.Any(worn => worn.ITEM_IDX == piece);

    bool IsReachedBy(IEnumerable<UserItem> worn)
        => MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(worn).Contains(this) == true;

    // The gear of the player whose profile is open, or else of the player's own main hero.
    static IEnumerable<UserItem> ShownGear
        => MainDataManager.userInfoMgr?.SELECTED_USER is { } other ? other.LEADER_UNIT_INFO?.ITEM_LIST ?? []
            : MainDataManager.unitMgr?.MAIN_UNIT is { } hero && MainDataManager.itemMgr is { } items
                ? items.getAllUnitEquipedItemDic(hero, 0).Values
            : [];
}
