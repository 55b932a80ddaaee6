namespace Larkfield;

/// Lets people join without a question, or not.
public class PartyAutoJoinController : Component
{
    public void ChangeAutoJoinStatus()
    {
        var parties = MainDataManager.partyMgr;
        if (parties?.CURRENT_PARTY is not { PARTY_ID: { Length: > 0 } } party)
            Refuse(RkErrors.ERR_CODE_PARTY_NO_PARTY);
        else if (!party.IS_MANAGER)
            Refuse(RkErrors.ERR_CODE_PARTY_NO_MANAGER);
        else
            parties.ChangeJoinStatus(() => PopupManager.ToastAlert(L.T(parties.CURRENT_PARTY?.AUTO_JOIN == true
                ? "파티 가입이 [자동]으로 변경되었습니다." : "파티 가입이 [수동]으로 변경되었습니다."), "ToastAlertPopup", 2));
    }

    static void Refuse(int code) => PopupManager.showAlertPopup2(L.T("가입 형태 변경"), L.T(RkErrors.ErrString[code]));
}

/// A member of the party, and what can be done with it.
public class PartyUserController : Component
{
    [State] public DataMapper? dm;

    static PartyDataManager? Parties => MainDataManager.partyMgr;
    static bool InParty => Parties?.InParty(true) == true;
    static bool Leads => MainDataManager.userInfoMgr?.getUserInfo()?.IS_PARTY_MANAGER == true;

    long Seq => (dm.OrNull()?.data as rk.PartyUserInfo)?.USER_INFO?.USER_SEQ ?? 0;

    protected override void OnCreated()
    {
        dm = Object.GetComponent<DataMapper>();
        if (dm.Alive())
            dm.addEvent(SetXHero);
    }

    protected override void OnEnabled() => SetXHero();

    /// The portrait shows the member's life while it is in this field.
    public void SetXHero()
    {
        if (!check() || Object.GetComponent<XUIHero>() is not { } portrait)
            return;
        if (KBattleScript.s_instance.OrNull()?.FindUserUnit(Seq) is { } unit)
            portrait.SetHero(unit);
        else
            portrait.Clear();
    }

    public bool check() => dm.OrNull()?.data is rk.PartyUserInfo;

    public void clicked()
    {
        if (check())
            MainDataManager.userInfoMgr?.loadUserInfoBySeq(Seq, 0,
                () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
    }

    public void Follow()
    {
        if (check() && InParty)
            Parties!.followUser(Seq, is_reached: false, null);
    }

    public void Leave()
    {
        if (check() && InParty)
            Parties!.leaveParty(null);
    }

    public void ChangeManager()
    {
        if (check() && Leads)
            Parties?.changeManager(Seq);
    }

    public void Kick()
    {
        if (check() && Leads)
            Parties?.KickUser(Seq);
    }
}
