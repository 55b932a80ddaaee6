using Larkfield;

namespace rk;

// Display properties of a skill, for the level that was last set with SKILL_LEVEL.
public partial class HeroSkill
{
    static UnitDataManager? Heroes => MainDataManager.unitMgr;

    public bool IS_PASSIVE => Is("PASSIVE");
    public bool IS_ACTIVE => Is("ACTIVE");
    public bool IS_ULTIMATE => Is("ULTIMATE");

    public string SKILL_INFO_SHORT => string.IsNullOrEmpty(EX_VALUE)
        ? SKILL_INFO_S ?? "" : Talent.Fill(SKILL_INFO_S, EX_VALUE.Split(','));
    public string? SKILL_INFO_LONG => Heroes?.GetDpSkillInfo(SKILL_INFO_L, EX_VALUE);
    public string? NEXT_SKILL_INFO_LONG => Heroes?.GetDpSkillInfo(SKILL_INFO_L, NEXT_EX_VALUE);
    public string? SKILL_INFO_SUMMARY => Heroes?.GetDpSkillInfo(SKILL_LV_SUMMARY, EX_VALUE);
    public string? SKILL_INFO_SUMMARY_NEXT => Heroes?.GetDpSkillInfo(SKILL_LV_SUMMARY, NEXT_EX_VALUE);
    public List<HeroSkillStat> SKILL_STAT_INFO_LIST
        => Heroes?.GetDpSkillStatInfoList(SKILL_DP, EX_VALUE, NEXT_EX_VALUE, SKILL_DP_FORMAT) ?? [];

    /// <summary>The skill's stats for display. Includes the values of the next level, unless the skill is at its
    /// highest level.</summary>
    public List<HeroSkillStat> STAT_LINES => !IS_MAX_LEVEL ? SKILL_STAT_INFO_LIST
        : Heroes?.GetDpSkillStatInfoList(SKILL_DP, EX_VALUE, "", SKILL_DP_FORMAT) ?? [];

    public string DP_SKILL_LEVEL => MAX_LEVEL == 0 ? "" : IS_MAX_LEVEL ? "MAX" : $"{SKILL_LEVEL}/{MAX_LEVEL}";
    public bool IS_MAX_LEVEL => SKILL_LEVEL == MAX_LEVEL;
    public bool IS_ZERO_LEVEL => SKILL_LEVEL == 0;

    /// <summary>A hint that skill variants require the skill's highest level. Empty once that level is
    /// reached.</summary>
    public string SKILL_TALENT_GUIDE => IS_MAX_LEVEL ? "" : L.T("MAX 레벨 달성 시 스킬을 각성할 수 있습니다.") ?? "";

    /// <summary>Whether the main hero has reached the level for this skill. Variants unlocked by a talent need
    /// none.</summary>
    public bool AVAILABLE => TALENT_IDX > 0 || Heroes?.checkSkillAvailable(this) == true;

    /// <summary>The talent that unlocks this skill variant; an empty row for a base skill.</summary>
    public Talent TALENT => talent ??= TalentProvider.GetEmptyIfNull(TALENT_IDX < 1
        ? null : MainDataProvider.getTalentProvider()?.getInfo(TALENT_IDX));

    /// <summary>All skill variants that talents can unlock for this skill.</summary>
    public List<HeroSkill> TALENTED_SKILL_LIST => talented_skill_list
        ??= MainDataProvider.getHeroSkillProvider()?.getTalentedListBySkillGroup(HERO_IDX, SKILL_GROUP) ?? [];

    public bool HAVE_TALENTED_SKILL => TALENT_IDX > 0 || TALENTED_SKILL_LIST.Count > 0;
    public bool IS_TALENT_ACTIVATED => TALENT_IDX == (Heroes?.GetSkillTalented(SKILL_GROUP) ?? 0);

    bool Is(string type) => string.Equals(SKILL_TYPE, type, StringComparison.OrdinalIgnoreCase);
}
