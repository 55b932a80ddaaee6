namespace Larkfield;

/// <summary>The voice chat panel, with one button to join or leave the party's room and one for the guild's
/// room.</summary>
public class VoiceTalkController : Component
{
    public Label? partyActionLabel, guildActionLabel;

    /// <summary>Overlays that cover a tab if the player has no party or no guild.</summary>
    public SceneObject? bgPartyNone, bgGuildNone;
    public SceneObject? tabGuild;

    static VoiceTalkDataManager? Voices => MainDataManager.getVoiceTalkDataManager();
    static VoiceTalkType Current => VoiceTalkDataManager.currentTalkRoom.talkType;
    static rk.UserInfo? Player => MainDataManager.userInfoMgr?.getUserInfo();

    protected override void OnEnabled()
    {
        onEvent();
        Voices?.setVoidDelegate("onJoinedEvent", onEvent);
        Voices?.setVoidDelegate("onLeavedEvent", onEvent);
    }

    protected override void OnDisabled()
    {
        Voices?.removeVoidDelegate("onJoinedEvent", onEvent);
        Voices?.removeVoidDelegate("onLeavedEvent", onEvent);
    }

    public void onEvent()
    {
        checkGuildJoined();
        checkPartyJoined();
        Show(partyActionLabel, Current is VoiceTalkType.Party or VoiceTalkType.Mode);
        Show(guildActionLabel, Current == VoiceTalkType.Guild);

        static void Show(Label? label, bool isIn)
        {
            if (label.Alive())
                label.text = L.T(isIn ? "퇴장" : "입장") ?? "";
        }
    }

    /// <summary>Whether the guild's voice room is available. It is only open during guild battles.</summary>
    public bool checkGuildContent()
        => MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_TYPE is "GUILD_SIEGE" or "CLASH_ROYAL";

    public void checkGuildJoined()
    {
        tabGuild.OrNull()?.SetActive(checkGuildContent());
        bgGuildNone.OrNull()?.SetActive(Player?.IN_GUILD != true);
    }

    public void checkPartyJoined() => bgPartyNone.OrNull()?.SetActive(Player?.IN_PARTY != true);

    public void onActionParty()
    {
        if (Voices?.IsJoinableVoiceTalk(false) != true)
            return;
        var isMode = MainDataManager.partyMgr?.MODE_PARTY != null;
        if (!isMode && MainDataManager.partyMgr?.CURRENT_PARTY == null)
            PopupManager.showAlertPopup2(L.T("보이스톡 알림"), L.T("파티에 참가하지 않으면 파티 보이스 채팅을 사용하실 수 없습니다."));
        else if (Current is VoiceTalkType.Party or VoiceTalkType.Mode)
            Voices.LeaveTalkRoom(Current);
        else
            Voices.JoinVoiceTalkRoom(isMode ? VoiceTalkType.Mode : VoiceTalkType.Party,
                isMode ? VoiceTalkDataManager.ModeTag : VoiceTalkDataManager.PartyTag, false, Current == VoiceTalkType.None);
    }

    public void onActionGuild()
    {
        if (Voices?.IsJoinableVoiceTalk(false) != true)
            return;
        if (Current == VoiceTalkType.Guild)
            Voices.LeaveTalkRoom(VoiceTalkType.Guild);
        else
            Voices.JoinVoiceTalkRoom(VoiceTalkType.Guild, VoiceTalkDataManager.GuildTag, false, Current == VoiceTalkType.None);
    }
}

/// <summary>A member of the voice room. For other players, the button mutes them on this device; for the player, it
/// switches the microphone.</summary>
public class VoiceTalkUserController : Component
{
    DataMapper? dm;

    protected override void OnCreated() => dm = Object.GetComponent<DataMapper>();

    public void onChangeState() { }

    public void onBtnAction()
    {
        if (dm.OrNull()?.data is not rk.HVVoiceTalkProfile row || MainDataManager.getVoiceTalkDataManager() is not { } voices)
            return;
        if (row.IS_OTHER_USER)
            voices.setMuteVoiceTalkUser(row.VoiceTalkProfile);
        else if (SDKManager.instance.OrNull()?.vlNativeMgr.OrNull() is { } device)
        {
            if (device.isHeadsetOn)
                voices.setVoiceTalkSpeak(!voices.getUserSpeakVoiceTalk());
            else
                PopupManager.showAlertPopup2(L.T("보이스톡 알림"),
                    L.T("헤드폰이 연결되어 있지 않습니다.\n말하기 기능을 사용하시려면 헤드폰을 연결 해 주세요."));
        }
        dm!.reloadData();
    }
}

/// <summary>Hides its object if voice chat is disabled by the server.</summary>
public class VoiceTalkLayerController : Component
{
    protected override void OnCreated()
    {
        if (!OptionController.VoiceTalkEnabled)
            Object.SetActive(false);
    }
}
