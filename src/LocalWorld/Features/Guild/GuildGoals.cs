using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The progress of the goals that a guild's members reach together. The entity's key is the guild's.</summary>
[Saved("guild_goals")]
public sealed class GuildGoals : Entity
{
    /// <summary>The guild's progress towards each goal, by the goal's index.</summary>
    public SortedDictionary<int, long> Values { get; } = [];

    static IEnumerable<Achievement> FirstSteps(Tables tables)
        => tables.Where((Achievement row) => (row.TARGET, row.ORDER), ("GUILD", 1));

    static Achievement? StepOf(Tables tables, int idx, int order)
        => tables.Where((Achievement row) => (row.ACHIEVEMENT_IDX, row.ORDER), (idx, order)).FirstOrDefault();

    static long ValueOf(Guild guild, int idx) => guild.Tx.Find<GuildGoals>(guild.Seq)?.Values.GetValueOrDefault(idx) ?? 0;

    [OnDeed]
    static void Count(Player player, Deed deed)
    {
        foreach (var tally in Tally.Of(player.Tx.Tables, deed))
            foreach (var row in FirstSteps(player.Tx.Tables).Where(row => Tally.KeyOf(row) == tally.Key))
                if (player.Guild() is { } guild)
                    Count(guild, row.ACHIEVEMENT_IDX, tally.Amount);
    }

    static void Count(Guild guild, int idx, long amount)
    {
        var values = guild.Tx.FindOrAdd<GuildGoals>(guild.Seq).Values;
        var before = values.GetValueOrDefault(idx);
        var now = values[idx] = before + amount;
        for (var order = 1; StepOf(guild.Tx.Tables, idx, order) is { } step; order++)
            if (before < step.GOAL && now >= step.GOAL)
                guild.Tell(new("GUILD_ACHIEVEMENT_DONE") { IntValue = idx, LongValue = now });
    }

    [OnDeed]
    static void Forget(Player player, LeftGuild left)
    {
        if (player.Tx.Find<Guild>(left.GuildSeq) is { Members.Count: 0 } && player.Tx.Find<GuildGoals>(left.GuildSeq) is { } goals)
            player.Tx.Remove(goals);
    }

    [Handler]
    static quest.get_guild_achievement_res List(Call call) => call.Player.Guild() is { } guild
        ? new() { _0 = [.. FirstSteps(call.Tables).Select(row => Record(call.Player, guild, row))] } : default;

    static UserAchievement Record(Player player, Guild guild, Achievement row)
    {
        var taken = player.Get<GuildRewards>().Taken.GetValueOrDefault(row.ACHIEVEMENT_IDX);
        var isOver = StepOf(player.Tx.Tables, row.ACHIEVEMENT_IDX, taken + 1) == null;
        return new()
        {
            USER_SEQ = player.UserSeq, ACHIEVEMENT_IDX = row.ACHIEVEMENT_IDX, ACHIEVE_ORDER = isOver ? taken : taken + 1,
            ACHIEVE_TYPE = row.TYPE, NOW_VALUE = ValueOf(guild, row.ACHIEVEMENT_IDX),
            ACHIEVE_STATUS = isOver ? "REWARD_DONE" : "DOING", U_AT = GuildRecords.At(player.Tx.Now),
            C_AT = GuildRecords.At(guild.FoundedAt), NOW_TIME = player.Tx.Now, CATEGORY_IDX = row.CATEGORY_IDX,
            SUB_CATEGORY_IDX = row.SUB_CATEGORY_IDX, SUMMARY_KEY = row.SUMMARY_KEY,
        };
    }

    /// <summary>Grants the reward for the next step of a guild goal. Refuses the call if the guild hasn't reached that
    /// step. Returns null if the goal isn't a guild goal.</summary>
    internal static quest.receive_achievement_reward_res? TakeReward(Player player, int idx)
    {
        if (StepOf(player.Tx.Tables, idx, 1) is not { TARGET: "GUILD" } first)
            return null;
        var (guild, taken) = (player.OwnGuild(), player.Get<GuildRewards>().Taken);
        var order = taken.GetValueOrDefault(idx) + 1;
        if (StepOf(player.Tx.Tables, idx, order) is not { } step || ValueOf(guild, idx) < step.GOAL)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "아직 받을 수 있는 보상이 없습니다.");
        taken[idx] = order;
        foreach (var reward in player.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE, row.SYSTEM_KEY),
            ("ACHIEVEMENT", $"{idx}", order)))
            player.Grant(Goods.From(reward, player.MainHero?.Level ?? 1), new("ACHIEVEMENT", idx), WhenFull.Mail);
        var record = Record(player, guild, first);
        return new()
        {
            _0 = true, _1 = record.ACHIEVE_STATUS, _2 = record.ACHIEVE_ORDER, _3 = HeroCalls.Power(player, player.MainHero),
            _4 = record.NOW_VALUE,
        };
    }
}

/// <summary>The rewards of guild goals that a player has collected. They can't be collected again in another
/// guild.</summary>
[Saved("guild_rewards")]
public sealed class GuildRewards : PlayerState
{
    /// <summary>For each guild goal, the last step whose reward the player has collected.</summary>
    public SortedDictionary<int, int> Taken { get; } = [];
}
