using RC;

namespace Larkfield.LocalWorld;

/// <summary>The calls to create, run, leave and close a guild.</summary>
static class GuildStaffCalls
{
    const int ShortestName = 2, LongestName = 16;
    static readonly string[] JoinTypes = [Guild.OpenToAll, Guild.Asks, Guild.InvitesOnly];

    [Handler]
    static guild.check_guild_name_res CheckName(Call call, [Longest(40)] string name)
        => new() { _0 = Guilds.Named(call, name) != null };

    // Founds a guild. Calls run one at a time, so two players can't take the same name.
    [Handler]
    static guild.create_guild_res Create(Call call, [Longest(40)] string name, string joinType)
    {
        var player = call.Player;
        player.MustHaveOpened("GUILD_MAKE");
        DemandName(name);
        if (!JoinTypes.Contains(joinType))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (player.Heroes.All(hero => hero.Level < call.Tables.Number("GUILD_REQUIRED_LEVEL", 30)))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "길드를 만들기에는 아직 영웅의 레벨이 낮습니다.");
        Guilds.Found(player, name, joinType);
        player.Pay(call.Tables.Setting("COST_TYPE_GUILD_MAKE") ?? "GLD", call.Tables.Number("COST_GUILD_MAKE"));
        player.Did(new FoundedGuild());
        return new() { _0 = true };
    }

    // Refuses names that are too short or too long, or contain forbidden characters or words. For the maximum length, a
    // Hangul syllable counts as two letters.
    static void DemandName(string name)
    {
        if (name.Length < ShortestName || name.Sum(letter => Names.IsHangul(letter) ? 2 : 1) > LongestName)
            throw new CallError(ERR_CODE_GUILD_INVALID_GUILD_NAME_LENGTH);
        if (!Names.IsReadable(name) || Names.IsOfficial(name))
            throw new CallError(ERR_CODE_GUILD_INVALID_GUILD_NAME);
    }

    [Handler]
    static guild.delete_guild_res Close(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Close);
        SiegeCalls.MustNotBeInBattle(guild);
        Guilds.Dissolve(guild);
        return new() { _0 = true };
    }

    [Handler]
    static guild.leave_guild_res Leave(Call call)
    {
        Guilds.Leave(call.Player);
        return new() { _0 = true };
    }

    [Handler]
    static guild.kick_member_res Kick(Call call, long guildSeq, long userSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Kick);
        guild.Get(userSeq);
        var member = call.GetPlayer(userSeq);
        Guilds.Leave(member);
        Guilds.Tell(member, "GUILD_KICKED", guild.Name);
        return new() { _0 = true };
    }

    // Appoints a member. With rank 2, the member replaces the caller as master; with rank 1, the current sub-master.
    [Handler]
    static guild.appoint_position_res Appoint(Call call, long guildSeq, long userSeq, int rank)
    {
        var (player, guild) = (call.Player, call.Player.OwnGuild(guildSeq));
        guild.Demand(player, GuildRight.Appoint);
        var member = guild.Get(userSeq);
        if (rank is not (GuildMember.SubMaster or GuildMember.Master) || userSeq == player.UserSeq)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (member.Rank == rank)
            throw new CallError(ERR_CODE_GUILD_ALREADY_STAFF);
        if (rank == GuildMember.Master)
            guild.HandOver(userSeq);
        else
        {
            if (guild.SubMaster is { } before)
            {
                before.Rank = 0;
                call.GetPlayer(before.UserSeq).Push(new("GUILD_APPOINTED"));
            }
            member.Rank = rank;
        }
        call.GetPlayer(userSeq).Push(new("GUILD_APPOINTED") { IntValue = rank });
        guild.Tell(new("POSITION_CHANGED"), except: userSeq);
        return new() { _0 = true };
    }

    [Handler]
    static guild.set_join_type_res SetJoinType(Call call, string joinType)
    {
        var guild = GuildOf(call, GuildRight.EditJoinType);
        if (!JoinTypes.Contains(joinType))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        guild.SetJoinType(joinType);
        return TellOthers(guild, call, new guild.set_join_type_res { _0 = true });
    }

    [Handler]
    static guild.set_notice_res SetNotice(Call call, string notice)
    {
        var guild = GuildOf(call, GuildRight.EditNotice);
        if (notice.Length > call.Tables.Number("GUILD_NOTICE_MAX_LENGTH", 100))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "공지사항이 너무 깁니다.");
        guild.Notice = PlainText.Of(notice).Trim();
        return TellOthers(guild, call, new guild.set_notice_res { _0 = true });
    }

    [Handler]
    static guild.set_emblem_res SetEmblem(Call call, long guildSeq, int emblemIdx)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.EditEmblem);
        if (!guild.OwnedEmblems().Any(row => row.EMBLEM_IDX == emblemIdx))
            throw new CallError(ERR_CODE_GUILD_INVALID_EMBLEM);
        if (guild.Emblem == emblemIdx)
            throw new CallError(ERR_CODE_GUILD_EMBLEM_ALREADY_EXIST);
        guild.Emblem = emblemIdx;
        foreach (var member in guild.Members)
            call.GetPlayer(member.UserSeq).RefreshSheet();
        return TellOthers(guild, call, new guild.set_emblem_res { _0 = true });
    }

    [Handler]
    static guild.get_emblem_list_res ListEmblems(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        return new()
        {
            _0 = true,
            _1 = [.. guild.OwnedEmblems().Select(row => new rk.GuildEmblem
            {
                EMBLEM_SEQ = row.EMBLEM_IDX, GUILD_SEQ = guild.Seq, EMBLEM_IDX = row.EMBLEM_IDX, EMBLEM_NAME = row.GET_PLACE,
                C_TYPE = "LEVEL", C_AT = GuildRecords.At(guild.FoundedAt),
            })],
        };
    }

    // Returns the emblems available at the guild's level. In this table, COST is the required level.
    static IEnumerable<rk.Emblem> OwnedEmblems(this Guild guild)
        => guild.Tx.Tables.All<rk.Emblem>().Where(row => row.COST <= guild.Level);

    // Returns the caller's guild. Refuses the call if the caller lacks this right.
    static Guild GuildOf(Call call, GuildRight right)
    {
        var guild = call.Player.OwnGuild();
        guild.Demand(call.Player, right);
        return guild;
    }

    // Tells all other members that the guild has changed, and returns `reply`. The caller's client reloads the guild
    // without being told.
    static T TellOthers<T>(Guild guild, Call call, T reply)
    {
        guild.Tell(new("GUILD_UPDATE"), topic: "GUILD_UPDATE", except: call.UserSeq);
        return reply;
    }
}
