namespace rk;

/// <summary>A stat of a skill as the skill screen shows it: its value now and at the next level.</summary>
public partial class HeroSkillStat
{
    public string? SKILL_STAT_NAME, EX_VALUE, NEXT_EX_VALUE;
    public bool IS_RISING => !string.IsNullOrEmpty(NEXT_EX_VALUE) && NEXT_EX_VALUE != EX_VALUE;
}
