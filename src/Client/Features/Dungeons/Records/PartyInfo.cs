using Larkfield;

namespace rk;

public partial class PartyInfo
{
    public string EMBLEM_SPRITE_NAME => MainDataProvider.getEmblemProvider()?.getInfo(EMBLEM_IDX)?.SPRITE ?? "";
    public int PARTY_MEMBER_CNT => MEMBERS?.Length ?? 0;
    public bool IS_MANAGER => MainDataManager.getUserInfoDataManager()?.getUserInfo()?.USER_SEQ == MANAGER;

    internal bool Has(long userSeq) => MEMBERS?.Any(member => member.USER_INFO != null && member.Seq == userSeq) == true;
}

public partial class PartyUserInfo
{
    static UserInfo? Player => MainDataManager.getUserInfoDataManager()?.getUserInfo();
    static PartyDataManager? Parties => MainDataManager.getPartyDataManager();
    static VoiceTalkDataManager? Voices => MainDataManager.getVoiceTalkDataManager();

    public UserInfo? USER_INFO => UserInfo;
    public UnitInfo? LEADER_UNIT => UnitInfo;
    public Hero? LEADER_HERO => LEADER_UNIT?.HERO;
    public bool IS_USER => USER_INFO != null && Seq == Player?.USER_SEQ;

    /// <summary>The hero's level, or a note that the member is away. Members who sign out stay in the party and may
    /// come back.</summary>
    public string DETAIL_DP => USER_INFO?.IS_ONLINE == false ? L.T("잠시 자리를 비웠습니다")! : $"Lv. {LEADER_UNIT?.LEVEL}";

    internal long Seq => USER_INFO?.USER_SEQ ?? 0;

    /// <summary>The name of the member's guild, in green if it is the player's own. Empty outside of guild
    /// wars.</summary>
    public string IS_MY_GUILD
    {
        get
        {
            if (PvpDataManager.SELECTED_PVP is not { PVP_TYPE: "GUILD_WAR" } || USER_INFO is not { } user)
                return "";
            if (user.GUILD_SEQ == 0)
                return L.T("[657C85FF]길드 없음[-]");
            if (IS_USER)
                return $"[40FF00]{user.GUILD_NAME_DP}[-]";
            return $"{(user.GUILD_SEQ == Player?.GUILD_SEQ ? "[40FF00]" : "[FFFFFF80]")}{user.OTHER_GUILD_NAME_DP}[-]";
        }
    }

    public HalvernS.VoiceTalkProfile? VoiceTalkProfile => Voices?.getVoiceTalkProfile($"{Seq}");
    public bool VOICETALK_ENABLE => OptionController.VoiceTalkEnabled && Voices?.isPartyUserJoinedVoicetalk($"{Seq}") == true;

    /// <summary>True while the member is NOT muted, despite the name. Layouts use it to show the speaker
    /// icon.</summary>
    public bool IS_VOICE_MUTE => VoiceTalkProfile is { } profile && Voices?.isLocalMutedVoiceTalkProfile(profile.NickName) != true;
    public bool IS_VOICE_ON => VoiceTalkProfile?.TalkState == 1;

    public bool IS_MANAGER => USER_INFO != null && Parties?.IsManager(Seq, true) == true;

    /// <summary>Whether the player may use the party leader's menus. Refers to the local player, not to this
    /// member.</summary>
    public bool AVAIL_MANAGER_MENUS => Parties?.IsManager(Player?.USER_SEQ ?? 0, true) == true;

    /// <summary>Whether party members can be followed, promoted or removed now. Not possible while the party is in a
    /// game mode, such as a dungeon.</summary>
    public bool AVAIL_MANAGER_MODE => Parties?.MODE_PARTY is not { } mode
        || MainDataProvider.getStageProvider()?.getInfo(mode.STAGE_IDX)?.IS_MODE_STAGE != "Y";
}
