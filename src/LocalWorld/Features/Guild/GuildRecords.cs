namespace Larkfield.LocalWorld;

/// <summary>Converts guilds and members to the records that the client expects.</summary>
static class GuildRecords
{
    public static rk.Guild Record(this Guild guild)
    {
        var (tx, master, subMaster) = (guild.Tx, guild.Master, guild.SubMaster);
        var (now, before) = guild.Attendance();
        return new()
        {
            GUILD_SEQ = guild.Seq, NAME = guild.Name, EMBLEM_IDX = guild.Emblem, C_AT = At(guild.FoundedAt),
            MASTER_SEQ = master.UserSeq, MASTER_NAME = tx.GetPlayer(master.UserSeq).Name,
            SUB_MASTER_SEQ = subMaster?.UserSeq ?? 0,
            SUB_MASTER_NAME = subMaster == null ? "" : tx.GetPlayer(subMaster.UserSeq).Name,
            JOIN_TYPE = guild.JoinType, LEVEL = guild.Level, NOTICE = guild.Notice, MEMBER_CNT = guild.Members.Count,
            UUID = VoiceTag(guild), DELETED = "N", WORLD_ID = guild.WorldId, CUR_ATT_CNT = now, PAST_ATT_CNT = before,
            GUILD_GLD = guild.Gold, GUILD_EXP = guild.Exp,
        };
    }

    /// <summary>Describes the guild for non-members. Omits its gold and the key to its voice room.</summary>
    public static rk.Guild PublicRecord(this Guild guild)
    {
        var record = guild.Record();
        (record.GUILD_GLD, record.UUID) = (0, "");
        return record;
    }

    public static rk.GuildMember Record(this Guild guild, GuildMember member)
    {
        var record = Describe(guild, member.UserSeq, member.JoinedAt, "MEMBER");
        var today = Morning.DayOf(guild.Tx);
        record.STAFF_LEVEL = member.Rank;
        record.DONATION = int.CreateSaturating(member.Donated);
        record.DAILY_DONATION = member.DonatedOn == today ? int.CreateSaturating(member.DonatedThatDay) : 0;
        record.GUILD_MEMBER_RECORD = new()
        {
            USER_SEQ = member.UserSeq, GUILD_SEQ = guild.Seq, SCORE = member.War.Score, TOTAL_SCORE = member.War.Score,
            WIN_CNT = member.War.Wins, DRAW_CNT = member.War.Draws, LOSE_CNT = member.War.Losses, ACC_WIN = member.War.Streak,
            RESET_AT = At(guild.Tx.Now),
        };
        return record;
    }

    /// <summary>Returns the record that the client shows for a guild's member, or for a player who has asked to join or
    /// was invited.</summary>
    public static rk.GuildMember Describe(Guild guild, long userSeq, long at, string status)
    {
        var player = guild.Tx.GetPlayer(userSeq);
        var profile = AccountCalls.PublicProfile(player);
        return new()
        {
            GUILD_SEQ = guild.Seq, USER_SEQ = userSeq, UNIT_CNT = player.Heroes.Count, JOIN_AT = At(at), U_AT = At(at),
            STATUS = status, MESSAGE = "", USER_INFO = profile, UNIT_INFO = profile.MAIN_UNIT,
        };
    }

    /// <summary>The name of the guild's voice room.</summary>
    public static string VoiceTag(Guild guild) => $"guild-{guild.Seq}";

    /// <summary>Converts Unix seconds to a UTC date. Its JSON form then ends in "Z"; without that, the client would
    /// read it as local time.</summary>
    public static DateTime At(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).UtcDateTime;
}
