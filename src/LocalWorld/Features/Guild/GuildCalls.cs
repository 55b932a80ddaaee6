using RC;

namespace Larkfield.LocalWorld;

/// <summary>The calls that describe a player's guild and its members.</summary>
static class GuildCalls
{
    // Returns the caller's guild, or empty records if the caller has none.
    [Handler]
    static guild.get_guild_info_res Describe(Call call) => call.Player.Guild() is { } guild
        ? new() { _0 = true, _1 = guild.Record(), _2 = guild.Record(guild.Get(call.UserSeq)) }
        : new() { _0 = true, _1 = new(), _2 = new() };

    [Handler]
    static guild.get_member_list_res ListMembers(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new() { _0 = true, _1 = [.. guild.Members.Select(guild.Record)] };
    }

    [Handler]
    static guild.get_member_info_res DescribeMember(Call call, long guildSeq, long userSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new() { _0 = true, _1 = guild.Record(guild.Get(userSeq)) };
    }

    [Handler]
    static guild.get_member_online_cnt_res CountOnline(Call call)
        => new() { _0 = call.Player.Guild()?.Members.Count(member => call.GetPlayer(member.UserSeq).IsPresent) ?? 0 };

    [Handler]
    static guild.get_other_guild_info_res DescribeOther(Call call, long guildSeq)
        => new() { _0 = true, _1 = Find(call, guildSeq).PublicRecord() };

    [Handler]
    static guild.get_other_guild_name_res NameOther(Call call, long guildSeq) => new()
    {
        _0 = new() { GUILD_SEQ = guildSeq, GUILD_NAME = Find(call, guildSeq).Name },
    };

    internal static Guild Find(Call call, long guildSeq)
        => call.Find<Guild>(guildSeq) ?? throw new CallError(ERR_CODE_GUILD_NOT_EXIST);
}
