namespace Larkfield.LocalWorld;

/// <summary>A group of up to five players. All parties end when the server restarts. While a party has only one member,
/// it doesn't count as formed: its founder has sent invitations, but nobody has accepted yet.</summary>
[Saved("parties", UntilRestart = true)]
public sealed class Party : Entity
{
    public const int MostMembers = PartyDataManager.MAX_PARTY_USER;
    // How long an advertisement for new members is valid, in seconds.
    const int OpenFor = 600;

    /// <summary>The `UserSeq` of each member, in the order in which they joined.</summary>
    public List<long> Members { get; } = [];
    public long Leader { get; set; }

    /// <summary>The player who created the party. The current leader may be someone else.</summary>
    public long Founder { get; init; }

    /// <summary>Whether players who respond to an advertisement can join without the leader's approval.</summary>
    public bool TakesAll { get; set; }

    /// <summary>When the party last advertised for members, in Unix seconds.</summary>
    public long AdvertisedAt { get; set; }

    /// <summary>The invited players, each with the time in Unix seconds at which the invitation expires.</summary>
    public Dictionary<long, long> Invited { get; } = [];

    /// <summary>The players who have asked to join, each with the time in Unix seconds at which the request
    /// expires.</summary>
    public Dictionary<long, long> Asking { get; } = [];

    /// <summary>The players who can return only by invitation if they leave, each with the time in Unix seconds until
    /// which this applies. See `KeepOut`.</summary>
    public Dictionary<long, long> KeptOut { get; } = [];

    public string Id => $"{Seq}";
    public bool IsFormed => Members.Count > 1;

    /// <summary>Whether the player can view the party and join it without approval. `now` is in Unix seconds.</summary>
    public bool IsOpenTo(long userSeq, long now)
        => TakesAll && IsFormed && AdvertisedAt + OpenFor > now && !IsClosedTo(userSeq, now);

    /// <summary>Whether the player can't join the party without an invitation now: he is kept out, or a member has been
    /// matched, and a new member would cancel the match for everybody.</summary>
    public bool IsClosedTo(long userSeq, long now)
        => KeptOut.GetValueOrDefault(userSeq) > now || Members.Exists(member => Tx.GetPlayer(member).Match() is { HasBegun: false });

    /// <summary>Lets the player return only by invitation for a minute. Called when the leader expels him, and when he joins:
    /// somebody who joins and leaves all the time would disturb the others, but who leaves by mistake can return.</summary>
    public void KeepOut(long userSeq) => KeptOut[userSeq] = Tx.Now + Tx.Tables.Number("PARTY_REJECTED_COOLTIME");

    public bool IsFull => Members.Count >= MostMembers;

    public static Party? Find(Transaction tx, string id) => long.TryParse(id, out var seq) ? tx.Find<Party>(seq) : null;
}

/// <summary>Stores which party a player belongs to. `PartySeq` is 0 if he has none.</summary>
[Saved("party_members", UntilRestart = true)]
public sealed class PartyMembership : PlayerState
{
    public long PartySeq { get; set; }
}

/// <summary>Reported when the player joins a party, and when somebody else joins the player's party.</summary>
public sealed record JoinedParty : Deed;

/// <summary>Reported when the player leaves a party, and when somebody else leaves the player's party. `UserSeq` is the
/// player who left.</summary>
public sealed record LeftParty(long UserSeq) : Deed;

public static class Parties
{
    /// <summary>Returns the player's party. Returns null if there is none or nobody else has joined it yet.</summary>
    public static Party? Party(this Player player)
        => player.Get<PartyMembership>().PartySeq is not 0 and var seq && player.Tx.Find<Party>(seq) is { IsFormed: true } party
            ? party : null;

    /// <summary>Returns the other party members who are online. Empty if the player has no party.</summary>
    public static IEnumerable<Player> Companions(this Player player) => player.Party() is { } party
        ? party.Members.Where(seq => seq != player.UserSeq).Select(player.Tx.GetPlayer).Where(member => member.IsOnline) : [];

