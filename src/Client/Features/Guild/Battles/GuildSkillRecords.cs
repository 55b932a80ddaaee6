using System.Globalization;
using Larkfield;

namespace rk;

public partial class GuildSkill
{
    public string SKILL_USE_COST_SPRITE => CostUtil.getCostSprite(COST_TYPE);
    public string SKILL_UPGRADE_COST_SPRITE => CostUtil.getCostSprite(LEVELUP_TYPE);

    /// <summary>The names of the currencies that pay for the skill's effect and for its next level.</summary>
    public string USE_COST_DP => NameOf(COST_TYPE);
    public string UPGRADE_COST_DP => NameOf(LEVELUP_TYPE);

    static string NameOf(string? type) => MainDataProvider.getUserResourceTypeProvider()?.getInfo(type ?? "")?.RESOURCE_NAME ?? "";
}

// Each level of a guild skill is a row of its own in the skill table. All rows that raise the same stat belong
// together.
public partial class GuildSkillNative
{
    List<GuildSkill> Levels => MainDataProvider.getGuildSkillProvider()?.getGroupListByIdx(STAT_IDX) ?? [];

    public GuildSkill? GUILD_SKILL => MainDataProvider.getGuildSkillProvider()?.getInfo(SKILL_IDX);
    public Buff? BUFF_INFO => BuffOf(SKILL_IDX);
    public GuildSkill? NEXT_GUILD_SKILL
        => Levels is var levels && levels.FindIndex(row => row.SKILL_IDX == SKILL_IDX) is >= 0 and var i && i + 1 < levels.Count
            ? levels[i + 1] : null;

    public string CURRENT_EFFECT => EffectOf(BUFF_INFO);

    public string NEXT_EFFECT => Levels.Count == 0 ? ""
        : NEXT_GUILD_SKILL is { } next ? EffectOf(BuffOf(next.SKILL_IDX))
        : L.T("최대 레벨입니다") ?? "";

    public string IS_MAX_LEVEL => Levels.Count == 0 ? "" : NEXT_GUILD_SKILL != null ? "N" : "Y";

    /// <summary>Whether the effect that the guild has bought for this skill is still running, by the game's
    /// clock.</summary>
    public bool IS_ON => TimerUtil.UnixTimestampToDateTime(UNTIL) > TimerUtil.getServerDateTime();

    static Buff? BuffOf(int skillIdx) => MainDataProvider.getBuffProvider()?.getInfo(skillIdx);

    static string EffectOf(Buff? buff) => buff == null ? ""
        : string.Format(CultureInfo.InvariantCulture, buff.INFO ?? "", buff.STAT_VALUE, buff.DURATION);
}
