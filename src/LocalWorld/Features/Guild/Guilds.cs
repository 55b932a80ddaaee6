namespace Larkfield.LocalWorld;

public sealed record JoinedGuild(long GuildSeq) : Deed;
public sealed record LeftGuild(long GuildSeq) : Deed;
public sealed record FoundedGuild : Deed;

/// <summary>A player's guild, join requests and invitations. `Guild.Asking` and `Guild.Invited` hold the same requests
/// and invitations for each guild.</summary>
[Saved("guild_members")]
public sealed class GuildMembership : PlayerState
{
    /// <summary>The id of the guild that the player belongs to, or 0 for none.</summary>
    public long GuildSeq { get; set; }

    /// <summary>When the player last left or was removed from a guild, in Unix seconds. For a doll, also when a guild last
    /// refused it.</summary>
    public long LeftAt { get; set; }

    /// <summary>The day of the player's last guild check-in. Stored with the player, so that changing guilds doesn't
    /// allow a second one on the same day.</summary>
    public long AttendedOn { get; set; }

    /// <summary>The last day of the most recent guild war league for which the player has claimed a reward. Stored with
    /// the player, so that changing guilds doesn't give a second reward.</summary>
    public long PaidLeague { get; set; }

    /// <summary>For each kind of battle between guilds, the start of the last round for which the player was rewarded, in Unix
    /// seconds. Stored with the player, so that changing guilds doesn't give a second reward.</summary>
    public Dictionary<string, long> PaidRounds { get; } = [];

    public bool WasPaidFor(string battle, long round) => PaidRounds.GetValueOrDefault(battle) == round;

    /// <summary>Notes that the player is rewarded for a round. Returns false if he already was, in another guild.</summary>
    public bool TakePrizeOf(string battle, long round)
    {
        if (WasPaidFor(battle, round))
            return false;
        PaidRounds[battle] = round;
        return true;
    }

    /// <summary>The ids of the guilds that the player has asked to join.</summary>
    public List<long> Asked { get; } = [];
    public List<long> InvitedBy { get; } = [];
}

/// <summary>Founds and dissolves guilds, and adds and removes members. The callers check the player's
/// permission.</summary>
public static class Guilds
{
    const int Day = 24 * 3600;

    // Migrates old databases, in which the guild's row contains the day of a member's last league reward. Copies that
    // day to the member.
    [Upgrade(3)]
    static void RememberPaidLeagues(Transaction tx)
    {
        var paid = tx.World.Store.Database.Query("""
            SELECT member.value ->> '$.UserSeq', member.value ->> '$.War.PaidLeague' AS day
            FROM guilds, json_each(guilds.data, '$.Members') member WHERE day > 0
            """, row => (UserSeq: SQLitePCL.raw.sqlite3_column_int64(row, 0), Day: SQLitePCL.raw.sqlite3_column_int64(row, 1)));
        foreach (var (userSeq, day) in paid)
            tx.GetPlayer(userSeq).Get<GuildMembership>().PaidLeague = day;
    }

    /// <summary>Returns the player's guild, or null.</summary>
    public static Guild? Guild(this Player player)
        => player.Read<GuildMembership>().GuildSeq is not 0 and var seq ? player.Tx.Find<Guild>(seq) : null;

    /// <summary>Returns the player's guild. Throws a `CallError` if it isn't the guild that the client has
    /// named.</summary>
    public static Guild OwnGuild(this Player player, long named)
    {
        var guild = player.OwnGuild();
        return guild.Seq == named ? guild : throw new CallError(ERR_CODE_GUILD_NOT_THIS_GUILD_MEMBER);
    }

    /// <summary>Returns the player's guild. Throws a `CallError` if the player has none.</summary>
    public static Guild OwnGuild(this Player player) => player.Guild() ?? throw new CallError(ERR_CODE_GUILD_NOT_IN_GUILD);

