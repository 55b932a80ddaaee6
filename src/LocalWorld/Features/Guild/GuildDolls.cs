using RC;

namespace Larkfield.LocalWorld;

/// <summary>Rules for dolls in guilds. Twenty of the thirty dolls form four guilds of five; the others share themselves
/// out among the guilds of real players. All of them check in daily and make the smallest donation. A master also leads the
/// real players in his guild.</summary>
[DollRules]
static class GuildDolls
{
    const int Size = 5, SmallestGift = 23101, Watering = 23301;

    // Seconds for which a doll doesn't ask to join a guild after leaving one or being refused. Otherwise a master would be
    // asked again and again, and could never remove all members, which closing a guild requires. A doll also waits as long
    // for an answer before it asks another guild.
    const int TimeToForget = 24 * 3600;

    // The number of seats that dolls leave free in a guild of real players, so that more of them can join.
    const int SeatsForPeople = 5;

    // Seconds after which no more dolls join a guild whose real players have all stopped playing.
    const int LongAbsence = 14 * 24 * 3600;

    // Seconds after which a doll returns a guild to the player who has made it the master. Until then he can leave.
    const int TimeToLeave = 120;

    // A guild whose members are dolls. `WarScore` is added to the guild's score when it first enters the guild war
    // league.
    sealed record Home(string Name, string JoinType, int Emblem, int WarScore, string Notice);

    static readonly Home[] Homes =
    [
        new("새벽지기", Guild.InvitesOnly, 6, 80, "성문 기름칠은 홀숫날, 창문 닦기는 짝숫날입니다."),
        new("노을지기", Guild.InvitesOnly, 5, 45, "서쪽 망루에서 졸지 않기. 졸면 담요라도 덮기."),
        new("달빛산책", Guild.OpenToAll, 2, 15, "누구나 들어오세요. 저녁마다 분수 둘레를 세 바퀴 돕니다."),
        new("느린우체부", Guild.Asks, 4, -10, "편지는 늦어도 꼭 갑니다. 신청서도 다 읽습니다."),
    ];

    static readonly DollRule[] Rules =
    [
        DollRule.On("REQUESTED_USER_LIST_UPDATE", seconds: 5, (doll, _) => Admit(doll)),
        DollRule.Every(seconds: 60, Admit),   // No message comes for a request that was left open by the last session or master.
        DollRule.On("GUILD_REQUEST", seconds: 4, (doll, push) => doll.Call<guild.accept_invite_res>(long.Parse(push.StringValue!))),
        DollRule.On("GUILD_REFUSED", seconds: 1, (doll, _) => doll.Use(WaitADay)),
        DollRule.Every(seconds: 20, GiveBack),
        DollRule.Every(seconds: 20, MakeRoom),
        DollRule.Every(seconds: 90, AskToJoin),
        DollRule.Every(seconds: 240, AttendAndGive),
        DollRule.Every(seconds: 240, LeadPeople),
    ];

    // Returns the guild that a doll belongs to. Every third doll has no guild.
    static Home? HomeOf(Player doll)
    {
        var number = Doll.NumberOf(doll);
        return number % 3 == 2 ? null : Homes[(number / 3 * 2 + number % 3) % Homes.Length];
    }

    // Adds a doll to the guild chosen for it when it signs in. The first member creates the guild.
    [OnDeed]
    static void JoinOwnGuild(Player player, SignedIn deed)
    {
        if (player.Tx.Find<Doll>(player.UserSeq) == null || HomeOf(player) is not { } home)
            return;
        if (player.Guild() == null)
            Join(player, home);
        if (player.Guild() is { } guild && guild.Name == home.Name)
            GuildWar.GiveFirstScore(guild, home.WarScore);
    }

    static void Join(Player player, Home home)
    {
        if (Guilds.Named(player.Tx, home.Name) is not { } guild)
        {
            guild = Guilds.Found(player, home.Name, home.JoinType);
            (guild.Emblem, guild.Notice) = (home.Emblem, home.Notice);
        }
        else if (guild.Members.Count < Size && guild.IsLedByDoll())   // A player may have taken the name in a world without dolls.
        {
            Guilds.Join(guild, player);
            if (player.MainHero?.Level > player.Tx.GetPlayer(guild.Master.UserSeq).MainHero?.Level)
                guild.HandOver(player.UserSeq);
        }
    }

