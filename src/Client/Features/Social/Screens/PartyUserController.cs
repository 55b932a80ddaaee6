namespace Larkfield;

/// <summary>A member in the party list, with buttons for actions such as following or removing this member.</summary>
public class PartyUserController : Component
{
    [State] public DataMapper? dm;

    /// <summary>Icons for the voice chat: `voiceSetting` is shown if the member takes part, `voiceSpeak` if the player
    /// hasn't muted him, `voiceOn` while he talks, and `voiceOff` while he is silent.</summary>
    public SceneObject? voiceSetting, voiceSpeak, voiceOn, voiceOff;

    const string UnitMade = "onPartyMemberOnField";

    VoiceTalkDataManager? voices;
    PartyDataManager? heard;
    Action? unitMade;

    static PartyDataManager? Parties => MainDataManager.partyMgr;
    static bool InParty => Parties?.InParty(true) == true;
    static bool Leads => MainDataManager.userInfoMgr?.getUserInfo()?.IS_PARTY_MANAGER == true;

    rk.PartyUserInfo? Member => dm.OrNull()?.data as rk.PartyUserInfo;
    long Seq => Member?.USER_INFO?.USER_SEQ ?? 0;

    protected override void OnCreated()
    {
        dm = Object.GetComponent<DataMapper>();
        if (dm.Alive())
            dm.addEvent(SetXHero);
        LoadingController.s_instance.OrNull()?.AddNoResetEvent(SetXHero);
        // Subscribe here instead of in `OnEnabled`, because the slot must also react while it is hidden.
        heard = Parties;
        heard?.setVoidDelegate(UnitMade, unitMade = SetXHero);
        LoadingController.AddLoadingDoneEvent(() =>
        {
            if (!this.Alive())
                return;
            setVoiceTalkSetting();
            ShowTalking(false);
        });
    }

    protected override void OnEnabled()
    {
        GetGuildName();
        if (voices == null && (voices = MainDataManager.getVoiceTalkDataManager()) != null)
            voices.talkSpeakEvent += speakEvent;
        if (dm.Alive())
            dm.reloadData();
        setVoiceTalkSetting();
    }

    protected override void OnDestroyed()
    {
        LoadingController.s_instance.OrNull()?.RemoveNoResetEvent(SetXHero);
        if (unitMade != null)
            heard?.removeVoidDelegate(UnitMade, unitMade);
        if (voices != null)
            voices.talkSpeakEvent -= speakEvent;
    }

    public bool check() => Member != null;

    // --- Showing whether the member is in the voice chat, is muted or talks

    public void setVoiceTalkSetting()
    {
        if (!voiceSetting.Alive() || !voiceSpeak.Alive())
            return;
        if (Member is not { } member)
        {
            Log.Info("[Tamsin] SetVoiceTalkSetting dataMapper null");
            return;
        }
        var isThere = member.VoiceTalkProfile != null;
        voiceSetting.SetActive(isThere && member.VOICETALK_ENABLE);
        voiceSpeak.SetActive(isThere && member.IS_VOICE_MUTE);
    }

    public void speakEvent(bool state, string nickname)
    {
        if (!check())
            return;
        setVoiceTalkSetting();
        if (nickname.Length == 0)
            ShowTalking(false);
        else if (nickname == $"{Seq}")
            ShowTalking(state);
    }

    void ShowTalking(bool isTalking)
    {
        voiceOn.OrNull()?.SetActive(isTalking);
        voiceOff.OrNull()?.SetActive(!isTalking);
    }

    public void SetMute() { }

    // --- The member's unit in the field

    /// <summary>Makes the portrait show the member's health while the member is in this field. Tapping it then targets
    /// the member.</summary>
    public void SetXHero()
    {
        if (!check() || Object.GetComponent<XUIHero>() is not { } portrait)
            return;
        var unit = KBattleScript.s_instance.OrNull()?.FindUserUnit(Seq);
        if (unit != null)
            portrait.SetHero(unit);
        else
            portrait.Clear();
        Object.GetOrAddComponent<UIButtonHandler>().handler = Aim;
        if (MainDataManager.partyMgr?.MODE_PARTY != null)
            Show(unit != null);
    }

    // Targets the member. If the member has left this field since the portrait was set, opens the profile instead.
    void Aim()
    {
        if (KBattleScript.s_instance.OrNull() is { } scene && scene.FindUserUnit(Seq) is { } unit)
            scene.OnClickUnit2(unit);
        else
            clicked();
    }

    /// <summary>Shows or hides this member's slot in the party list.</summary>
    public void Show(bool flag)
    {
        if (Object.ActiveSelf == flag)
            return;
        Object.SetActive(flag);
        Object.GetComponentAbove<GridMapper>().OrNull()?.redrawActiveData();
    }

    /// <summary>Loads the name of the member's guild, which is shown only in guild wars.</summary>
    public void GetGuildName()
    {
        if (PvpDataManager.SELECTED_PVP is { PVP_TYPE: "GUILD_WAR" } && Member?.USER_INFO is { GUILD_SEQ: not 0 } user)
            MainDataManager.guildMgr?.loadOtherGuildName(user.GUILD_SEQ);
    }

    // --- Actions on the member

    public void clicked()
    {
        if (check())
            MainDataManager.userInfoMgr?.loadUserInfoBySeq(Seq, 0,
                () => PopupManager.showPopup("UserDetailPopup", isFirst: true), null);
    }

    public void Follow()
    {
        if (check() && InParty)
            Parties!.followUser(Seq, is_reached: false, PopupManager.CloserOfAll());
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
