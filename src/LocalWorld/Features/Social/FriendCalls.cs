using RC;

namespace Larkfield.LocalWorld;

/// <summary>The calls for finding players, friend requests, friendships and friendship points.</summary>
static class FriendCalls
{
    const string DeletionCounter = "FRIEND_FRIENDSHIP_POINT", Points = "FRP";
    const int ShortestSearch = 2, MostFound = 30, MostAsked = 100, MostAround = 200;

    [Handler]
    static friend.get_friend_list_res List(Call call)
    {
        var player = call.Player;
        return new() { _0 = [.. player.Get<FriendBook>().Relations.Select(entry => Record(player, entry.Key, entry.Value))] };
    }

    // Finds other players whose names contain the text, in all worlds, because they all share the fields. The query needs
    // the list of worlds for its index.
    [Handler]
    static friend.search_friend_list_res Search(Call call, [Longest(20)] string text)
    {
        var (worlds, key) = (Array.ConvertAll(Worlds.All, world => world.WORLD_ID), text.Trim().ToUpperInvariant());
        if (key.Length < ShortestSearch)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var found = call.All<Player>().Where(other => worlds.Contains(other.WorldId) && other.NameKey.Contains(key))
            .Page(0, MostFound);
        return new() { _0 = [.. found.Where(other => other != call.Player).Select(AccountCalls.PublicProfile)] };
    }

    // Returns those of the players in `around` who are online, and with whom the caller has no friendship or open
    // request.
    [Handler]
    static friend.get_recommend_friend_list_res Recommend(Call call, [Longest(MostAround)] long[] around)
    {
        var player = call.Player;
        var book = player.Get<FriendBook>();
        return new()
        {
            _0 = [.. around.Distinct().Where(seq => seq != player.UserSeq && !book.IsOpen(seq)).Select(call.FindPlayer)
                .OfType<Player>().Where(other => other.IsOnline)
                .Take(call.Tables.Number("MAX_RECOMMEND_FRIEND_LIST", 20)).Select(AccountCalls.PublicProfile)],
        };
    }

    [Handler]
    static friend.request_friend_res Ask(Call call, long userSeq)
    {
        var player = call.Player;
        if (userSeq == player.UserSeq)
            throw new CallError(ERR_CODE_CANNOT_REQUEST_OWN);
        var other = call.FindPlayer(userSeq) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        switch (player.Get<FriendBook>().StatusOf(userSeq))
        {
            case FriendBook.Friends or FriendBook.Asked:
                return default;
            case FriendBook.WasAsked:   // each has asked the other
                Befriend(player, other);
                // His client expects only that the request was sent.
                player.Push(new("FRIEND_STATUS", FriendBook.Friends) { StringValue = $"{userSeq}" });
                return new() { _0 = true };
        }
        DemandRoom(player, other);
        if (player.Get<FriendBook>().With(FriendBook.Asked).Count() >= MostAsked)
            throw new CallError(ERR_CODE_MY_FRIEND_ACCEPT_CNT_OVER);
        if (other.Get<FriendBook>().With(FriendBook.WasAsked).Count() >= MostAsked)
            throw new CallError(ERR_CODE_OTHER_USER_FRIEND_CNT_OVER);
        Relate(player, other, FriendBook.Asked, FriendBook.WasAsked);
        return new() { _0 = true };
    }

    [Handler]
    static friend.accept_friend_res Accept(Call call, long userSeq)
    {
        if (Partner(call, userSeq, FriendBook.WasAsked) is not { } other)
            return default;
        Befriend(call.Player, other);
        return new() { _0 = true };
    }

    [Handler]
    static friend.reject_friend_res Reject(Call call, long userSeq)
        => new() { _0 = End(call, userSeq, FriendBook.WasAsked, "REJECT", "REJECTED") };

    [Handler]
    static friend.cancel_request_friend_res Withdraw(Call call, long userSeq)
        => new() { _0 = End(call, userSeq, FriendBook.Asked, "CANCEL", "CANCELED") };

    [Handler]
    static friend.delete_friend_res Delete(Call call, long userSeq)
    {
        if (Partner(call, userSeq, FriendBook.Friends) == null)
            return default;
        var player = call.Player;
        var most = call.Tables.Number("FRIEND_DAILY_DELETE_COUNT", 5);
        var counter = player.Entries(DeletionCounter);
        if (counter.Used >= most)
            throw new CallError(ERR_CODE_FRIEND_DAILY_DELETE_COUNT_OVER);
        counter.Use(1, ERR_CODE_FRIEND_DAILY_DELETE_COUNT_OVER);
        return new() { _0 = End(call, userSeq, FriendBook.Friends, "DELETE", "DELETED") };
    }

    [Handler]
    static friend.send_friendship_point_res Greet(Call call, long userSeq)
    {
        var other = Partner(call, userSeq, FriendBook.Friends);
        var isSent = other != null && Greet(call.Player, other);
        if (!isSent)
            throw new CallError(ERR_CODE_FRIENDSHIP_POINT_CANNOT_SEND);
        return new() { _0 = true };
    }

