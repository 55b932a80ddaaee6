namespace Larkfield;

/// <summary>Handles the buttons of the popup with another player's details.</summary>
public class UserDetailController : Component, IToggleChecker
{
    /// <summary>The popup from which this one was opened. Starting a whisper closes it too.</summary>
    public SceneObject? parentPopup;
    public event EventManager.VoidDelegate? onToggleValueChanged;
    [State] public DataMapper? dm;
    [State] public rk.UserInfo? user;

    static UserInfoDataManager? Players => MainDataManager.userInfoMgr;
    static PartyDataManager? Parties => MainDataManager.partyMgr;
    static rk.UserInfo? Player => Players?.getUserInfo();
    static rk.Stage? Stage => MainDataManager.areaNpcMgr?.CURRENT_STAGE;

    protected override void OnEnabled()
    {
        dm = Object.GetComponent<DataMapper>();
        SetUserInfo();
    }

    public void SetUserInfo()
    {
        if (dm.Alive() && Players?.SELECTED_USER is { } selected)
            dm.setData(selected);
        onToggleValueChanged.Raise();
    }

    /// <summary>Clears the selected player when the popup is closed, unless another one has been selected in the
    /// meantime.</summary>
    protected override void OnDisabled()
    {
        if (Players is { } players && ReferenceEquals(players.SELECTED_USER, Shown()))
            players.SELECTED_USER = null;
    }

    public void checkToggleValue() => onToggleValueChanged.Raise();

    public bool getToggleValue(string? type)
    {
        if (Shown() is not { } other)
            return true;
        return type switch
        {
            "INFO" => other.IS_ONLINE,
            "INVITE" => !other.IS_USER && (Parties?.CURRENT_PARTY == null || Player?.IS_PARTY_MANAGER == true)
                && Parties?.checkPartyStatus(other.USER_SEQ) == "INVITE" && other.IS_ONLINE,
            "WHISPER" => !other.IS_USER && other.IS_ONLINE,
            "FRIEND" => !other.IS_USER && MainDataManager.getFriendDataManager()?.CheckBothFriendExistInList(other.USER_SEQ) != true,
            "GUILD" => Player?.IN_GUILD == true && !other.IN_GUILD && MainDataManager.guildMgr?.getUserGuild()?.GUILD_SEQ > 0
                && MainDataManager.guildMgr.getUserGuildMember()?.STAFF_LEVEL > 0,
            "BLOCK" => !other.IS_BLOCK,
            "PARTYMANAGER" => Stage?.IS_MODE_STAGE == "N" && Player?.IS_PARTY_MANAGER == true && !other.IS_USER,
            // The way to the companion would lead out of a dungeon or match at once, and its entry would be lost.
            "PARTYFOLLOW" => Stage?.IS_MODE_STAGE != "Y" && !other.IS_USER,
            _ => false,
        };
    }

    rk.UserInfo? Shown()
    {
        if (dm.Alive())
            user = dm.data as rk.UserInfo;
        return user;
    }

    public void showUnitInfo() { }
    public void setParentPopup(SceneObject? obj) => parentPopup = obj;

    public void requestParty()
    {
        if (Shown() is { } other)
            Parties?.inviteUser(other.USER_SEQ);
    }

    /// <summary>Sends a friend request, then reloads the friends, which hides the button.</summary>
    public void requestFriend()
    {
        if (Shown() is { } other)
            MainDataManager.getFriendDataManager()?.RequestFriend(other.USER_SEQ, () =>
            {
                PopupManager.ToastAlert(rk.Texts.Fill("<{0}>님에게 친구를 신청하였습니다.", other.USER_NAME), "ToastAlertPopup", 2);
                MainDataManager.getFriendDataManager()?.LoadFriendList(checkToggleValue);
            });
    }

    public void sendWhisper()
    {
        if (Shown() is not { } other)
            return;
        PopupManager.close(Object);
        if (parentPopup.Alive())
            PopupManager.close(parentPopup);
        MainDataManager.getFriendDataManager()?.setWhisperUser(other.USER_SEQ, other.USER_NAME);
    }

    public void kickParty()
    {
        if (Stage?.REQ_PARTY == "N")
            PopupManager.ToastAlert(L.T(RkErrors.ErrString[2033]), "ToastAlertPopup", 2);
        else if (Shown() is { } other)
            PopupManager.showConfirmPopup(L.T("파티 추방"), rk.Texts.Fill("<{0}>님을 추방하시겠습니까?", other.USER_NAME),
                () => Parties?.KickUser(other.USER_SEQ));
    }

    public void delegateParty()
    {
        if (Shown() is { } other)
            PopupManager.showConfirmPopup(L.T("파티장 위임"),
                rk.Texts.Fill("<{0}>님에게 파티장을 위임하시겠습니까?", other.USER_NAME), () => Parties?.changeManager(other.USER_SEQ));
    }

    public void Follow()
    {
        if (Shown() is { } other)
            Parties?.followUser(other.USER_SEQ, is_reached: false, PopupManager.CloserOfAll());
    }
}
