using System.Text.Json;
using RC;

namespace Larkfield.LocalWorld;

/// <summary>Handles calls for party invitations, requests to join a party, and the leader's actions.</summary>
static class PartyCalls
{
    // How many seconds a player has to answer an invitation or a request to join a party. This is the client's
    // countdown plus some time for slow connections.
    const int AnswerTime = 20;

    [Handler]
    static party.get_party_res Tell(Call call) => new() { _0 = call.Player.Party() is { } own ? Record(call, own) : new() };

    [Handler]
    static party.invite_user_res Invite(Call call, long userSeq)
    {
        var (player, other) = (call.Player, call.FindPlayer(userSeq));
        if (other == null || other == player)
            throw new CallError(ERR_CODE_PARTY_WRONG_TARGET);
        if (!other.IsPresent)
            throw new CallError(ERR_CODE_PARTY_LOG_OUT);
        if (other.Options.Contains("REJECT_PARTY"))
            throw new CallError(ERR_CODE_PARTY_CANT_INVITE_REJECT);
        if (other.Party() != null)
            throw new CallError(ERR_CODE_PARTY_ALREADY_PARTY_MEMBER);
        if (!AllowsParty(player))
            throw new CallError(ERR_CODE_PARTY_CANT_INVITE_STAGE);
        if (!AllowsParty(other))
            throw new CallError(ERR_CODE_PARTY_CANT_INVITE_STAGE_OTHER);
        var own = player.Party() is { } led ? MustLead(player, led) : Parties.Open(player);
        if (own.IsFull)
            throw new CallError(ERR_CODE_PARTY_CONTENTS_LIMIT_OVERFLOW);
        other.Get<PartyQuestions>().Ask(player.UserSeq);
        own.Invited[userSeq] = call.Now + AnswerTime;
        other.Push(new("PARTY_REQUESTED", own.Id) { StringValue = $"{player.UserSeq}" });
        return new() { _0 = true, _1 = other.Name };
    }

    // Describes a party to a player who is invited to it, or to anyone if it is open to all.
    [Handler]
    static party.get_invited_party_info_res Describe(Call call, string partyId, long inviter)
        => Party.Find(call, partyId) is { } found && (found.Invited.ContainsKey(call.UserSeq) || found.IsOpenTo(call.UserSeq, call.Now))
            ? new() { _0 = JsonSerializer.Serialize(Record(call, found), Json.Wire) }
            : throw new CallError(ERR_CODE_PARTY_EXPIRED_INVITE);

    [Handler]
    static party.join_party_res Accept(Call call, string partyId)
    {
        if (call.Player.Party() is { } own)
            // Of two players who invite each other and both accept, the second is already where he wants to be: the first has
            // left his own party, which ended it, for the second one's.
            return own.Founder == call.UserSeq && Party.Find(call, partyId) == null
                ? new() { _0 = true } : throw new CallError(ERR_CODE_PARTY_HAVE);
        if (Party.Find(call, partyId) is not { } found
            || found.Invited.GetValueOrDefault(call.UserSeq) < call.Now && !found.IsOpenTo(call.UserSeq, call.Now))
            throw new CallError(ERR_CODE_PARTY_EXPIRED_INVITE);
        if (found.IsFull || !AllowsParty(call.Player))
            return new() { _0 = false };
        Parties.Join(found, call.Player);
        return new() { _0 = true };
    }

    [Handler]
    static party.refuse_party_res Refuse(Call call, string partyId, int refuseType)
    {
        if (Party.Find(call, partyId) is not { } found || !found.Invited.ContainsKey(call.UserSeq))
            return new() { _0 = false };
        found.Invited.Remove(call.UserSeq);
        var isLate = refuseType == (int)PartyDataManager.RefuseType.NONRESPONSE;
        call.Player.Get<PartyQuestions>()
            .Pause(found.Leader, isLate ? "PARTY_REJECTED_NONRESPONSE_COOLTIME" : "PARTY_REJECTED_COOLTIME");
        call.FindPlayer(found.Leader)?.Push(new(isLate ? "PARTY_REFUSED_NONRESPONSE" : "PARTY_REFUSED", $"{call.UserSeq}"));
        return new() { _0 = true };
    }