    /// <summary>Whether the player joined the guild today (calendar day). New members can't donate, bid, fight guild
    /// wars or take the tree's reward until the next day.</summary>
    public static bool JoinedToday(this Guild guild, Player player)
        => DayOf(player.Tx, guild.Get(player.UserSeq).JoinedAt) == DayOf(player.Tx, player.Tx.Now);

    // Returns the number of a calendar day, from midnight to midnight. `Morning.DayOf` counts days that start at 05:00
    // instead.
    static long DayOf(Transaction tx, long time) => (time + tx.Tables.Number("SERVER_TIME_ZONE")) / Day;

    public static Guild? Named(Transaction tx, string name)
    {
        var key = name.ToUpperInvariant();
        return tx.All<Guild>().Where(guild => guild.WorldId == Worlds.OfGuilds && guild.NameKey == key).FirstOrDefault();
    }

    internal static Guild Found(Player founder, string name, string joinType)
    {
        var (tx, own) = (founder.Tx, founder.Get<GuildMembership>());
        if (own.GuildSeq != 0)
            throw new CallError(ERR_CODE_GUILD_ALREADY_IN_GUILD);
        if (Named(tx, name) != null)
            throw new CallError(ERR_CODE_GUILD_NAME_EXIST);
        var guild = tx.Add(new Guild
        {
            WorldId = Worlds.OfGuilds, Name = name, FoundedAt = tx.Now, Emblem = tx.Tables.Number("GUILD_DEFAULT_EMBLEM_IDX"),
        });
        guild.SetJoinType(joinType);
        Enter(guild, founder, GuildMember.Master);
        return guild;
    }

    /// <summary>Adds a member. Refuses the call when the guild is full or the player has a guild.</summary>
    internal static void Join(Guild guild, Player player)
    {
        if (player.Get<GuildMembership>().GuildSeq != 0)
            throw new CallError(ERR_CODE_GUILD_ALREADY_IN_GUILD);
        if (guild.IsFull)
            throw new CallError(ERR_CODE_GUILD_MEMBER_OVERFLOW);
        Enter(guild, player, rank: 0);
        guild.Tell(new("GUILD_UPDATE"), topic: "GUILD_UPDATE", except: player.UserSeq);
    }

    static void Enter(Guild guild, Player player, int rank)
    {
        var own = player.Get<GuildMembership>();
        foreach (var asked in own.Asked.Select(player.Tx.Find<Guild>).OfType<Guild>())
            if (asked.Asking.Remove(player.UserSeq))
                asked.TellStaff(new("REQUESTED_USER_LIST_UPDATE"));
        foreach (var inviting in own.InvitedBy.Select(player.Tx.Find<Guild>).OfType<Guild>())
            if (inviting.Invited.Remove(player.UserSeq) && inviting != guild)
                inviting.TellStaff(new("INVITE_USER_UPDATE", "N") { StringValue = player.Name });
        own.Asked.Clear();
        own.InvitedBy.Clear();
        guild.Members.Add(new() { UserSeq = player.UserSeq, JoinedAt = player.Tx.Now, Rank = rank });
        guild.UpdateTakesMembers();
        own.GuildSeq = guild.Seq;
        player.RefreshSheet();
        player.Did(new JoinedGuild(guild.Seq));
    }

    /// <summary>Removes a member who leaves or is kicked. Throws a `CallError` for the guild master, who can only
    /// dissolve the guild.</summary>
    internal static void Leave(Player player)
    {
        var guild = player.OwnGuild();
        if (guild.Get(player.UserSeq) is { Rank: GuildMember.Master })
            throw new CallError(ERR_CODE_GUILD_MASTER_LEAVE_DENIED);
        Remove(guild, player);
        guild.Tell(new("GUILD_UPDATE"), topic: "GUILD_UPDATE");
    }

