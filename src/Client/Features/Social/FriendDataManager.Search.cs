using RC;

namespace Larkfield;

// Players found by name, and friends selected for a group talk.
public partial class FriendDataManager
{
    List<rk.UserInfo> search_list = [];

    public void SearchFriendList(string? k)
    {
        k = (k ?? "").Trim(' ');
        if (k.Length < 2)
        {
            Toast(L.T(k.Length == 0 ? "닉네임을 입력하세요." : "최소 2글자 이상 입력하세요")!);
            return;
        }
        friend.search_friend_list(Server, k, OnReply<friend.search_friend_list_res>(reply =>
        {
            if (reply.list is not { Length: > 0 } found)
            {
                Toast(L.T("대상이 존재하지 않습니다.")!);
                return;
            }
            foreach (var profile in found)
                profile.LEADER_UNIT_INFO = profile.MAIN_UNIT;
            search_list = [.. found];
            onFriendSearchEnd.Raise();
        }));
    }

    /// <summary>Returns the players found by the search who aren't friends yet.</summary>
    public List<rk.UserInfo> getSearchFriendList() => search_list.FindAll(profile => getFriendByUserSeq(profile.USER_SEQ)?.STATUS
        is null or "CANCEL" or "CANCELED" or "REJECT" or "REJECTED" or "DELETE" or "DELETED" or "REQUESTED" or "REQUEST");

    public List<rk.UserInfo> getSearchFriendListOriginal() => search_list;
    public List<rk.UserInfo> getSearchFriendListSortOnline(string type) => [.. search_list.OrderByDescending(profile => profile.IS_ONLINE)];
    public void clearSearchFriendList() => search_list.Clear();

    public List<rk.Friend> getGroupTalkList() => getFriendListByStatus(Both).FindAll(known => known.IS_GROUP_TALK_CHECKED == "Y");
    public void clearGroupTalkCheck() => getFriendListByStatus(Both).ForEach(known => known.IS_GROUP_TALK_CHECKED = "N");
    public void getGroupTalkListUpdated() => onGroupTalkFriendListUpdated.Raise();
}
