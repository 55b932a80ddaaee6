using RC;

namespace Larkfield.LocalWorld;

static class PartyState
{
    const int Followers = 4, Friends = 3, Askers = 2;

    // The player has level 10, is in the meadow, and leads a party of four dolls. Three others are friends, and two
    // have sent friend requests.
    [StartingState("party")]
    static void Make(StartingPlayer start)
    {
        start.Become("meadow:101:10");
        var world = start.World;
        var dolls = world.Store.Use(tx =>
        {
            QuestStates.OpenAll(tx.GetPlayer(start.UserSeq));
            tx.GetPlayer(start.UserSeq).GoOnline();
            return Enumerable.Range(0, Followers + Friends + Askers).Select(number =>
            {
                var doll = Doll.Find(tx, number);
                tx.GetPlayer(doll).GoOnline();
                return doll;
            }).ToList();
        });
        foreach (var follower in dolls[..Followers])
        {
            world.Call<party.invite_user_res>(start.UserSeq, follower);
            var own = world.Store.Use(tx => tx.GetPlayer(start.UserSeq).Get<PartyMembership>().PartySeq);
            world.Call<party.join_party_res>(follower, $"{own}");
        }
        foreach (var friend in dolls[Followers..])
            world.Call<friend.request_friend_res>(friend, start.UserSeq);
        foreach (var friend in dolls[Followers..^Askers])
            world.Call<friend.accept_friend_res>(start.UserSeq, friend);
    }
}
