using RC;
using rk;

namespace Larkfield.LocalWorld;

// The guild's tree. Members care for it, which raises its "love" for the day. That determines the reward that the tree
// gives on the next day. Each new level costs the guild gold and takes time to grow.
[Index(nameof(TreeGrowsUntil))]
public sealed partial class Guild
{
    public int TreeLevel { get; private set; } = 1;

    /// <summary>When the guild's tree reaches its next level, in Unix seconds; 0 if it isn't growing.</summary>
    public long TreeGrowsUntil { get; private set; }

    /// <summary>How much the members have cared for the tree today. `TreeLoveBefore` is yesterday's value.</summary>
    public int TreeLove { get; private set; }
    public int TreeLoveBefore { get; private set; }
    public long TreeDay { get; private set; }
    public long TreeChangedAt { get; private set; }

    public bool IsTreeGrowing => TreeGrowsUntil != 0;

    /// <summary>Updates the guild's tree to the current time: completes its growth and starts a new day if either is
    /// due.</summary>
    public void UpdateTree()
    {
        var today = Morning.DayOf(Tx);
        if (TreeDay != today)
        {
            TreeLoveBefore = TreeDay == today - 1 ? TreeLove : 0;
            (TreeDay, TreeLove) = (today, 0);
        }
        if (!IsTreeGrowing || TreeGrowsUntil > Tx.Now)
            return;
        (TreeLevel, TreeChangedAt, TreeGrowsUntil) = (TreeLevel + 1, TreeGrowsUntil, 0);
        this.TellTown(new vq.VMsgGuildTreeLevelUp { Level = TreeLevel, Status = "N" });
    }

    /// <summary>Whether the members have cared for the tree so much that it takes no more today.</summary>
    public bool IsTreeFull()
    {
        UpdateTree();
        return TreeLove >= Tx.Tables.Number("GUILD_TREE_LOVE_MAX_VALUE");
    }

    public void CareForTree(int love)
    {
        UpdateTree();
        (TreeLove, TreeChangedAt) = (Math.Min(TreeLove + love, Tx.Tables.Number("GUILD_TREE_LOVE_MAX_VALUE")), Tx.Now);
    }

    public void GrowTree(long minutes)
    {
        (TreeGrowsUntil, TreeChangedAt) = (Tx.Now + minutes * 60, Tx.Now);
        this.TellTown(new vq.VMsgGuildTreeLevelUp { Level = 0, Status = "Y" });
    }

    public void HurryTree(long seconds)
    {
        TreeGrowsUntil = Math.Max(Tx.Now, TreeGrowsUntil - seconds);
        UpdateTree();
    }

    /// <summary>How well the members cared for the guild's tree yesterday: the number of thresholds in the setting
    /// GUILD_TREE_LOVE_GROUP that they reached.</summary>
    public int TreeLoveGroup => (Tx.Tables.Setting("GUILD_TREE_LOVE_GROUP") ?? "")
        .Split(',', StringSplitOptions.RemoveEmptyEntries).Count(bound => TreeLoveBefore >= int.Parse(bound));
}

static class GuildTreeCalls
{
    [Handler]
    static guild.get_guild_tree_res Describe(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.UpdateTree();
        return new()
        {
            _0 = true,
            _1 = new()
            {
                GUILD_SEQ = guild.Seq, TREE_LEVEL = guild.TreeLevel, TREE_LOVE = guild.TreeLove,
                BEFORE_TREE_LOVE = guild.TreeLoveBefore, U_AT = GuildRecords.At(guild.TreeChangedAt),
                LEVEL_UP_TIME = GuildRecords.At(guild.TreeGrowsUntil), LEVEL_UP_STATUS = guild.IsTreeGrowing ? "Y" : "N",
                TREE_LOVE_RESET_AT = GuildRecords.At(Morning.EndOf("DAILY_", call)), RESET_YN = "N", RESET_ZERO_YN = "N",
                LEVEL_UP_YN = guild.IsTreeGrowing ? "Y" : "N",
            },
        };
    }

    [Handler]
    static guild.apply_guild_tree_love_res Care(Call call, long guildSeq, int actionIdx)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        var action = call.Tables.Get<GuildTreeAction>(actionIdx);
        call.Player.Entries("GUILD_LOVE").Use(1, ERR_CODE_GUILD_LOVE_TRY);
        if (!string.IsNullOrEmpty(action.COST_TYPE))
            call.Player.Pay(action.COST_TYPE, action.COST_VALUE);
        guild.CareForTree(action.INCREASE_LOVE);
        call.Player.Did(new CaredForTree(actionIdx));
        return new() { _0 = true };
    }

    [Handler]
    static guild.guild_tree_level_up_res Grow(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Spend);
        guild.UpdateTree();
        if (guild.IsTreeGrowing)
            throw new CallError(ERR_CODE_GUILD_TREE_LEVELING);
        var next = call.Tables.Get<GuildTree>(guild.TreeLevel + 1);
        if (guild.Level < next.OPEN_LEVEL)
            throw new CallError(ERR_CODE_GUILD_TREE_NOT_ENOUGH_LEVEL);
        guild.Pay(next.LEVELUP_VALUE);
        guild.GrowTree(next.LEVELUP_TIME);
        return new() { _0 = true };
    }

    // Lets a member pay gold to make the guild's tree finish its growth earlier.
    [Handler]
    static guild.guild_tree_donate_res Hurry(Call call, long guildSeq, int gold)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.UpdateTree();
        if (!guild.IsTreeGrowing)
            throw new CallError(ERR_CODE_GUILD_TREE_NOT_LEVELING);
        var unit = call.Tables.Number("GUILD_TREE_DONATION_UNIT");
        if (gold == 0 || gold % unit != 0)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        call.Player.Pay("GLD", gold);
        guild.HurryTree((long)(gold / unit) * call.Tables.Number("GUILD_TREE_DONATION_UNIT_TIME"));
        return new() { _0 = true };
    }

    // Mails the guild tree's reward of the day to the player. It depends on the tree's level and on the affection
    // points that the tree received yesterday.
    [Handler]
    static guild.get_guild_tree_reward_res TakeReward(Call call)
    {
        var guild = call.Player.OwnGuild();
        guild.UpdateTree();
        if (guild.JoinedToday(call.Player))
            throw new CallError(ERR_CODE_CANNOT_TREE_REWARD_JOIN_TODAY);
        call.Player.Entries("GUILD_TREE_REWARD").Use(1, ERR_CODE_GUILD_TREE_ALREADY_RECEIVED);
        var fruit = call.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("GUILD_TREE", guild.TreeLevel))
            .Last(row => int.Parse(row.SUB_SYSTEM_TYPE ?? "0") <= guild.TreeLoveGroup);
        call.Player.Mailbox().Send(new()
        {
            From = "티아란의 나무", Text = "가지가 무거워서 하나 내려놓았습니다. 나무는 생색을 내지 않습니다.",
            Goods = Goods.From(fruit.REWARD_TYPE!, fruit.REWARD_VALUE, fruit.REWARD_CNT),
        });
        return new() { _0 = true, _1 = fruit.REWARD_VALUE };
    }

    // Answers whether the guild's tree has reached the level that a feature requires.
    [Answers]
    static void TellLevel(Player player, ConditionAsked question)
    {
        if (question.Condition.CHECK_TYPE != "GUILDTREELV" || player.Guild() is not { } guild)
            return;
        guild.UpdateTree();
        question.IsMet |= guild.TreeLevel >= question.Condition.CHECK_VALUE;
    }
}

public sealed record CaredForTree(int ActionIdx) : Deed;
