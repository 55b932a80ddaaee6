using RC;

namespace Larkfield.LocalWorld;

/// <summary>Lets dolls answer whispers, accept friend requests, and comment in the chat on events around
/// them.</summary>
[DollRules]
static class SocialDolls
{
    static readonly string[] Answers =
    [
        "저는 옥이 할머니가 태엽을 감아 준 등불 인형이에요. 사람은 아니지만 같이 걷는 건 잘해요.",
        "저는 등불 인형이라 컴퓨터가 움직여요. 긴 대화는 어렵지만, 파티에 부르시면 바로 갈게요!",
        "등불 인형입니다. 사람이 아니에요. 머릿속에는 기름이 반, 심지가 반 들어 있어요.",
    ];

    static readonly DollRule[] Rules =
    [
        DollRule.On("M", seconds: 2, AnswerWhisper),
        DollRule.On("FRIEND_STATUS", seconds: 2, AnswerFriend),
        DollRule.Every(seconds: 20, Remark),
        DollRule.Every(seconds: 60, MakeFirstMove),
    ];

    static void AnswerWhisper(DollHand doll, Push push)
    {
        if (push.StringValue2 == "W" && push.IntValue == doll.UserSeq && Speaker(push) is { } speaker)
            doll.Call<user.send_chat_msg_res>("W", speaker, Answers[doll.Chance.Next(Answers.Length)], "");
    }

    static long? Speaker(Push push)
        => push.Link?.Split('_') is ["USER", var key] && long.TryParse(key, out var seq) ? seq : null;

    static void AnswerFriend(DollHand doll, Push push)
    {
        if (!long.TryParse(push.StringValue, out var other))
            return;
        if (push.Msg == FriendBook.WasAsked)
            doll.Call<friend.accept_friend_res>(other);
        else if (push.Msg == "POINT")
            doll.Call<friend.send_friendship_point_res>(other);
    }

    static void Remark(DollHand doll)
    {
        if (doll.Use(player => player.Tx.Get<TownTalk>().RemarkOf(player, doll.Chance)) is { } remark)
            doll.Call<user.send_chat_msg_res>("CH", 0L, remark, "");
    }

    static void MakeFirstMove(DollHand doll)
    {
        var newcomer = doll.Use(player => player.Tx.Get<Newcomers>().TakeOne());
        if (newcomer != 0)
            doll.Call<friend.request_friend_res>(newcomer);
    }
}

/// <summary>Players who will soon get a friend request from a doll, because they have just started the quest that
/// requires a friend.</summary>
[Saved("newcomers")]
sealed class Newcomers : WorldState
{
    const int QuestOfFriends = 1005, TimeToLookAround = 15;

    /// <summary>When each player started the quest for which he must make a friend, in Unix seconds, by player
    /// id.</summary>
    public Dictionary<long, long> Since { get; } = [];

    /// <summary>Returns the id of an online player to whom a doll should now send a friend request, and removes it from
    /// `Since`. Returns 0 if there is none.</summary>
    public long TakeOne()
    {
        var (userSeq, _) = Since.FirstOrDefault(entry => entry.Value + TimeToLookAround <= Tx.Now
            && Tx.FindPlayer(entry.Key)?.IsOnline == true);
        Since.Remove(userSeq);
        return userSeq;
    }

    [OnDeed]
    static void Notice(Player player, QuestBegun deed)
    {
        if (deed.QuestIdx == QuestOfFriends && player.Tx.Find<Doll>(player.UserSeq) == null)
            player.Tx.Get<Newcomers>().Since[player.UserSeq] = player.Tx.Now;
    }
}