    // Handles the response to a party's advertisement. `link` consists of the party's id, "_" and a stage.
    [Handler]
    static party.join_party_by_ads_res AskToJoin(Call call, string link)
    {
        var player = call.Player;
        if (player.Party() != null)
            throw new CallError(ERR_CODE_PARTY_HAVE);
        if (Party.Find(call, link.Split('_')[0]) is not { IsFormed: true } found)
            throw new CallError(ERR_CODE_PARTY_EXPIRED_INVITE);
        if (found.IsFull || !AllowsParty(player) || player.MainHero is not { } hero)
            return new() { _0 = false };
        if (found.IsClosedTo(player.UserSeq, call.Now))
            throw new CallError(ERR_CODE_PARTY_IN_BUSY);
        if (found.TakesAll)
        {
            Parties.Join(found, player);
            return new() { _0 = true, _1 = true };
        }
        var leader = call.GetPlayer(found.Leader);
        if (!leader.IsPresent)
            throw new CallError(ERR_CODE_PARTY_LOG_OUT);
        leader.Get<PartyQuestions>().Ask(player.UserSeq);
        found.Asking[player.UserSeq] = call.Now + AnswerTime;
        leader.Push(new("PARTY_JOIN_REQUEST", found.Id)
        {
            StringValue = $"{player.UserSeq}", StringValue2 = player.Name, LongValue = hero.HeroIdx, IntValue2 = hero.Level,
            LongValue2 = HeroCalls.Power(player, hero),
        });
        return new() { _0 = true };
    }

    [Handler]
    static party.enlist_user_in_party_res TakeIn(Call call, string partyId, long userSeq)
    {
        var own = MustLead(call, partyId);
        if (own.Asking.GetValueOrDefault(userSeq) < call.Now || own.IsFull
            || call.FindPlayer(userSeq) is not { IsOnline: true } other || other.Party() != null)
            return new() { _0 = false };
        Parties.Join(own, other);
        return new() { _0 = true };
    }

    [Handler]
    static party.reject_request_res TurnDown(Call call, string partyId, long userSeq)
    {
        if (!MustLead(call, partyId).Asking.Remove(userSeq))
            return new() { _0 = false };
        call.Player.Get<PartyQuestions>().Pause(userSeq, "PARTY_REJECTED_COOLTIME");
        call.FindPlayer(userSeq)?.Push(new("PARTY_REJECTED", partyId));
        return new() { _0 = true };
    }

    [Handler]
    static party.leave_party_res Leave(Call call)
    {
        if (call.Player.Party() == null)
            throw new CallError(ERR_CODE_PARTY_NO_PARTY);
        Parties.Leave(call.Player, "LEAVE");
        return new() { _0 = true };
    }

    [Handler]
    static party.kick_user_res Kick(Call call, long userSeq)
    {
        var member = Member(call, userSeq);
        member.Party()!.KeepOut(userSeq);
        Parties.Leave(member, "KICKED");
        return new() { _0 = true };
    }

    [Handler]
    static party.change_manager_res HandOver(Call call, long userSeq)
    {
        var next = Member(call, userSeq);
        if (!next.IsPresent)
            throw new CallError(ERR_CODE_PARTY_LOG_OUT);
        Parties.Lead(next.Party()!, next);
        return new() { _0 = true };
    }

    [Handler]
    static party.change_auto_join_res ToggleAutoJoin(Call call)
    {
        var own = MustLead(call.Player, call.Player.Party() ?? throw new CallError(ERR_CODE_PARTY_NO_PARTY));
        own.TakesAll = !own.TakesAll;
        return new() { _0 = true };
    }