    /// <summary>Returns the player's party, even if nobody else has joined it yet. If there is none, creates one with
    /// the player as its only member.</summary>
    internal static Party Open(Player leader)
    {
        var own = leader.Get<PartyMembership>();
        if (leader.Tx.Find<Party>(own.PartySeq) is { } party)
            return party;
        party = leader.Tx.Add(new Party { Leader = leader.UserSeq, Founder = leader.UserSeq });
        party.Members.Add(leader.UserSeq);
        own.PartySeq = party.Seq;
        return party;
    }

    internal static void Join(Party party, Player player)
    {
        var tx = player.Tx;
        // The player may have a party of his own that nobody else has joined yet. He leaves it now.
        Leave(player, "LEAVE");
        party.Members.Add(player.UserSeq);
        foreach (var member in party.Members)
        {
            tx.GetPlayer(member).Get<PartyQuestions>().QuietUntil.Remove(player.UserSeq);
            player.Get<PartyQuestions>().QuietUntil.Remove(member);
        }
        party.Invited.Remove(player.UserSeq);
        party.Asking.Remove(player.UserSeq);
        party.KeepOut(player.UserSeq);
        player.Get<PartyMembership>().PartySeq = party.Seq;
        foreach (var member in party.Members.Select(tx.GetPlayer))
        {
            if (member != player)
                member.Push(new("PARTY_JOIN", player.Name) { IntValue = party.Members.Count });
            Tell(member, "JOIN", player.UserSeq);
            member.Did(new JoinedParty());
        }
    }

    /// <summary>Removes the player from the party, if there is one. `how` is the reason sent to the player's client:
    /// "LEAVE" or "KICKED".</summary>
    internal static void Leave(Player player, string how)
    {
        var (tx, own) = (player.Tx, player.Get<PartyMembership>());
        var party = tx.Find<Party>(own.PartySeq);
        own.PartySeq = 0;
        if (party == null)
            return;
        var wasFormed = party.IsFormed;
        party.Members.Remove(player.UserSeq);
        if (wasFormed)
        {
            Tell(player, how, player.UserSeq);
            player.Did(new LeftParty(player.UserSeq));
        }
        foreach (var member in party.Members.Select(tx.GetPlayer))
        {
            member.Push(new("PARTY_LEAVE", player.Name) { IntValue = party.Members.Count + 1 });
            Tell(member, "MEMBER_LEAVE", player.UserSeq);
            member.Did(new LeftParty(player.UserSeq));
        }
        if (!party.IsFormed)
            Dissolve(party, tx);
        else if (party.Leader == player.UserSeq)
            Lead(party, NextLeader(party)!);
    }

    // Chooses the next leader. Prefers human players to dolls, and players who are present to absent ones. Returns null if the
    // leader is alone.
    static Player? NextLeader(Party party) => party.Members.Where(seq => seq != party.Leader).Select(party.Tx.GetPlayer)
        .OrderBy(IsDoll).ThenByDescending(member => member.IsPresent).FirstOrDefault();

    static bool IsDoll(Player player) => player.Tx.Find<Doll>(player.UserSeq) != null;

    /// <summary>Replaces leaders who have signed out or lost the connection for too long, as soon as another person of their
    /// party is present. Called once a second until it returns false, when all leaders are present.</summary>
    internal static bool ReplaceLostLeaders(Transaction tx)
    {
        var waiting = tx.All<Party>().ToList().FindAll(party => !tx.GetPlayer(party.Leader).IsPresent);
        waiting.ForEach(ReplaceLostLeader);
        return waiting.Count > 0;
    }

    // Does nothing while the leader may still come back, or if nobody could use the lead.
    static void ReplaceLostLeader(Party party)
    {
        var leader = party.Tx.GetPlayer(party.Leader);
        var isLost = !leader.IsOnline || party.Tx.World.Api.IsAway(leader.UserSeq, seconds: Absences.Longest);
        if (isLost && NextLeader(party) is { IsPresent: true } next && !IsDoll(next))
            Lead(party, next);
    }

