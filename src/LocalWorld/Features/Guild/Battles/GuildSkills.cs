using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>One of a guild's skills: the GUILD_SKILL row for its current level, and the end of its active effect in
/// Unix seconds.</summary>
public sealed class HeldSkill
{
    public int SkillIdx { get; set; }
    public long Until { get; set; }
}

// A guild has every skill of the table GUILD_SKILL from the start, at level 1. Rows whose buffs raise the same stat are
// the levels of one skill.
public sealed partial class Guild
{
    /// <summary>The guild's skills, by the index of the stat that they raise.</summary>
    public Dictionary<int, HeldSkill> Skills { get; private set; } = [];

    /// <summary>Returns the guild's skills, each with its stat, in the order of GUILD_SKILL.</summary>
    public IEnumerable<(int Stat, HeldSkill Skill)> HeldSkills()
    {
        foreach (var row in Tx.Tables.All<GuildSkill>())
            if (StatOf(row.SKILL_IDX) is not 0 and var stat)
                Skills.TryAdd(stat, new() { SkillIdx = row.SKILL_IDX });
        return Skills.Select(held => (held.Key, held.Value));
    }

    /// <summary>Returns the guild's skill with this SKILL_IDX, a number that changes with each level of the skill.
    /// Throws a `CallError` if there is none.</summary>
    public HeldSkill GetSkill(int skillIdx)
        => HeldSkills().Select(held => held.Skill).FirstOrDefault(skill => skill.SkillIdx == skillIdx)
            ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    /// <summary>Returns the row of the skill's next level, or null after the last.</summary>
    public GuildSkill? NextLevel(int skillIdx)
    {
        var stat = StatOf(skillIdx);
        return Tx.Tables.All<GuildSkill>().SkipWhile(row => row.SKILL_IDX != skillIdx).Skip(1)
            .FirstOrDefault(row => StatOf(row.SKILL_IDX) == stat);
    }

    int StatOf(int skillIdx) => Tx.Tables.Find<Buff>(skillIdx)?.STAT_IDX ?? 0;
}

static class GuildSkillCalls
{
    [Handler]
    static guild.get_guild_skill_list_res List(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new()
        {
            _0 = true,
            _1 = [.. guild.HeldSkills().Select(held => new GuildSkillNative
            {
                GUILD_SEQ = guild.Seq, STAT_IDX = held.Stat, SKILL_IDX = held.Skill.SkillIdx, UNTIL = held.Skill.Until,
            })],
        };
    }

    // Activates a skill for all members. Any member may do this and pays the price.
    [Handler]
    static guild.use_guild_skill_res Use(Call call, long guildSeq, int skillIdx)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        var (skill, row) = (guild.GetSkill(skillIdx), call.Tables.Get<GuildSkill>(skillIdx));
        if (skill.Until > call.Now)
            throw new CallError(ERR_CODE_GUILD_HIGHER_SKILL_EXIST);
        call.Player.Pay(row.COST_TYPE ?? "", row.COST_VALUE);
        skill.Until = call.Now + call.Tables.Get<Buff>(skillIdx).DURATION;
        Refresh(guild);
        call.Player.Did(new UsedGuildSkill(skillIdx));
        return new() { _0 = true };
    }

    // Raises a skill's level, paid from the guild's funds. If the skill is active, its effect becomes stronger
    // immediately.
    [Handler]
    static guild.upgrade_guild_skill_res Upgrade(Call call, long guildSeq, int skillIdx)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Spend);
        var (skill, row) = (guild.GetSkill(skillIdx), call.Tables.Get<GuildSkill>(skillIdx));
        var next = guild.NextLevel(skillIdx) ?? throw new CallError(ERR_CODE_GUILD_SKILL_MAX_LEVEL);
        if (row.OPEN_LEVEL == 0 || guild.Level < row.OPEN_LEVEL)
            throw new CallError(ERR_CODE_GUILD_SKILL_OPEN_CONDITION_DISSATISFIED);
        guild.Pay(row.LEVELUP_VALUE);
        skill.SkillIdx = next.SKILL_IDX;
        Refresh(guild);
        return new() { _0 = true };
    }

    static void Refresh(Guild guild)
    {
        foreach (var member in guild.Members)
            guild.Tx.GetPlayer(member.UserSeq).RefreshSheet();
    }

    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        if (player.Guild() is not { } guild)
            return;
        var boons = guild.Skills.Values.Where(skill => skill.Until > player.Tx.Now)
            .Select(skill => new Battle.Boon(skill.SkillIdx, skill.Until)).ToArray();
        if (boons.Length > 0)
            wanted.Changes.Add(sheet => sheet with { Boons = boons });
    }
}

public sealed record UsedGuildSkill(int SkillIdx) : Deed;
