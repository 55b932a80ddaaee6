using RC;

namespace Larkfield.LocalWorld;

/// <summary>The calls that search for guilds, ask to join one, invite players, and answer such requests and
/// invitations.</summary>
static class GuildRequests
{
    const string FromPlayer = "U", FromGuild = "G", Asked = "REQUESTED", Invited = "INVITED";
    // The maximum number of a player's open join requests, of guilds in a list, and of a guild's open requests and
    // invitations.
    const int MostRequests = 20, MostFound = 30, MostAsking = 100;

    // --- Finding guilds

    // Lists the newest guilds that accept members.
    [Handler]
    static guild.recommend_guild_res Recommend(Call call)
    {
        var open = call.All<Guild>().Where(guild => guild.WorldId == Worlds.OfGuilds && guild.TakesMembers)
            .OrderByDescending(guild => guild.FoundedAt).Page(0, MostFound);
        return new() { _0 = true, _1 = [.. open.Select(GuildRecords.PublicRecord)] };
    }

    // Lists guilds whose names contain the text.
    [Handler]
    static guild.find_guild_res Search(Call call, [Longest(20)] string text)
    {
        var key = text.Trim().ToUpperInvariant();
        if (key == "")
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var found = call.All<Guild>().Where(guild => guild.WorldId == Worlds.OfGuilds && guild.NameKey.Contains(key))
            .Page(0, MostFound);
        return new() { _0 = true, _1 = [.. found.Select(GuildRecords.PublicRecord)] };
    }

    // Lists the guilds that the player has asked to join, or those that have invited the player.
    [Handler]
    static guild.get_user_guild_req_res ListGuilds(Call call, string status)
    {
        var own = call.Player.Get<GuildMembership>();
        var guilds = (IsAsked(status) ? own.Asked : own.InvitedBy).Select(call.Find<Guild>).OfType<Guild>();
        return new() { _0 = true, _1 = [.. guilds.Select(GuildRecords.PublicRecord)] };
    }