    internal static void Dissolve(Guild guild)
    {
        if (guild.Members.Count > 1)
            throw new CallError(ERR_CODE_GUILD_CANNOT_DELETE);
        var tx = guild.Tx;
        foreach (var asking in guild.Asking.Keys.Select(tx.FindPlayer).OfType<Player>())
        {
            asking.Get<GuildMembership>().Asked.Remove(guild.Seq);
            asking.Push(new("GUILD_CLOSED", "REQUESTED"));
        }
        foreach (var invited in guild.Invited.Keys.Select(tx.FindPlayer).OfType<Player>())
        {
            invited.Get<GuildMembership>().InvitedBy.Remove(guild.Seq);
            invited.Push(new("GUILD_CLOSED", "INVITED"));
        }
        Remove(guild, tx.GetPlayer(guild.Members[0].UserSeq));
        tx.Remove(guild);
    }

    static void Remove(Guild guild, Player player)
    {
        guild.Members.RemoveAll(member => member.UserSeq == player.UserSeq);
        guild.UpdateTakesMembers();
        (player.Get<GuildMembership>().GuildSeq, player.Get<GuildMembership>().LeftAt) = (0, player.Tx.Now);
        player.RefreshSheet();
        player.Did(new LeftGuild(guild.Seq));
    }

    /// <summary>Sends a player a notification about a guild. During a tutorial or cut scene, adds "_DELEGATE" to its
    /// type, so that the client shows it only afterwards.</summary>
    internal static void Tell(Player player, string type, string guildName)
        => player.Push(new(player.Get<NewsHold>().IsHeld(player.Tx.Now) ? $"{type}_DELEGATE" : type, guildName));

    // --- Responses to other features' events

    // Adds the guild to the hero's data, because its name is shown over the hero's head.
    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        if (player.Guild() is { } guild)
        {
            var (seq, name, emblem) = (guild.Seq, guild.Name, guild.Emblem);
            wanted.Changes.Add(sheet => sheet with { GuildSeq = seq, GuildName = name, GuildEmblem = emblem });
        }
    }

    [Answers]
    static void AddListeners(Player player, ListenersWanted wanted)
    {
        if (wanted.Channel == "GD")
            wanted.Listeners = player.Guild()?.Members.ConvertAll(member => member.UserSeq);
    }

    // Admits members to the guild's voice room. Only members with a rank above 0 may speak there.
    [Answers]
    static void OpenRoom(Player player, VoiceRoomAsked asked)
    {
        if (player.Guild() is not { } guild || asked.Tag.Replace("-", "") != GuildRecords.VoiceTag(guild).Replace("-", ""))
            return;
        (asked.IsOpen, asked.MaySpeak) = (true, guild.Get(player.UserSeq).Rank > 0);
    }

    [OnDeed]
    static void TellMembers(Player player, SignedIn deed) => TellMembers(player, 0, player.LastLoginAt);

    [OnDeed]
    static void TellMembers(Player player, SignedOut deed) => TellMembers(player, 1, player.LastLogoutAt);

    [OnDeed]
    static void TellMembers(Player player, PresenceChanged deed)
        => TellMembers(player, deed.IsAway ? 1 : 0, deed.IsAway ? player.Tx.Now : player.LastLoginAt);

    // Notifies the other members when a member's level or donations change, because the member list shows both.
    [OnDeed]
    static void TellChange(Player player, LevelReached deed) => TellChange(player);

    [OnDeed]
    static void TellChange(Player player, DonatedToGuild deed) => TellChange(player);

    static void TellChange(Player player)
        => player.Guild()?.Tell(new("GUILD_MEMBER_UPDATE"), topic: "GUILD_MEMBER_UPDATE", except: player.UserSeq);

    static void TellMembers(Player player, int state, long at)
        => player.Guild()?.Tell(new("GUILD_MEMBER_LOGIN_INFO", $"{player.UserSeq}") { IntValue = state, StringValue = $"{at}" },
            except: player.UserSeq);
}