    // Returns a member's location, so that the caller's hero can walk there. Not possible for members in an instance.
    [Handler]
    static party.follow_user_res Follow(Call call, long userSeq)
    {
        if (call.Player.Party()?.Members.Contains(userSeq) != true || userSeq == call.UserSeq)
            throw new CallError(ERR_CODE_PARTY_NO_MEMBER);
        var other = call.GetPlayer(userSeq);
        if (!other.IsOnline)
            throw new CallError(ERR_CODE_PARTY_LOG_OUT);
        var isOpen = HasChannels(other) && Gates.MayFollowTo(call.Player, other.Stage);
        var isElsewhere = isOpen && other.Stage == call.Player.Stage && other.Channel != call.Player.Channel;
        return new() { _0 = isOpen && !isElsewhere, _1 = other.Stage, _2 = other.Channel, _3 = isElsewhere };
    }

    static bool HasChannels(Player player) => player.Tx.World.Places.Find(player.Stage)?.FIELD_TYPE == "MMO";

    [Handler]
    static party.get_member_pos_res Locate(Call call) => new() { _0 = [.. call.Player.Companions().Select(Locate).OfType<rk.UserPos>()] };

    static rk.UserPos? Locate(Player player)
    {
        var battles = player.Tx.World.Battles;
        if (battles.Inspect(() => battles.HeroOf(player.UserSeq) is { } hero ? (vq.GPoint?)new vq.GPoint(hero.Position) : null)
            is not { } place)
            return null;
        return new()
        {
            USER_SEQ = player.UserSeq, USER_NAME = player.Name, STAGE_IDX = player.Stage, X = place.X, Y = place.Y, Z = place.Z,
        };
    }

    // Returns the party if the player is its leader. Otherwise refuses the call.
    static Party MustLead(Player player, Party party)
        => party.Leader == player.UserSeq ? party : throw new CallError(ERR_CODE_PARTY_NO_MANAGER);

    static Party MustLead(Call call, string partyId)
        => call.Player.Party() is { } own && own.Id == partyId
            ? MustLead(call.Player, own) : throw new CallError(ERR_CODE_PARTY_NO_PARTY);

    // Returns another member of the party that the caller leads. Refuses the call if there is no such member.
    static Player Member(Call call, long userSeq)
    {
        var own = MustLead(call.Player, call.Player.Party() ?? throw new CallError(ERR_CODE_PARTY_NO_PARTY));
        return userSeq != call.UserSeq && own.Members.Contains(userSeq)
            ? call.GetPlayer(userSeq) : throw new CallError(ERR_CODE_PARTY_NO_MEMBER);
    }

    // Whether players can join a party in the player's current stage.
    static bool AllowsParty(Player player)
        => player.Tx.World.Places.Find(player.Stage)?.REQ_PARTY != "N" || IsRestingDoll(player);

    /// <summary>Whether the player is a doll in no stage. After a match, a doll rests until it is needed again, although
    /// `Stage` still names the last one.</summary>
    internal static bool IsRestingDoll(Player player)
        => player.Tx.Find<Doll>(player.UserSeq) != null && player.Tx.World.Battles.IsFree(player.UserSeq);

    static rk.PartyInfo Record(Transaction tx, Party party)
    {
        var record = Record(tx, party.Members);
        (record.PARTY_ID, record.PARTY_NAME) = (party.Id, tx.GetPlayer(party.Leader).Name);
        (record.MANAGER, record.AUTO_JOIN) = (party.Leader, party.TakesAll);
        return record;
    }

    /// <summary>Describes a group of players as a party, with the first one as leader.</summary>
    internal static rk.PartyInfo Record(Transaction tx, List<long> members) => new()
    {
        MANAGER = members.FirstOrDefault(),
        MEMBERS = [.. members.Select(tx.GetPlayer).Select(member => new rk.PartyUserInfo
        {
            UserInfo = AccountCalls.PublicProfile(member),
            UnitInfo = member.MainHero is { } hero ? HeroCalls.Record(member, hero) : null,
        })],
    };
}
