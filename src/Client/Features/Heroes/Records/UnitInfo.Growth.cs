using Larkfield;

namespace rk;

// The hero's talent, skill and awakening points, and the cost of resetting the awakening stone.
public partial class UnitInfo
{
    static UnitDataManager? Heroes => MainDataManager.unitMgr;

    public int TALENT_POINT => Heroes is { } heroes ? heroes.GetMaxTalentPoint(LEVEL) - heroes.GetUsedTalentPoint(UNIT_SEQ) : 0;
    public string TALENT_POINT_DP => "NOT USE";
    public bool IS_SELECT_TALENT_POINT => false;

    public int SKILL_POINT_HAVE => LEVEL + (Heroes?.GetBuySkillPoint() ?? 0);

    /// <summary>The unspent points of the awakening stone. Always 0 until the hero reaches the highest level.</summary>
    public int AW_STONE_REST_POINT
        => LEVEL < SettingProvider.GlobalSetting.UNIT_MAX_LEVEL ? 0 : Heroes?.getAwStoneBasicRestPoint() ?? 0;

    public string AW_STONE_COST_SPRITE => CostUtil.getCostSprite(SettingProvider.GlobalSetting.AW_STONE_RESET_COST_TYPE);
    public int AW_STONE_COST_VALUE => SettingProvider.GlobalSetting.AW_STONE_RESET_COST_VALUE;
}