    /// <summary>Whether a doll decides for the guild. A sub-master leaves that to the master, and a master who will return the
    /// guild to a player leaves it to him.</summary>
    internal static bool IsLedByDoll(this Guild guild) => !IsPerson(guild, guild.Master) && OwnerOf(guild) == null;

    static bool IsPerson(Guild guild, GuildMember member) => guild.Tx.Find<Doll>(member.UserSeq) == null;

    // Makes a doll accept all requests to join its guild, unless a real player decides.
    static void Admit(DollHand doll)
    {
        foreach (var applicant in doll.Use(ApplicantsFor))
            doll.Call<guild.accept_request_res>(applicant);
    }

    static List<long> ApplicantsFor(Player doll)
        => doll.Guild() is { } guild && guild.IsLedByDoll() && guild.Allows(doll.UserSeq, GuildRight.Admit)
            ? [.. guild.Asking.Keys] : [];

    // Makes a doll that a real player has appointed master appoint him again if he stays: he couldn't take his guild back.
    static void GiveBack(DollHand doll)
    {
        if (doll.Use(FindOwner) is var (guildSeq, userSeq))
            doll.Call<guild.appoint_position_res>(guildSeq, userSeq, GuildMember.Master);
    }

    // Returns the player to whom a doll should return its guild now, or null.
    static (long GuildSeq, long UserSeq)? FindOwner(Player doll)
        => doll.Guild() is { } guild && guild.Master.UserSeq == doll.UserSeq && OwnerOf(guild) is { } owner
            && doll.Tx.Now >= guild.GivenAt + TimeToLeave ? (guild.Seq, owner.UserSeq) : null;

    // Returns the real player who has made a doll the master of his guild. Returns null if he has left it since, and for the
    // dolls' own guilds.
    static GuildMember? OwnerOf(Guild guild)
    {
        var people = guild.Members.FindAll(member => IsPerson(guild, member));
        if (guild.GivenBy != 0)
            return people.Find(member => member.UserSeq == guild.GivenBy);
        // Older versions didn't store who it was.
        return Array.Exists(Homes, home => home.Name == guild.Name) ? null
            : people.MaxBy(member => guild.Tx.GetPlayer(member.UserSeq).LastLoginAt);
    }

    static long WaitADay(Player doll) => doll.Get<GuildMembership>().LeftAt = doll.Tx.Now;

    // Makes a doll without a guild of dolls leave a guild that is nearly full, unless it has a rank there.
    static void MakeRoom(DollHand doll)
    {
        if (doll.Use(player => HomeOf(player) == null && player.Guild() is { FreeSeats: < SeatsForPeople } guild
            && guild.Get(player.UserSeq).Rank == 0))
            doll.Call<guild.leave_guild_res>();
    }

    // Lets a doll without a guild of dolls ask a guild of real players, for which it may leave another.
    static void AskToJoin(DollHand doll)
    {
        var (guildSeq, leaves) = doll.Use(player => FindGuild(player) is { } next ? (next.Seq, SayGoodbye(player, next)) : (0, false));
        if (guildSeq == 0)
            return;
        if (leaves)
            doll.Call<guild.leave_guild_res>();
        doll.Call<guild.request_join_res>(guildSeq, doll.UserSeq, "U", "");
    }

    // Tells the master of a doll's present guild by letter why dolls leave it. One letter is enough for all that go to the same
    // guild. Returns false if the doll has no guild.
    static bool SayGoodbye(Player doll, Guild next)
    {
        if (doll.Guild() is not { } guild)
            return false;
        var text = $"‘{next.Name}’ 길드에 일손이 모자라 인형 몇이 그리로 옮깁니다. 그동안 고마웠습니다.";
        var master = doll.Tx.GetPlayer(guild.Master.UserSeq);
        if (IsPerson(guild, guild.Master) && !master.Mailbox().Mails.Exists(mail => mail.Text == text))
            master.Mailbox().Send(new() { From = doll.Name, Text = text });
        return true;
    }

