namespace Larkfield;

/// <summary>Handles the buttons of an entry in a list of friends or players. The `DataMapper` holds either a `Friend`
/// or a `UserInfo`. Actions meant for the other type do nothing.</summary>
public class TalkFriendInfoController : Component
{
    public rk.HVTalkRoom? talkRoom;

    static FriendDataManager? Friends => MainDataManager.getFriendDataManager();
    static PartyDataManager? Parties => MainDataManager.partyMgr;

    rk.Friend? Known => Object.GetComponent<DataMapper>().OrNull()?.data as rk.Friend;
    rk.UserInfo? User => Object.GetComponent<DataMapper>().OrNull()?.data as rk.UserInfo;

    // The open popup that contains this component, or null.
    SceneObject? OwnPopup
        => PopupManager.list.Find(popup => popup.Alive() && Object.Path.StartsWith(popup.Path, StringComparison.Ordinal));

    public void requestFriend()
    {
        if (User is { } user)
            Ask("친구 신청", "<{0}>님에게 친구를 신청하시겠습니까?", user.USER_NAME, () => Friends?.RequestFriend(user.USER_SEQ,
                () => Toast("<{0}>님에게 친구를 신청하였습니다.", user.USER_NAME)));
    }

    public void cancelRequestFriend()
    {
        if (Known is { } known)
            Ask("친구 신청 취소", "<{0}>님에게 친구 신청을 취소하시겠습니까?", known.FR_NAME,
                () => Friends?.CancelRequestFriend(known.FR_USER_SEQ, null));
    }

    public void rejectFriend()
    {
        if (Known is { } known)
            Ask("친구 요청 거절", "<{0}>님의 신청을 거절하시겠습니까?", known.FR_NAME,
                () => Friends?.RejectFriend(known.FR_USER_SEQ, null));
    }

    public void acceptFriend()
    {
        if (Known is { } known)
            Ask("친구 요청 수락", "<{0}>님의 신청을 수락하시겠습니까?", known.FR_NAME,
                () => Friends?.AcceptFriend(known.FR_USER_SEQ, null));
    }

    public void deleteFriend()
    {
        if (Known is { } known)
            Delete(known.FR_USER_SEQ, known.FR_NAME, known.USER_INFO?.USER_NAME);
    }

    public void deleteFriend2()
    {
        if (User is { } user)
            Delete(user.USER_SEQ, user.USER_NAME, user.USER_NAME);
    }

    static void Delete(long seq, string? asked, string? told)
        => Ask("친구 삭제", "<{0}>님을 친구 목록에서 삭제하시겠습니까?", asked,
            () => Friends?.DeleteFriend(seq, () => Toast("<{0}>님을 친구 목록에서 삭제하였습니다.", told)));

    static void Ask(string title, string question, string? name, Action yes)
        => PopupManager.showConfirmPopup(L.T(title), rk.Texts.Fill(question, name), yes);

    static void Toast(string text, string? name) => PopupManager.ToastAlert(rk.Texts.Fill(text, name), "ToastAlertPopup", 2);

    // --- Actions on any player

    public void sendWhisper()
    {
        if (User is not { } user)
            return;
        PopupManager.close(OwnPopup);
        Friends?.setWhisperUser(user.USER_SEQ, user.USER_NAME);
    }

    public void requestParty()
    {
        if (Known is { } known)
            Parties?.inviteUser(known.FR_USER_SEQ);
    }

    public void clicked()
    {
        if (User is { } user)
            Parties?.inviteUser(user.USER_SEQ);
    }

    /// <summary>Selects this player in the list that contains his slot, for example to invite him to the party. If the
    /// party is full, shows a message instead.</summary>
    public void clicked2()
    {
        if (User is not { } user || Object.GetComponentAbove<ListController>() is not { } list)
            return;
        var most = MainDataProvider.getPvpProvider()?.getInfoByType("FIELD")?.USER_PER_REALM ?? PartyDataManager.MAX_PARTY_USER;
        if (Parties?.CURRENT_PARTY != null && Parties.getMemberList()?.Count >= most)
            PopupManager.ToastAlert(L.T("더 이상 파티원을 초대할 수 없습니다."), "ToastAlertPopup", 2);
        else
            list.listItemClicked([user]);
    }

    public void showNewFriendInfoPopup()
    {
        if (User is { } user)
            PopupManager.showPopup("NewFriendInfoPopup", isFirst: true).OrNull()?.Bind(user);
    }

    public void followUser()
    {
        if (Known is { } known)
            Parties?.followUser(known.FR_USER_SEQ, is_reached: false, PopupManager.CloserOfAll());
    }

    public void sendFriendShipPointToOne()
    {
        if (Known is { } known)
            Friends?.SendFriendShipPoint(known.FR_USER_SEQ);
    }

    public void sendFriendShipPointToAll() => Friends?.SendFriendShipPointAll();

    public void showOtherUserDetailPopup() => ShowDetails(User?.USER_SEQ ?? 0);
    public void showFriendUserDetailPopup() => ShowDetails(Known?.FR_USER_SEQ ?? 0);

    void ShowDetails(long seq)
    {
        if (seq == 0)
            return;
        var list = OwnPopup;
        MainDataManager.userInfoMgr?.loadUserInfoBySeq(seq, 0, () =>
        {
            var details = PopupManager.showPopup("UserDetailPopup", isFirst: true);
            if (list.Alive() && details.Alive())
                details.GetComponent<UserDetailController>().OrNull()?.setParentPopup(list);
        }, null);
    }

    // --- Selecting friends for a group chat

    public void checkGroupTalkFriend()
    {
        if (Known?.IS_GROUP_TALK_CHECKED == "Y")
            checkOffGroupTalkFriend();
        else
            checkOnGroupTalkFriend();
    }

    public void checkOnGroupTalkFriend() => Pick("Y");
    public void checkOffGroupTalkFriend() => Pick("N");

    void Pick(string isPicked)
    {
        if (Known is not { } known)
            return;
        known.IS_GROUP_TALK_CHECKED = isPicked;
        Object.GetComponent<DataMapper>()!.setData(known);
        Friends?.getGroupTalkListUpdated();
    }

    // --- Unused: the messenger has no conversations, but layouts can call these

    public void SetLastTalkTime() { }
    public void SetLastTalkTimeTalkRoomPopup() { }
    public void getLastTalkMessageCallback(string unread, rk.HVTalkMessage message) { }
    public void showTalkFriendInfoPopup() { }
    public void StartTalk() { }
    public void ShowTalkRoom() { }
    public void LeaveTalkRoom() { }
}
