namespace Larkfield.LocalWorld;

/// <summary>Up to five players who play together. A restart of the world ends all parties. With a single member it
/// isn't formed yet: its founder has only invited others.</summary>
[Saved("parties", UntilRestart = true)]
public sealed class Party : Entity
{
    public const int MostMembers = PartyDataManager.MAX_PARTY_USER;
    // Seconds for which an advertisement counts.
    const int OpenFor = 600;

    /// <summary>All members, the one who joined first at the front.</summary>
    public List<long> Members { get; } = [];
    public long Leader { get; set; }

    /// <summary>The first leader, who needn't be the present one.</summary>
    public long Founder { get; init; }

    /// <summary>Whether players who answer an advertisement join without the leader's consent.</summary>
    public bool TakesAll { get; set; }

    /// <summary>When the party last advertised for members, in Unix seconds.</summary>
    public long AdvertisedAt { get; set; }

    /// <summary>The players whom the party has invited, each with the end of the time to answer, in Unix
    /// seconds.</summary>
    public Dictionary<long, long> Invited { get; } = [];

    /// <summary>The players who have asked to join, each with the end of the leader's time to answer, in Unix
    /// seconds.</summary>
    public Dictionary<long, long> Asking { get; } = [];

    /// <summary>The players whom the leader has put out, each with the time, in Unix seconds, until which they can only
    /// come back by an invitation.</summary>
    public Dictionary<long, long> Expelled { get; } = [];

    public string Id => $"{Seq}";
    public bool IsFormed => Members.Count > 1;

    /// <summary>Whether the player may look at the party and join it without asking, at a time in Unix seconds.</summary>
    public bool IsOpenTo(long userSeq, long now)
        => TakesAll && IsFormed && AdvertisedAt + OpenFor > now && Expelled.GetValueOrDefault(userSeq) <= now;
    public bool IsFull => Members.Count >= MostMembers;

    public static Party? Find(Transaction tx, string id) => long.TryParse(id, out var seq) ? tx.Find<Party>(seq) : null;
}

/// <summary>The key of the player's party; 0 without one.</summary>
[Saved("party_members", UntilRestart = true)]
public sealed class PartyMembership : PlayerState
{
    public long PartySeq { get; set; }
}

/// <summary>The player has joined a party, or another player has joined the player's party.</summary>
public sealed record JoinedParty : Deed;

/// <summary>The player has left a party, or another player has left the player's party: `UserSeq` is who left.</summary>
public sealed record LeftParty(long UserSeq) : Deed;

public static class Parties
{
    /// <summary>Returns the player's party, or null. One that isn't formed yet doesn't count.</summary>
    public static Party? Party(this Player player)
        => player.Get<PartyMembership>().PartySeq is not 0 and var seq && player.Tx.Find<Party>(seq) is { IsFormed: true } party
            ? party : null;

    /// <summary>Returns the other members of the player's party who are online; none without a party.</summary>
    public static IEnumerable<Player> Companions(this Player player) => player.Party() is { } party
        ? party.Members.Where(seq => seq != player.UserSeq).Select(player.Tx.GetPlayer).Where(member => member.IsOnline) : [];

    /// <summary>Returns the party that the player belongs to, formed or not, or creates one with only this
    /// player.</summary>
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
        Leave(player, "LEAVE");   // the player's own party that isn't formed yet
        party.Members.Add(player.UserSeq);
        foreach (var member in party.Members)
        {
            tx.GetPlayer(member).Get<PartyQuestions>().QuietUntil.Remove(player.UserSeq);
            player.Get<PartyQuestions>().QuietUntil.Remove(member);
        }
        party.Invited.Remove(player.UserSeq);
        party.Asking.Remove(player.UserSeq);
        party.Expelled.Remove(player.UserSeq);
        player.Get<PartyMembership>().PartySeq = party.Seq;
        foreach (var member in party.Members.Select(tx.GetPlayer))
        {
            if (member != player)
                member.Push(new("PARTY_JOIN", player.Name) { IntValue = party.Members.Count });
            Tell(member, "JOIN", player.UserSeq);
            member.Did(new JoinedParty());
        }
    }

    /// <summary>Takes the player out of the party, if there is one. `how` tells the player's client the reason: "LEAVE"
    /// or "KICKED".</summary>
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
            Lead(party, NextLeader(party, tx));
    }

    // Chooses who leads the party after the present leader: rather a person than a doll, and rather one who is here.
    static Player NextLeader(Party party, Transaction tx) => party.Members.Where(seq => seq != party.Leader).Select(tx.GetPlayer)
        .OrderBy(IsDoll).ThenByDescending(member => member.IsOnline).First();

    static bool IsDoll(Player player) => player.Tx.Find<Doll>(player.UserSeq) != null;

    /// <summary>Makes a member the party's leader.</summary>
    internal static void Lead(Party party, Player leader)
    {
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

    // The others' clients load the party again, and show who is away.
    [OnDeed]
    static void TellOfAbsence(Player player, SignedOut deed)
    {
        TellCompanions(player, "AWAY");
        // The others needn't wait for a leader who may not come back.
        if (!deed.IsReplaced && player.Party() is { } party && party.Leader == player.UserSeq
            && NextLeader(party, player.Tx) is { IsOnline: true } next && !IsDoll(next))
            Lead(party, next);
    }

    // Tells also the player's own client of the party: it only asks for one when it is told so.
    [OnDeed]
    static void TellOfReturn(Player player, SignedIn deed)
    {
        if (player.Party() == null)
            return;
        player.Push(new("PARTY_UPDATED", "JOIN") { LongValue = player.UserSeq });
        TellCompanions(player, "BACK");
    }

    static void TellCompanions(Player player, string change)
    {
        foreach (var companion in player.Companions())
            companion.Push(new("PARTY_UPDATED", change) { LongValue = player.UserSeq });
    }

    [OnDeed]
    static void OpenVoiceRoom(Player player, VoiceRoomAsked asked) => asked.IsOpen |= player.Party()?.Id == asked.Tag;

    // Adds the party to the hero's sheet, so that clients know its members in the field, and tells the other members
    // the hero's new battle power.
    [OnDeed]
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
