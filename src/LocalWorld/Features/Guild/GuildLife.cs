using RC;

namespace Larkfield.LocalWorld;

public sealed record AttendedGuild : Deed;
public sealed record DonatedToGuild(long Amount) : Deed;

/// <summary>Attendance and donations of members, which earn gold and experience for the guild.</summary>
static class GuildLife
{
    const string Gold = "GUILD_GLD", Exp = "GUILD_EXP", Key = "GUILD";

    // --- Attendance

    [Handler]
    static guild.get_guild_attendance_info_res DescribeAttendance(Call call, long guildSeq)
    {
        var (player, guild) = (call.Player, call.Player.OwnGuild(guildSeq));
        var (today, yesterday) = guild.Attendance();
        var hasAttended = player.Get<GuildMembership>().AttendedOn == Morning.DayOf(call);
        return new()
        {
            _0 = today, _1 = yesterday,
            _2 = new()
            {
                USER_SEQ = player.UserSeq, GUILD_SEQ = guild.Seq, CUR_ATT = hasAttended ? "Y" : Yes(guild.Attended),
                PAST_ATT = Yes(guild.AttendedBefore), RWD_DONE = Yes(guild.Rewarded),
                JOIN_AT = GuildRecords.At(guild.Get(player.UserSeq).JoinedAt),
                ATT_AT = GuildRecords.At(call.Now), RWD_AT = GuildRecords.At(call.Now),
            },
        };

        string Yes(HashSet<long> members) => members.Contains(player.UserSeq) ? "Y" : "N";
    }

    // Checks the caller in for today and gives the guild some experience. Players can do this only once a day, even if
    // they change guilds.
    [Handler]
    static guild.check_attendance_res Attend(Call call, long guildSeq)
    {
        var (guild, own) = (call.Player.OwnGuild(guildSeq), call.Player.Get<GuildMembership>());
        if (own.AttendedOn == Morning.DayOf(call))
            throw new CallError(ERR_CODE_GUILD_ALREADY_ATTENDED);
        guild.Attend(call.UserSeq);
        own.AttendedOn = Morning.DayOf(call);
        guild.Earn(exp: call.Tables.Number("GUILD_ATTENDANCE_EXP", 100));
        call.Player.Did(new AttendedGuild());
        return new() { _0 = true };
    }

    // Grants the reward for yesterday's attendance to a member who had checked in. There is no reward if too few
    // members had.
    [Handler]
    static guild.receive_attendance_reward_res TakeReward(Call call, long guildSeq)
    {
        var (player, guild) = (call.Player, call.Player.OwnGuild(guildSeq));
        var (_, yesterday) = guild.Attendance();
        var earned = call.Tables.Where((rk.Reward row) => row.SYSTEM_TYPE, "GUILD_ATTENDANCE")
            .Where(row => row.SYSTEM_KEY <= yesterday).MaxBy(row => row.SYSTEM_KEY);
        if (earned == null || !guild.AttendedBefore.Contains(player.UserSeq)
            || guild.Rewarded.Contains(player.UserSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_RECEIVED);
        guild.Rewarded.Add(player.UserSeq);
        player.Grant(Goods.From(earned, player.MainHero?.Level ?? 1), new("GUILD_ATTENDANCE"), WhenFull.Mail);
        return new() { _0 = true };
    }

    // --- Donations. A player donates by buying a product of the market DONATION. `Give` then adds its gold or
    // experience to the guild.

    [Grants(Gold), Grants(Exp)]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        var guild = player.OwnGuild();
        if (guild.JoinedToday(player))
            throw new CallError(ERR_CODE_GUILD_JOIN_TODAY);
        if (player.Heroes.All(hero => hero.Level < player.Tx.Tables.Number("GUILD_DONATION_UNIT_LV")))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "기부하기에는 아직 영웅의 레벨이 낮습니다.");
        if (goods.Type == Exp)
        {
            guild.Earn(exp: goods.Amount);
            return goods.Amount;
        }
        guild.Earn(gold: goods.Amount);
        var (member, today) = (guild.Get(player.UserSeq), Morning.DayOf(player.Tx));
        if (member.DonatedOn != today)
            (member.DonatedOn, member.DonatedThatDay) = (today, 0);
        member.Donated += goods.Amount;
        member.DonatedThatDay += goods.Amount;
        player.Did(new DonatedToGuild(goods.Amount));
        return goods.Amount;
    }

    [Handler]
    static guild.get_donation_list_res RankDonors(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new()
        {
            _0 = true,
            _1 = [.. guild.Members.Where(member => member.Donated > 0).OrderByDescending(member => member.Donated)
                .Select((member, i) => new rk.GuildMemberDonate
                {
                    RANK = i + 1, GUILD_SEQ = guild.Seq, USER_SEQ = member.UserSeq, USER_NAME = call.GetPlayer(member.UserSeq).Name,
                    ALL_AMT = int.CreateSaturating(member.Donated),
                })],
        };
    }

    // --- Resources and level

    [Handler]
    static guild.get_guild_resource_res OpenChest(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new() { _0 = true, _1 = guild.Gold, _2 = guild.Exp };
    }

    /// <summary>Returns what the guild's next level costs, or null at the last level.</summary>
    internal static rk.LevelExp? PriceOfNextLevel(this Guild guild) => guild.Level >= Guild.LastLevel ? null
        : guild.Tx.Tables.Where((rk.LevelExp row) => (row.LVEXP_KEY, row.LEVEL), (Key, guild.Level)).FirstOrDefault();

    [Handler]
    static guild.guild_level_up_res RaiseLevel(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.LevelUp);
        var cost = guild.PriceOfNextLevel() ?? throw new CallError(ERR_CODE_GUILD_IS_MAX_LVEL);
        guild.Rise(cost.EXP, cost.COST_VALUE);
        guild.Tell(new("GUILD_UPDATE"), topic: "GUILD_UPDATE", except: call.UserSeq);
        return new() { _0 = true };
    }
}
