namespace rk;

/// <summary>A stat of a skill for the skill screen, with its current value and its value at the next level.</summary>
public class HeroSkillStat
{
    public string? SKILL_STAT_NAME, EX_VALUE, NEXT_EX_VALUE;
    public bool IS_RISING => !string.IsNullOrEmpty(NEXT_EX_VALUE) && NEXT_EX_VALUE != EX_VALUE;
}