    // Makes the battle server check once a second whether parties need another leader.
    static void WatchLeaders(Transaction tx)
    {
        var battles = tx.World.Battles;
        tx.AfterCommit(() => battles.HasLostLeaders = true, key: typeof(Parties));
    }

    /// <summary>Makes a member the party's leader.</summary>
    internal static void Lead(Party party, Player leader)
    {
        if (!leader.IsPresent)
            WatchLeaders(leader.Tx);
        party.Leader = leader.UserSeq;
        foreach (var member in party.Members)
            Tell(leader.Tx.GetPlayer(member), "CHANGE_MANAGER", leader.UserSeq);
    }

    static void Dissolve(Party party, Transaction tx)
    {
        foreach (var last in party.Members)
            tx.GetPlayer(last).Get<PartyMembership>().PartySeq = 0;
        tx.Remove(party);
    }

    static void Tell(Player member, string change, long userSeq)
    {
        member.Push(new("PARTY_UPDATED", change) { LongValue = userSeq });
        member.RefreshSheet();
    }

    [OnDeed]
    static void Leave(Player player, StayedAway deed) => Leave(player, "LEAVE");

    // Makes the other members' clients reload the party, so that they show the player as away.
    [OnDeed]
    static void TellOfAbsence(Player player, SignedOut deed)
    {
        TellCompanions(player, "AWAY");
        // Another member becomes the leader at once, because it isn't certain that the old one comes back.
        if (!deed.IsReplaced && player.Party() is { } party)
            ReplaceLostLeader(party);
        WatchLeaders(player.Tx);
    }

    // Tells the party that the player has signed in again. His own client also needs this message, because it then
    // loads the party.
    [OnDeed]
    static void TellOfReturn(Player player, SignedIn deed)
    {
        if (player.Party() == null)
            return;
        player.Push(new("PARTY_UPDATED", "JOIN") { LongValue = player.UserSeq });
        TellCompanions(player, "BACK");
    }

    [OnDeed]
    static void TellOfPresence(Player player, PresenceChanged deed)
    {
        TellCompanions(player, deed.IsAway ? "AWAY" : "BACK");
        if (deed.IsAway)
            WatchLeaders(player.Tx);
    }

    [OnDeed]
    static void TellOfHero(Player player, HeroChanged deed) => TellOfHero(player);

    [OnDeed]
    static void TellOfLevel(Player player, LevelReached deed)
    {
        if (deed.Hero == player.MainHero)
            TellOfHero(player);
    }

    // Makes the clients of all members reload the party, so that they show the player's hero and his level.
    static void TellOfHero(Player player)
    {
        foreach (var member in player.Party()?.Members.Select(player.Tx.GetPlayer) ?? [])
            member.Push(new("PARTY_UPDATED", "HERO") { LongValue = player.UserSeq }, topic: "PARTY_UPDATED HERO");
    }

    static void TellCompanions(Player player, string change)
    {
        foreach (var companion in player.Companions())
            companion.Push(new("PARTY_UPDATED", change) { LongValue = player.UserSeq });
    }

    [Answers]
    static void OpenVoiceRoom(Player player, VoiceRoomAsked asked) => asked.IsOpen |= player.Party()?.Id == asked.Tag;

    // Adds the party's id to the hero's data, so that clients recognize its members in the field. Also sends the hero's
    // new battle power to the other members.
    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        if (player.Party() is not { } party)
            return;
        wanted.Changes.Add(sheet => sheet with { PartyId = (int)party.Seq });
        var power = HeroCalls.Power(player, wanted.Hero);
        foreach (var companion in player.Companions())
            companion.Push(new("PARTY_BP_UPDATED") { LongValue = player.UserSeq, IntValue = power },
                topic: $"PARTY_BP_UPDATED {player.UserSeq}");
    }
}
