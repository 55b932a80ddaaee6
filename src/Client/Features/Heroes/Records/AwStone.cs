using Larkfield;

namespace rk;

public partial class AwStone
{
    static GlobalSettingStruct Rules => SettingProvider.GlobalSetting;

    /// <summary>The points that the main hero has spent on this stat. Excludes changes that the player hasn't saved
    /// yet.</summary>
    public int USED_POINT => MainDataManager.unitMgr?.getAwStoneOriginUsedPoint(AWAKENING_IDX) ?? 0;
    public int DESC_STAT => USED_POINT * VALUE;

    // The points spent on this stat and their maximum, such as "3/10".
    public string LEVEL_DP => $"{USED_POINT}/{MAX_LV}";
    public string STAT_DP => MainDataProvider.getStatDefProvider()?.getInfo(STAT_IDX)?.DP_NAME
        + (IS_RAISED ? $" +{DESC_STAT:#,0}" : "");
    public bool IS_RAISED => USED_POINT > 0;

    // The price of resetting the awakening stone, and the number of points that a reset returns.
    public string COST_SPRITE => CostUtil.getCostSprite(Rules.AW_STONE_RESET_COST_TYPE);
    public int COST_VALUE => Rules.AW_STONE_RESET_COST_VALUE;
    public int RESET_STAT_POINT => MainDataManager.unitMgr is { MAIN_UNIT: { } main } heroes
        ? UnitDataManager.GetTotalStonePoint(main) - heroes.getAwStoneBasicRestPoint() : 0;
}