    [Handler]
    static friend.send_friendship_point_all_res GreetAll(Call call)
    {
        var player = call.Player;
        var greeted = player.Get<FriendBook>().With(FriendBook.Friends).Select(call.FindPlayer).OfType<Player>()
            .Count(other => Greet(player, other));
        return new() { _0 = greeted, _1 = greeted > 0 };
    }

    // Sends a friendship point to a friend. The sender gets one, too. Returns false if the player has already sent this
    // friend a point in the last 24 hours.
    static bool Greet(Player player, Player other)
    {
        var relation = player.Get<FriendBook>().Relations[other.UserSeq];
        if (relation.GreetAt > player.Tx.Now)
            return false;
        relation.GreetAt = player.Tx.Now + (long)TimeSpan.FromDays(1).TotalSeconds;
        player.Grant(new(Points, player.Tx.Tables.Number("FRIENDSHIP_REWARD_POINT", 1)), new("FRIEND"), WhenFull.Drop);
        other.Grant(new(Points, player.Tx.Tables.Number("FRIENDSHIP_SEND_POINT", 1)), new("FRIEND"), WhenFull.Drop);
        other.Push(new("FRIEND_STATUS", "POINT") { StringValue = $"{player.UserSeq}" });
        return true;
    }

    // Returns the player `userSeq` if he has this status in the caller's `FriendBook`, otherwise null.
    static Player? Partner(Call call, long userSeq, string status)
        => call.Player.Get<FriendBook>().StatusOf(userSeq) == status ? call.FindPlayer(userSeq) : null;

    // Ends a friendship or a friend request. Sets the caller's status to `own` and the other player's to `others`.
    // Returns false if the caller's status wasn't `status`.
    static bool End(Call call, long userSeq, string status, string own, string others)
    {
        if (Partner(call, userSeq, status) is not { } other)
            return false;
        Relate(call.Player, other, own, others);
        return true;
    }

    static void Befriend(Player player, Player other)
    {
        DemandRoom(player, other);
        Relate(player, other, FriendBook.Friends, FriendBook.Friends);
        player.Did(new BecameFriends());
        other.Did(new BecameFriends());
    }

    // Rejects the call if one of the players has the maximum number of friends.
    static void DemandRoom(Player player, Player other)
    {
        var most = player.Tx.Tables.Number("FRIEND_MAX_COUNT", 50);
        if (player.Get<FriendBook>().With(FriendBook.Friends).Count() >= most)
            throw new CallError(ERR_CODE_MY_FRIEND_ACCEPT_CNT_OVER);
        if (other.Get<FriendBook>().With(FriendBook.Friends).Count() >= most)
            throw new CallError(ERR_CODE_OTHER_USER_FRIEND_CNT_OVER);
    }

    // Saves the status of a friendship or friend request for both players: `own` in the friend list of `player`,
    // `others` in that of `other`. Only `other` is notified, because the caller's client reloads its list anyway.
    static void Relate(Player player, Player other, string own, string others)
    {
        player.Get<FriendBook>().Set(other.UserSeq, own);
        other.Get<FriendBook>().Set(player.UserSeq, others);
        other.Push(new("FRIEND_STATUS", others) { StringValue = $"{player.UserSeq}" });
    }

    static rk.Friend Record(Player player, long userSeq, Relation relation)
    {
        var other = player.Tx.GetPlayer(userSeq);
        var profile = AccountCalls.PublicProfile(other);
        return new()
        {
            USER_SEQ = player.UserSeq, FR_USER_SEQ = userSeq, FR_NAME = other.Name, STATUS = relation.Status, ROUTE = "USER",
            C_AT = At(relation.BegunAt), U_AT = At(relation.ChangedAt), FP_RESET_AT = At(relation.GreetAt),
            FR_USER_INFO = profile, FR_MAIN_UNIT = profile.MAIN_UNIT,
        };
    }

    static DateTime At(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).UtcDateTime;

    [OnDeed]
    static void TellFriends(Player player, SignedIn deed) => TellFriends(player, 0, player.LastLoginAt);

    [OnDeed]
    static void TellFriends(Player player, SignedOut deed) => TellFriends(player, 1, player.LastLogoutAt);

    [OnDeed]
    static void TellFriends(Player player, PresenceChanged deed)
        => TellFriends(player, deed.IsAway ? 1 : 0, deed.IsAway ? player.Tx.Now : player.LastLoginAt);

    static void TellFriends(Player player, int state, long at)
    {
        foreach (var friend in player.Get<FriendBook>().With(FriendBook.Friends))
            if (player.Tx.FindPlayer(friend) is { IsOnline: true } other)
                other.Push(new("FRIEND_LOGIN_INFO", $"{player.UserSeq}") { IntValue = state, StringValue = $"{at}" });
    }
}
