namespace Larkfield;

/// <summary>A list slot for a guild member, an applicant or an invited player.</summary>
public class GuildMemberSlotController : Component
{
    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();
    rk.GuildMember? Member => this.Bound<rk.GuildMember>();

    public virtual void clicked()
    {
        if (Guilds is { } guilds && Member is { } member)
            guilds.SELECTED_GUILD_MEMBER = member;
    }

    public void reloadData() => Object.GetComponent<DataMapper>().OrNull()?.reloadData();

    public void AttendComplete()
        => Guilds?.AttendanceComplete(() => PopupManager.showAlertPopup2(L.T("출석 체크"), L.T("출석하였습니다.")));

    public void AcceptRequest()
    {
        if (Member is { } member)
            Guilds?.AcceptRequest(member.USER_SEQ, () => Tell("가입 요청 수락", "<{0}>님의 요청을 수락하였습니다.", member), Drop);
    }

    public void DenyRequest()
    {
        if (Member is { } member)
            Guilds?.RejectRequest(member.USER_SEQ, () => Tell("가입 요청 거절", "<{0}>님의 요청을 거절하였습니다.", member), Drop);
    }

    static void Tell(string title, string text, rk.GuildMember member)
        => PopupManager.showAlertPopup(L.T(title), rk.Texts.Fill(text, member.USER_INFO?.USER_NAME));

    // Removes this slot, for example when another staff member has already answered the request.
    void Drop()
    {
        if (this.Alive())
            Object.Destroy();
    }

    public void CancelInvite()
    {
        if (Member is { } member)
            Guilds?.cancelInviteUser(member.USER_SEQ,
                () => PopupManager.showAlertPopup(L.T("초대 요청 취소"), L.T("초대 요청을 취소하였습니다.")));
    }

    public void InviteParty()
    {
        if (Member is { } member)
            MainDataManager.partyMgr?.inviteUser(member.USER_SEQ);
    }

    /// <summary>Invites the guild member to the player's party, unless it already has as many members as a guild war
    /// allows.</summary>
    public void InviteParty2()
    {
        if (MainDataManager.partyMgr is { CURRENT_PARTY: not null } party
            && party.getMemberList()?.Count == MainDataProvider.getPvpProvider()?.getInfoByType("GUILD_WAR")?.USER_PER_REALM)
            PopupManager.ToastAlert(L.T("더 이상 파티원을 초대할 수 없습니다."), "ToastAlertPopup", 2);
        else
            InviteParty();
    }

    public void ShowInfoPopup()
    {
        clicked();
        if (Member != null)
            Guilds?.loadGuildMemberInfo(() => PopupManager.showPopup("GuildMemberInfoPopup"));
    }

    public void ShowRequestUserInfo()
    {
        if (Member is { } member)
            MainDataManager.userInfoMgr?.loadUserInfoBySeq(member.USER_SEQ, 0,
                () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
    }

    /// <summary>Arranges the list again when this slot is removed, to close the gap.</summary>
    protected override void OnDestroyed()
    {
        if (GetComponentAbove<UIGrid>() is { } grid)
            grid.Reposition(new_child: true);
    }
}

/// <summary>Shows the guild member that the player selected in a list. The buttons act on this member.</summary>
public class GuildMemberDataController : GuildController
{
    protected override void OnEnabled()
    {
        if (Guilds?.SELECTED_GUILD_MEMBER is { } member)
            Object.Bind(member);
    }
}

/// <summary>Shows the player's own profile.</summary>
[UnusedHere]
public class UserDataController : Component
{
    protected override void OnEnabled()
    {
        if (MainDataManager.userInfoMgr?.getUserInfo() is { } player)
            Object.Bind(player);
    }
}

/// <summary>Clears the text fields of a panel when it opens. On the search tab it also runs an empty search, which
/// shows the recommended guilds.</summary>
public class ClearUIInput : Component
{
    protected override void OnEnabled()
    {
        foreach (var input in Object.GetComponentsBelow<InputField>())
            input.value = "";
        if (Object.GetComponent<VLTabLayer>() is { TabKey: "SEARCH" })
            Object.GetComponentsBelow<Button>().FirstOrDefault().OrNull()?.onClick.Run();
    }
}
