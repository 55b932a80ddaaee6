namespace Larkfield;

/// <summary>The switch for whether others may join the party without a request.</summary>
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

/// <summary>Opens the party page on the tab of the player's party. Without a party, opens the tab for
/// invitations.</summary>
public class PartyController : Component
{
    public string PopupMake = "PartyMakePopup";
    public VLTabManager? sqTabMgr;
    public VLTab? requestTab, infoTab;
    bool wasInParty;

    static bool IsInParty => MainDataManager.partyMgr?.CURRENT_PARTY != null;

    protected override void OnEnabled() => updateLayer();

    /// <summary>Shows the party's tab when the player has joined a party, and the tab for invitations when he has left
    /// it.</summary>
    public void OnPartyUpdated()
    {
        if (IsInParty != wasInParty)
            updateLayer();
    }

    public void updateLayer()
    {
        wasInParty = IsInParty;
        if (!sqTabMgr.Alive())
            sqTabMgr = Object.GetComponentAbove<VLTabManager>();
        if (sqTabMgr.Alive() && requestTab.Alive() && infoTab.Alive())
            sqTabMgr.setTab2((wasInParty ? infoTab : requestTab).TabKey);
    }

    /// <summary>Asks for the name of a new party. The party is only created when somebody accepts an
    /// invitation.</summary>
    public void makeParty()
    {
        if (PopupManager.showPopup(PopupMake, isFirst: true).OrNull()?.GetComponent<PopupInputHandler>() is not { } body)
            return;
        if (body.inputList is [{ } first, ..])
        {
            first.defaultText = rk.Texts.Fill("{0}의 파티", MainDataManager.userInfoMgr?.getUserInfo()?.USER_NAME);
            first.value = "";   // Clear the field so that it shows the new default text.
        }
        body.okAction = () =>
        {
            if (body.getInputValues() is [var name, ..])
                MainDataManager.partyMgr?.makeParty(name);
        };
        body.setActions();
    }

    public void leaveParty() => MainDataManager.partyMgr?.leaveParty(null);
}

/// <summary>Shows the player's current party.</summary>
public class PartyInfoController : Component
{
    protected override void OnEnabled() => showParty();

    public void showParty()
    {
        if (MainDataManager.partyMgr?.CURRENT_PARTY is { } party && Object.GetComponent<DataMapper>() is { } dm)
            dm.setData(party);
    }
}

/// <summary>Lists players who can be invited: friends, or the results of a search. A tap invites the player.</summary>
public class PartyInviteListController : ListController
{
    [State] public string key = "";
    public InputField? tempInput;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (tempInput.Alive())
            setKey(tempInput);
    }

    public void setKey(InputField? input)
    {
        if (input.Alive())
        {
            tempInput = input;
            key = input.value;
        }
        SetParameter(key.Length == 0 ? "FRIEND" : "SEARCH");
        if (key.Length == 0)
            doRedraw();
        else
            MainDataManager.getFriendDataManager()?.SearchFriendList(key);
    }

    public override List<object?> getListParam() => [key];

    public override bool listItemClicked(object?[] param)
    {
        if (param is [rk.UserInfo user, ..])
            MainDataManager.partyMgr?.inviteUser(user.USER_SEQ);
        return false;
    }

    public void DestroyAllChildren(UIGrid grid) => VLUtil.DestroyAllChildren(grid);
}

/// <summary>A party in a list. A tap asks the player whether to join it.</summary>
public class PartySlotController : Component
{
    public void clicked()
    {
        if (Object.GetComponentAbove<ListController>() is not { } list
            || Object.GetComponent<DataMapper>().OrNull()?.data is not rk.PartyInfo party || !list.listItemClicked([party]))
            return;
        var names = (party.MEMBERS ?? []).Where(member => member.USER_INFO != null)
            .Select(member => $"{member.USER_INFO!.USER_NAME}\n");
        PopupManager.showConfirmPopup(L.T("파티 초대"), rk.Texts.Fill("{0} 파티에 참가합니다.\n", party.PARTY_NAME) + string.Concat(names),
            () => MainDataManager.partyMgr?.joinParty(party.PARTY_ID, null));
    }
}

/// <summary>Tells toggles whether the player leads a party ("PARTY_MANAGER"), is in a party that players have formed
/// ("OWN_PARTY"), or is in any party, even one that the server has formed for a match (all other values).</summary>
public class PartyStatusController : Component, IToggleChecker
{
    public string status = "";
    public event EventManager.VoidDelegate? onToggleValueChanged;

    static rk.UserInfo? Player => MainDataManager.userInfoMgr?.getUserInfo();

    public bool getToggleValue(string type) => type switch
    {
        "PARTY_MANAGER" => Player?.IS_PARTY_MANAGER == true,
        "OWN_PARTY" => MainDataManager.partyMgr?.CURRENT_PARTY != null,
        _ => Player?.IN_PARTY == true,
    };
    public void checkToggleValue() => onToggleValueChanged.Raise();
    public void NotInviteParty() => PopupManager.ToastAlert(L.T("현재 지역에서는 사용할 수 없습니다."), "ToastAlertPopup", 2);
}
