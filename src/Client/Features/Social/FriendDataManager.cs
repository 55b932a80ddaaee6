using RC;

namespace Larkfield;

/// Friends, and those who may become some.
public partial class FriendDataManager : DataManager
{
    /// By the friend's USER_SEQ.
    readonly Dictionary<long, rk.Friend> friends = [];

    public event EventManager.VoidDelegate? onFriendListUpdate;

    public override void InitUser() => LoadFriendList(base.InitUser);

    public void LoadFriendList(Action? cb) => friend.get_friend_list(Server, OnReply<friend.get_friend_list_res>(reply =>
    {
        friends.Clear();
        foreach (var known in reply.list ?? [])
            friends[known.FR_USER_SEQ] = known;
        onFriendListUpdate.Raise();
        cb?.Invoke();
    }));

    public bool CheckFriendExistInList(long user_seq) => friends.ContainsKey(user_seq);
    public rk.Friend? getFriendByUserSeq(long user_seq) => friends.GetValueOrDefault(user_seq);

    /// "BOTH" for friends; others have asked, or been asked.
    public List<rk.Friend> getFriendListByStatus(string status) => [.. friends.Values.Where(known => known.STATUS == status)];
}
