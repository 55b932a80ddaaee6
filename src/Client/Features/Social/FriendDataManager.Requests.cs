using RC;

namespace Larkfield;

// Friend requests and the replies to them, removal of friends, and friendship points.
public partial class FriendDataManager
{
    // Players for whom a friend request is still waiting for the server's reply.
    readonly HashSet<long> openRequests = [];

    public void RequestFriend(long fr_user_seq, Action? cb) => AskOnce<friend.request_friend_res>(fr_user_seq,
        answer => friend.request_friend(Server, fr_user_seq, answer), reply => reply.ret, cb);

    public void CancelRequestFriend(long fr_user_seq, Action? cb) => AskOnce<friend.cancel_request_friend_res>(fr_user_seq,
        answer => friend.cancel_request_friend(Server, fr_user_seq, answer), reply => reply.ret, cb);

    public void RejectFriend(long fr_user_seq, Action? cb) => AskOnce<friend.reject_friend_res>(fr_user_seq,
        answer => friend.reject_friend(Server, fr_user_seq, answer), reply => reply.ret, cb);

    public void AcceptFriend(long fr_user_seq, Action? cb) => AskOnce<friend.accept_friend_res>(fr_user_seq,
        answer => friend.accept_friend(Server, fr_user_seq, answer), reply => reply.ret, cb);

    // Sends a request about a player. Further clicks before the reply are ignored.
    void AskOnce<T>(long fr_user_seq, Action<Action<T, APIError?>> ask, Func<T, bool> hasChanged, Action? cb)
    {
        if (!openRequests.Add(fr_user_seq))
            return;
        var take = OnReply<T>(reply =>
        {
            if (hasChanged(reply))
                LoadFriendList(null);
            cb?.Invoke();
        });
        ask((reply, error) =>
        {
            openRequests.Remove(fr_user_seq);
            take(reply, error);
        });
    }

    /// <summary>Removes a friend. The server limits how many can be removed per day.</summary>
    public void DeleteFriend(long fr_user_seq, Action? cb)
    {
        var counter = MainDataProvider.getTryCountProvider()?.getInfoByKey(DeletionCounter)?.TRY_CNT_IDX ?? 0;
        var most = SettingProvider.GlobalSetting.FRIEND_DAILY_DELETE_COUNT;
        if (counter != 0 && MainDataManager.tryCntMgr?.GetInfo(counter)?.CNT >= most)
        {
            Toast(L.T("친구는 하루에 최대 _COUNT_명까지 삭제할 수 있습니다.")!.Replace("_COUNT_", $"{most}"));
            return;
        }
        friend.delete_friend(Server, fr_user_seq, OnReply<friend.delete_friend_res>(reply =>
        {
            if (reply.ret)
                LoadFriendList(null);
            MainDataManager.tryCntMgr?.LoadTryCount(counter, false, null, null);
            cb?.Invoke();
        }));
    }

    public void SendFriendShipPoint(long fr_user_seq)
        => friend.send_friendship_point(Server, fr_user_seq, OnCoveredReply<friend.send_friendship_point_res>(_ =>
    {
        Toast(L.T("우정포인트 _POINT_ 포인트를 획득하였습니다.")!.Replace("_POINT_", $"{PointsFor(1)}"));
        LoadFriendList(null);
    }));

    public void SendFriendShipPointAll()
        => friend.send_friendship_point_all(Server, OnCoveredReply<friend.send_friendship_point_all_res>(reply =>
    {
        if (reply.fr_cnt == 0)
        {
            Toast(L.T("우정 포인트를 보낼 친구가 없습니다.")!);
            return;
        }
        Toast(L.T("_COUNT_명의 친구에게 우정포인트를 보냈습니다.\n우정포인트 _POINT_ 포인트를 획득하였습니다.")!
            .Replace("_COUNT_", $"{reply.fr_cnt}").Replace("_POINT_", $"{PointsFor(reply.fr_cnt)}"));
        LoadFriendList(null);
    }));

    static int PointsFor(int friends) => SettingProvider.GlobalSetting.FRIENDSHIP_REWARD_POINT * friends;

    /// <summary>Loads players in this field who could become friends. `cb` isn't called if there are none.</summary>
    public void LoadRecommendFriendList(Action<rk.UserInfo[]>? cb)
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE == null)
        {
            Log.Error("No Stage Info");
            return;
        }
        if (KBattleScript.s_instance.OrNull()?.GetUserSeqs(includeMe: false) is not { Count: > 0 } around)
            return;
        friend.get_recommend_friend_list(Server, [.. around], OnReply<friend.get_recommend_friend_list_res>(reply =>
        {
            var found = reply.recommendUserInfoList ?? [];
            foreach (var profile in found)
                profile.LEADER_UNIT_INFO = profile.MAIN_UNIT;
            cb?.Invoke(found);
        }));
    }
}
