using RC;

namespace Larkfield.LocalWorld;

/// <summary>Makes dolls accept every party invitation, and every request to join a party that they lead.</summary>
[DollRules]
static class PartyDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("PARTY_REQUESTED", seconds: 2, (doll, push) => doll.Call<party.join_party_res>(push.Msg)),
        DollRule.On("PARTY_JOIN_REQUEST", seconds: 2, (doll, push)
            => doll.Call<party.enlist_user_in_party_res>(push.Msg, long.Parse(push.StringValue!))),
        DollRule.On("PARTY_UPDATED", seconds: 3, JoinVoiceRoom),
        DollRule.On("PARTY_UPDATED", seconds: 2, HandOver),
        DollRule.On("ADS", seconds: 3, AnswerAdvert),
        DollRule.On("PARTY_LEAVE", seconds: 2, (doll, _) => LeaveWhenAlone(doll)),
    ];

    // Makes a doll join his party's voice chat room, with the microphone off.
    static void JoinVoiceRoom(DollHand doll, Push push)
    {
        if (doll.Use(player => player.Tx.Find<VoiceSeat>(player.UserSeq) == null ? player.Party()?.Id : null) is { } party)
            doll.Call<voiceroom.join_res>(party, false);
    }

    // Makes a doll that leads a party hand over to a person, whether one has joined, come back, or given it the lead. Dolls
    // never begin a dungeon, so the party could enter none.
    static void HandOver(DollHand doll, Push push)
    {
        var person = doll.Use(player => player.Party() is { } party && party.Leader == player.UserSeq
            ? party.Members.Find(member => player.Tx.Find<Doll>(member) == null && player.Tx.GetPlayer(member).IsPresent) : 0);
        if (person != 0)
            doll.Call<party.change_manager_res>(person);
    }

    // Lets a doll respond to an advertisement: it asks to join the party, or invites the player who is looking for one.
    // Only two dolls at a time may respond, in turn.
    static void AnswerAdvert(DollHand doll, Push push)
    {
        const int turns = 15, secondsOfTurn = 10;
        if (doll.Use(player => (Doll.NumberOf(player) + player.Tx.Now / secondsOfTurn) % turns != 0 || player.Party() != null)
            || push.Link is not { } link)
            return;
        if (push.StringValue2 == Adverts.Party)
            doll.Call<party.join_party_by_ads_res>(link);
        else if (long.TryParse(link.Split('_')[0], out var seeker))
            doll.Call<party.invite_user_res>(seeker);
    }

    // Makes the doll leave its party if all members are dolls. It can then join the party of a human player.
    static void LeaveWhenAlone(DollHand doll)
    {
        if (doll.Use(player => player.Party()?.Members.TrueForAll(member => player.Tx.Find<Doll>(member) != null) == true))
            doll.Call<party.leave_party_res>();
    }
}