    [Handler]
    static guild.get_guild_req_member_list_res ListPeople(Call call, long guildSeq, string status)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        var isAsked = IsAsked(status);
        guild.Demand(call.Player, isAsked ? GuildRight.Admit : GuildRight.Invite);
        return new()
        {
            _0 = true,
            _1 = [.. (isAsked ? guild.Asking : guild.Invited).OrderBy(entry => entry.Value)
                .Select(entry => GuildRecords.Describe(guild, entry.Key, entry.Value, status))],
        };
    }

    static bool IsAsked(string status)
        => status is Asked or Invited ? status == Asked : throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    // --- Asking and inviting

    // Handles two kinds of request. If `from` is "U", the caller asks to join the guild, and `target` is the caller. If
    // it is "G", the caller invites the player `target` to the guild.
    [Handler]
    static guild.request_join_res Request(Call call, long guildSeq, long target, string from)
    {
        var player = call.Player;
        switch (from)
        {
            case FromPlayer when target == player.UserSeq:
                return new() { _0 = true, _1 = Ask(player, GuildCalls.Find(call, guildSeq)) };
            case FromGuild when target != player.UserSeq:
                var guild = player.OwnGuild(guildSeq);
                guild.Demand(player, GuildRight.Invite);
                Invite(guild, call.FindPlayer(target) ?? throw new CallError(ERR_CODE_GUILD_USER_NOT_FOUND));
                return new() { _0 = true, _1 = Invited };
            default:
                throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        }
    }

    // Asks to join a guild, or joins it at once if it is open to all. Returns the guild's JOIN_TYPE.
    static string Ask(Player player, Guild guild)
    {
        player.MustHaveOpened("MAIN_GUILD");
        var own = player.Get<GuildMembership>();
        if (own.GuildSeq != 0)
            throw new CallError(ERR_CODE_GUILD_ALREADY_IN_GUILD);
        // Who has lent his guild to a doll may come back without an invitation, for dolls invite nobody.
        var isOwner = guild.GivenBy == player.UserSeq && guild.IsLedByDoll();
        if (guild.JoinType == Guild.InvitesOnly && !isOwner)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "초대를 받아야 들어갈 수 있는 길드입니다.");
        if (own.InvitedBy.Contains(guild.Seq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_INVITED);
        if (guild.JoinType == Guild.OpenToAll)
        {
            Guilds.Join(guild, player);
            return guild.JoinType;
        }
        if (guild.IsFull || guild.Asking.Count >= MostAsking)
            throw new CallError(ERR_CODE_GUILD_MEMBER_OVERFLOW);
        if (own.Asked.Count >= MostRequests)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "한꺼번에 너무 많은 길드에 신청했습니다.");
        if (guild.Asking.TryAdd(player.UserSeq, player.Tx.Now))
        {
            own.Asked.Add(guild.Seq);
            guild.TellStaff(new("REQUESTED_USER_LIST_UPDATE"));
        }
        return guild.JoinType;
    }

    static void Invite(Guild guild, Player target)
    {
        var own = target.Get<GuildMembership>();
        if (own.GuildSeq != 0)
            throw new CallError(ERR_CODE_GUILD_ALREADY_IN_GUILD);
        if (!target.HasOpened("MAIN_GUILD"))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "아직 길드에 들어올 수 없는 사람입니다.");
        if (target.Options.Contains("REJECT_GUILD"))
            throw new CallError(ERR_CODE_GUILD_CANT_INVITE_REJECT);
        if (guild.Asking.ContainsKey(target.UserSeq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_REQUESTED);
        if (guild.IsFull || guild.Invited.Count >= MostAsking)
            throw new CallError(ERR_CODE_GUILD_MEMBER_OVERFLOW);
        if (!guild.Invited.TryAdd(target.UserSeq, target.Tx.Now))
            throw new CallError(ERR_CODE_GUILD_IS_INVITED);
        own.InvitedBy.Add(guild.Seq);
        target.Push(new("GUILD_REQUEST", guild.Name) { IntValue = guild.Members.Count, StringValue = $"{guild.Seq}" });
    }

    [Handler]
    static guild.cancel_request_res Withdraw(Call call, long guildSeq)
    {
        var (player, guild) = (call.Player, GuildCalls.Find(call, guildSeq));
        if (!Forget(guild, player, isAsked: true))
            return default;
        guild.TellStaff(new("REQUESTED_USER_LIST_UPDATE"));
        return new() { _0 = true };
    }

    // --- Answers to requests and invitations

    // Accepts a player's request to join. Refuses the call if another member has already answered the request.
    [Handler]
    static guild.accept_request_res Admit(Call call, long userSeq)
    {
        var (guild, applicant) = FindRequest(call, userSeq);
        Guilds.Join(guild, applicant);
        Guilds.Tell(applicant, "GUILD_ACCEPTED", guild.Name);
        return new() { _0 = true };
    }

    [Handler]
    static guild.reject_request_res Refuse(Call call, long userSeq)
    {
        var (guild, applicant) = FindRequest(call, userSeq);
        Forget(guild, applicant, isAsked: true);
        guild.TellStaff(new("REQUESTED_USER_LIST_UPDATE"));
        Guilds.Tell(applicant, "GUILD_REFUSED", guild.Name);
        return new() { _0 = true };
    }

    static (Guild, Player) FindRequest(Call call, long userSeq)
    {
        var guild = call.Player.OwnGuild();
        guild.Demand(call.Player, GuildRight.Admit);
        return guild.Asking.ContainsKey(userSeq)
            ? (guild, call.GetPlayer(userSeq)) : throw new CallError(ERR_CODE_GUILD_IS_OPERATED);
    }

    [Handler]
    static guild.cancel_invite_res Uninvite(Call call, long guildSeq, long userSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Invite);
        if (call.FindPlayer(userSeq) is not { } invited || !guild.Invited.ContainsKey(userSeq))
            throw new CallError(ERR_CODE_GUILD_IS_OPERATED);
        Forget(guild, invited, isAsked: false);
        invited.Push(new("INVITED_GUILD_LIST_UPDATE"));
        return new() { _0 = true };
    }

    // Accepts a guild's invitation.
    [Handler]
    static guild.accept_invite_res Accept(Call call, long guildSeq)
    {
        var (player, guild) = FindInvitation(call, guildSeq);
        Guilds.Join(guild, player);
        guild.TellStaff(new("INVITE_USER_UPDATE", "Y") { StringValue = player.Name });
        return new() { _0 = true, _1 = guild.Record() };
    }

    [Handler]
    static guild.reject_invite_res Reject(Call call, long guildSeq)
    {
        var (player, guild) = FindInvitation(call, guildSeq);
        Forget(guild, player, isAsked: false);
        guild.TellStaff(new("INVITE_USER_UPDATE", "N") { StringValue = player.Name });
        return new() { _0 = true };
    }

    static (Player, Guild) FindInvitation(Call call, long guildSeq)
    {
        var guild = GuildCalls.Find(call, guildSeq);
        return guild.Invited.ContainsKey(call.UserSeq) ? (call.Player, guild) : throw new CallError(ERR_CODE_GUILD_IS_OPERATED);
    }

    // Removes a request or invitation from both the guild and the player. Returns false if there was none.
    static bool Forget(Guild guild, Player player, bool isAsked)
    {
        var own = player.Get<GuildMembership>();
        (isAsked ? own.Asked : own.InvitedBy).Remove(guild.Seq);
        return (isAsked ? guild.Asking : guild.Invited).Remove(player.UserSeq);
    }
}