    // Returns the guild of real players that a doll should ask now, or null if it should stay where it is. The smallest guild
    // comes first, so that each gets some of the dolls, also if it was founded late.
    static Guild? FindGuild(Player doll)
    {
        var (tx, own, current) = (doll.Tx, doll.Get<GuildMembership>(), doll.Guild());
        var waitsForAnswer = own.Asked.Select(tx.Find<Guild>).OfType<Guild>()
            .Any(guild => guild.Asking.GetValueOrDefault(doll.UserSeq) > tx.Now - TimeToForget);
        if (HomeOf(doll) != null || waitsForAnswer || current?.Get(doll.UserSeq).Rank > 0 || tx.Now < own.LeftAt + TimeToForget)
            return null;
        var smallest = tx.All<Guild>().Where(guild => guild.WorldId == Worlds.OfGuilds && guild.TakesMembers).ToList()
            .FindAll(guild => !guild.IsLedByDoll() && guild.FreeSeats > SeatsForPeople && IsActive(guild)).MinBy(SizeOf);
        if (smallest == null || current == null || !HasPeople(current))
            return smallest;
        // A doll doesn't leave people for a guild that might refuse it.
        return smallest.JoinType == Guild.OpenToAll && SizeOf(smallest) + 1 < SizeOf(current) ? smallest : null;
    }

    static int SizeOf(Guild guild) => guild.Members.Count + guild.Asking.Count;

    // Whether a real player of the guild has played lately.
    static bool IsActive(Guild guild) => guild.Members.FindAll(member => IsPerson(guild, member))
        .ConvertAll(member => guild.Tx.GetPlayer(member.UserSeq))
        .Exists(player => player.IsOnline || player.LastLogoutAt > guild.Tx.Now - LongAbsence);

    // Makes sure that the doll can pay for the smallest donation.
    static bool EarnGift(Player player)
    {
        var gift = player.Tx.Tables.Get<rk.Product>(SmallestGift);
        if (player.Balance(gift.PAYMENT_TYPE!) < gift.PAYMENT_VALUE)
            player.Grant(new(gift.PAYMENT_TYPE!, gift.PAYMENT_VALUE), new("DOLL"), WhenFull.Drop);
        return true;
    }

    // Lets a doll check in at its guild, water the tree and donate. If it has already done so today, the server refuses the
    // calls, which is harmless.
    static void AttendAndGive(DollHand doll)
    {
        var guildSeq = doll.Use(player => player.Guild()?.Seq ?? 0);
        if (guildSeq == 0)
            return;
        doll.Call<guild.check_attendance_res>(guildSeq);
        doll.Call<guild.apply_guild_tree_love_res>(guildSeq, Watering);
        doll.Use(EarnGift);
        doll.Call<store.buy_product_res>(SmallestGift);
    }

    /// <summary>Returns how much gold a guild that a doll leads should keep when it bids for a castle. If it has real players, that
    /// is the price of the next levels of the guild and its tree, as soon as only the gold for them is missing.</summary>
    internal static long Savings(this Guild guild)
    {
        if (!HasPeople(guild))
            return 0;
        var (level, tree) = (guild.PriceOfNextLevel(), guild.Tx.Tables.Find<rk.GuildTree>(guild.TreeLevel + 1));
        return (level?.EXP <= guild.Exp ? level.COST_VALUE : 0)
            + (tree?.OPEN_LEVEL <= guild.Level && !guild.IsTreeGrowing ? tree.LEVELUP_VALUE : 0);
    }

    static bool HasPeople(Guild guild) => guild.Members.Exists(member => IsPerson(guild, member));

    // Lets the master of a guild with real players do what they need and may not do: apply for realm battles, and raise the
    // level of the guild and of its tree. The server refuses what isn't due or affordable, which is harmless.
    static void LeadPeople(DollHand doll)
    {
        var guildSeq = doll.Use(player => player.Guild() is { } guild && guild.Master.UserSeq == player.UserSeq
            && guild.IsLedByDoll() && HasPeople(guild) ? guild.Seq : 0);
        if (guildSeq == 0)
            return;
        doll.Call<pvp.wait_pvp_res>("GUILD_RVR");
        doll.Call<guild.guild_level_up_res>(guildSeq);
        doll.Call<guild.guild_tree_level_up_res>(guildSeq);
    }
}
