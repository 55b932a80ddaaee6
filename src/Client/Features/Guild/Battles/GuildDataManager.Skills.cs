using RC;

namespace Larkfield;

// The guild's skills: their effects can be bought for a limited time, and their levels raised permanently.
public partial class GuildDataManager
{
    List<rk.GuildSkillNative>? skill_list;

    public event EventManager.VoidDelegate? onGuildSkillListLoaded, onGuildSkillListUpdated;

    public List<rk.GuildSkillNative> getGuildSkillList() => skill_list ?? [];

    public void loadGuildSkillList(Action? cb) => LoadSkills(cb);

    void LoadSkills(Action? cb, bool isCovered = false)
        => guild.get_guild_skill_list(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.get_guild_skill_list_res>(reply =>
    {
        if (!reply.result)
            return;
        skill_list = [.. reply.list ?? []];
        cb?.Invoke();
        onGuildSkillListLoaded.Raise();
    }, isCovered: isCovered));

    /// <summary>Activates the effect of a guild skill. `cb` runs before the new list of skills has been
    /// loaded.</summary>
    public void UseGuildSkill(int skill_idx, Action? cb)
        => guild.use_guild_skill(Server, userGuild.GUILD_SEQ, skill_idx, OnCoveredReply<guild.use_guild_skill_res>(reply =>
    {
        if (!reply.result)
            return;
        LoadSkills(null, isCovered: true);   // Until then, the popup offers the same again.
        cb?.Invoke();
    }));

    /// <summary>Raises a skill's level. `cb` runs after the guild's resources and skill list have been
    /// reloaded.</summary>
    public void UpgradeGuildSkill(int skill_idx, Action? cb)
        => guild.upgrade_guild_skill(Server, userGuild.GUILD_SEQ, skill_idx, OnCoveredReply<guild.upgrade_guild_skill_res>(reply =>
    {
        if (reply.result)
            LoadResource(() => LoadSkills(cb, isCovered: true), isCovered: true);
    }));

    /// <summary>Whether the player can raise the level of any guild skill now.</summary>
    public bool checkSkillUpgrade() => checkGuildManageAvail() && getGuildSkillList().Exists(held
        => held.GUILD_SKILL is { OPEN_LEVEL: not 0 } row && userGuild.LEVEL >= row.OPEN_LEVEL
            && CostUtil.checkGuildCost(row.LEVELUP_TYPE, row.LEVELUP_VALUE));
}
