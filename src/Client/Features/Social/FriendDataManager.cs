using System.Globalization;
using RC;

namespace Larkfield;

/// <summary>The player's friends, and players with an open friend request. The server decides the status of each
/// relation, so the whole list is loaded again after every change.</summary>
public partial class FriendDataManager : DataManager
{
    const string Both = "BOTH", DeletionCounter = "FRIEND_FRIENDSHIP_POINT";
    static readonly string[] OpenStates = [Both, "REQUEST", "REQUESTED"];

    // An immutable friend list as the server sent it. It is only replaced as a whole, so readers never see a partial
    // update.
    sealed class Book(rk.Friend[] relations)
    {
        public readonly rk.Friend[] All = relations;
        public readonly Dictionary<long, rk.Friend> BySeq = relations.GroupBy(known => known.FR_USER_SEQ)
            .ToDictionary(same => same.Key, same => same.Last());
        public readonly ILookup<string?, rk.Friend> ByStatus = relations.ToLookup(known => known.STATUS);
    }

    Book book = new([]);

    public event EventManager.VoidDelegate? onFriendListUpdate, onFriendSearchEnd, onGroupTalkFriendListUpdated;

    public override void InitUser() => LoadFriendList(base.InitUser);

    /// <summary>Loads the friend list. The old list stays until the reply, and also after an error.</summary>
    public void LoadFriendList(Action? cb) => friend.get_friend_list(Server, OnReply<friend.get_friend_list_res>(reply =>
    {
        var relations = reply.list ?? [];
        foreach (var known in relations)
        {
            known.USER_INFO = known.FR_USER_INFO;
            if (known.USER_INFO is { } profile)
                profile.LEADER_UNIT_INFO = known.FR_MAIN_UNIT;
        }
        book = new(relations);
        CountChecker.setCount("FRIEND_REQUESTED_CNT", getFriendListByStatus("REQUESTED").Count);
        onFriendListUpdate.Raise();
        cb?.Invoke();
    }));

    /// <summary>Called when another player has changed the relation to this player, for example by accepting a
    /// request.</summary>
    public void UpdateRelation(string? status, string? userSeq) => LoadFriendList(() =>
    {
        if (status == Both && long.TryParse(userSeq, CultureInfo.InvariantCulture, out var seq)
            && getFriendByUserSeq(seq) is { } friend)
            MainDataManager.Toast(rk.Texts.Fill("<{0}>님과 친구가 되었습니다.", friend.FR_NAME));
    });

    /// <summary>Whether a player is in the friend list. The list also contains open friend requests and ended
    /// friendships.</summary>
    public bool CheckFriendExistInList(long user_seq) => book.BySeq.ContainsKey(user_seq);

    /// <summary>Whether the given player is a friend of the user, or one of them has asked the other to become
    /// one.</summary>
    public bool CheckBothFriendExistInList(long user_seq)
        => book.BySeq.TryGetValue(user_seq, out var known) && OpenStates.Contains(known.STATUS);

    public rk.Friend? getFriendByUserSeq(long user_seq) => book.BySeq.GetValueOrDefault(user_seq);

    /// <summary>Returns the players with a status: "BOTH" means friends, the others are open or ended requests.</summary>
    public List<rk.Friend> getFriendListByStatus(string status)
        => [.. book.ByStatus[status].OrderBy(known => known.FRIEND_LIST_SORT_IDX)];

    public int getOnlineFriendCnt() => book.ByStatus[Both].Count(known => known.FR_USER_INFO?.IS_ONLINE == true);

    /// <summary>Called when a friend signs in (`intValue` is 0) or signs out (1). `stringValue` is the time of this in
    /// Unix seconds.</summary>
    public void updateFriendInfo(long fr_user_seq, int intValue, string? stringValue)
    {
        if (getFriendByUserSeq(fr_user_seq)?.USER_INFO is not { } profile)
            return;
        profile.IS_ONLINE = intValue == 0;
        if (long.TryParse(stringValue, NumberStyles.Integer, CultureInfo.InvariantCulture, out var at))
            switch (intValue)
            {
                case 0: profile.LAST_LOGIN_AT = at; break;
                case 1: profile.LAST_LOGOUT_AT = at; break;
            }
        updateFriendInfo(profile);
    }

    public void updateFriendInfo(rk.UserInfo? frInfo)
    {
        if (frInfo == null)
            return;
        if (getFriendByUserSeq(frInfo.USER_SEQ) is { } known)
            known.USER_INFO = frInfo;
        onFriendListUpdate.Raise();
    }

    static void Toast(string text) => PopupManager.ToastAlert(text, "ToastAlertPopup", 2);
}
