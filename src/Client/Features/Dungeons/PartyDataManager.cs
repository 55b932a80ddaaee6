namespace Larkfield;

/// <summary>Manages the player's own party and the party of the current game mode. Both are stored on the server, whose
/// pushes trigger a reload.</summary>
public partial class PartyDataManager : DataManager
{
    public const int MAX_PARTY_USER = 5;
    const string JoinSound = "Sound_UI_Total.UI_Alarm_Party_Invitation", LeaveSound = "Sound_UI_Total.UI_Alarm_Party_Withdrawal";

    public event EventManager.VoidDelegate? onPartyUpdated, onRequestRefused, onSelectedPartyUserChanged,
        onPartyMemberUnitMade, onPartyMemberOnField;

    rk.PartyInfo? curParty, modeParty;

    static long OwnSeq => MainDataManager.userInfoMgr?.getUserInfo()?.USER_SEQ ?? 0;

    // Whether the player is in the tutorial. It is always played alone, so any party is ignored.
    static bool IsTutorial => MainDataManager.areaNpcMgr?.IsTutoStage() == true;

    /// <summary>The player's own party, or null.</summary>
    public rk.PartyInfo? CURRENT_PARTY { get => curParty; set => Set(ref curParty, value); }

    /// <summary>The party that the server has formed for a match. Null if there is none.</summary>
    public rk.PartyInfo? MODE_PARTY { get => modeParty; set => Set(ref modeParty, value); }

    public override Type getDataType() => typeof(rk.PartyInfo);

    /// <summary>Raises the event with this name. Only `onPartyMemberOnField` is supported.</summary>
    public override void Fire(string? name)
    {
        if (name == nameof(onPartyMemberOnField))
            onPartyMemberOnField.Raise();
    }

    public void CallPartyMemberUnitMade() => onPartyMemberUnitMade.Raise();
    public void updateParty() => onPartyUpdated.Raise();

    public bool makeParty(string? partyName) => CURRENT_PARTY == null && !string.IsNullOrEmpty(partyName);

    /// <summary>Handles the "leave party" button. Shows a message instead if the current stage doesn't allow
    /// leaving.</summary>
    public static void AskToLeave()
    {
        if (MainDataManager.getUnitDataManager()?.MAIN_UNIT?.PARTY_MENU_AVAIL == true)
            MainDataManager.partyMgr?.leaveParty(null);
        else
            PopupManager.ToastAlert(L.T("파티 탈퇴가 불가능한 지역입니다."));
    }

    public bool leaveParty(Action? cb)
    {
        RC.party.leave_party(Server, OnCoveredReply<RC.party.leave_party_res>(_ =>
        {
            CURRENT_PARTY = null;
            cb?.Invoke();
            SoundGroups.Play(LeaveSound);
        }));
        return true;
    }

    /// <summary>Makes the player quit his own party, and forgets the party that the server formed for the game mode.
    /// Called before the player leaves a game mode.</summary>
    public void ResetParty(Action? cb)
    {
        modeParty = null;
        if (CURRENT_PARTY != null)
        {
            leaveParty(cb);
            return;
        }
        cb?.Invoke();
        onPartyUpdated.Raise();
    }

    public void loadPartyInfo()
        => RC.party.get_party(Server, OnReply<RC.party.get_party_res>(reply => Apply(reply.partyInfo)));

    public void GetMemberPosition(Action<List<rk.UserPos>>? cb)
        => RC.party.get_member_pos(Server, OnReply<RC.party.get_member_pos_res>(reply => cb?.Invoke([.. reply.posList ?? []])));

    public List<rk.PartyUserInfo>? getMemberList() => (MODE_PARTY ?? CURRENT_PARTY) is { } party ? [.. party.MEMBERS ?? []] : null;

    /// <summary>Returns the members of the party of the current game mode, and then those of the player's own party who are
    /// elsewhere.</summary>
    public List<rk.PartyUserInfo> GetMembersEverywhere() =>
    [
        .. getMemberList() ?? [],
        .. MODE_PARTY is { } mode ? (CURRENT_PARTY?.MEMBERS ?? []).Where(member => !mode.Has(member.Seq)) : [],
    ];

    public List<rk.PartyUserInfo>? getMemberListWithGuildInfo() => getMemberList();
    public List<rk.PartyUserInfo>? getPartyMemberList() => getMemberList()?.FindAll(member => member.Seq != OwnSeq);

    /// <summary>Returns the party members to show in the HUD. Returns none in PvP, where the HUD has no space for
    /// them.</summary>
    public List<rk.PartyUserInfo> getHudMemberList()
        => MainDataManager.areaNpcMgr is { CURRENT_STAGE.FIELD_TYPE: "ID" } place && !place.IsTotalRewardStage()
            ? [] : getPartyMemberList() ?? [];

    public List<rk.PartyUserInfo>? getCurrentPartyMemberList() => getPartyMemberList();

    public bool InParty(bool includeMode)
        => !IsTutorial && (includeMode ? getPartyMemberList() is { Count: > 0 } : CURRENT_PARTY != null);

    /// <summary>Whether the player with the id `user_seq` leads the party. With `includeMode`, the party of the current
    /// game mode counts instead, if there is one. Always false in the tutorial.</summary>
    public bool IsManager(long user_seq, bool includeMode)
    {
        if (IsTutorial)
            return false;
        return includeMode && MODE_PARTY is { } mode
            ? mode.PARTY_MEMBER_CNT > 1 && mode.MANAGER == user_seq
            : CURRENT_PARTY?.MANAGER == user_seq;
    }

    public bool IsPartyMember(long user_seq, bool includeMode)
        => (includeMode && MODE_PARTY != null ? MODE_PARTY : CURRENT_PARTY)?.Has(user_seq) == true;

    void Set(ref rk.PartyInfo? party, rk.PartyInfo? value)
    {
        if (party == null && value == null)
            return;
        party = value;
        onPartyUpdated.Raise();
    }

    void Apply(rk.PartyInfo? party)
    {
        var voice = MainDataManager.getVoiceTalkDataManager();
        if (string.IsNullOrEmpty(party?.PARTY_ID))
        {
            party = null;
            Log.Info("[HVVoiceTalk] Leave Voice Talk Room");
            VoiceTalkDataManager.requestTalkRoom.Clear();
            voice?.LeaveTalkRoom(VoiceTalkType.Party);
        }
        else
        {
            var room = party.PARTY_ID.Replace("-", "");
            Log.Info("[HVVoiceTalk] JoinTalk RoomTag" + room);
            voice?.JoinVoiceTalkRoom(VoiceTalkType.Party, room, true, true);
            ForgetAnswered(party);
        }
        if (MODE_PARTY is { } mode)
            mode.MEMBERS = Array.FindAll(mode.MEMBERS ?? [], member => !member.IS_MODE_LEAVED || party?.Has(member.Seq) == true);
        CURRENT_PARTY = party;
    }
}
