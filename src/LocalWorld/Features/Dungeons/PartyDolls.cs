using RC;

namespace Larkfield.LocalWorld;

/// Dolls gladly come along, and take in whoever asks when they lead.
[DollRules]
static class PartyDolls
{
    static readonly DollRule[] Rules =
    [
        DollRule.On("PARTY_REQUESTED", seconds: 2, (doll, push) => doll.Call<party.join_party_res>(push.Msg)),
        DollRule.On("PARTY_JOIN_REQUEST", seconds: 2, (doll, push)
            => doll.Call<party.enlist_user_in_party_res>(push.Msg, long.Parse(push.StringValue!))),
        DollRule.On("PARTY_LEAVE", seconds: 2, (doll, _) => LeaveWhenAlone(doll)),
    ];

    /// A party without people would keep its dolls from everybody else.
    static void LeaveWhenAlone(DollHand doll)
    {
        if (doll.Look(player => player.Companions().All(other => player.Tx.Find<Doll>(other.UserSeq) != null)))
            doll.Call<party.leave_party_res>();
    }
}
