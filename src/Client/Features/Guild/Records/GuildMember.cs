using Larkfield;

namespace rk;

// Display properties of a guild member. Main thread only, because they read the state managers.
public partial class GuildMember
{
    const int Master = 2;

    static long OwnSeq => Session.vsession?.userInfo?.USER_SEQ ?? 0;

    public UserInfo? MEMBER_USER_INFO => USER_INFO;
    public UnitInfo? MEMBER_UNIT_INFO => UNIT_INFO;
    public GuildMemberRecord? MEMBER_RECORD => GUILD_MEMBER_RECORD;

    public Hero? HERO => UNIT_INFO is { } unit ? MainDataProvider.getHeroProvider()?.getInfo(unit.HERO_IDX) : null;
    public string UNIT_CNT_DP
        => Texts.Fill("{0}명 / {1}명", UNIT_CNT, MainDataProvider.getHeroProvider()?.getList().Count ?? 0);

    /// <summary>The player's own rank in the guild, which is 2 for its master. Only the master sees buttons such as
    /// "Kick" for this member. In his own entry, the master has rank 0, because he can't use them on himself.</summary>
    public int MY_STAFF_LEVEL
    {
        get
        {
            var guild = MainDataManager.getGuildDataManager();
            if (guild?.getUserGuild() is null or { GUILD_SEQ: 0 }
                || guild.getUserGuildMember() is not { } own || own.USER_SEQ != OwnSeq)
                return 0;
            return own.STAFF_LEVEL == Master && (USER_INFO?.USER_SEQ ?? USER_SEQ) == OwnSeq ? 0 : own.STAFF_LEVEL;
        }
    }

    public string IS_SELECTED
        => MainDataManager.getGuildDataManager()?.SELECTED_GUILD_MEMBER is { } selected && selected.USER_SEQ == USER_SEQ ? "Y" : "N";
    public string IS_USER => USER_SEQ == OwnSeq ? "Y" : "N";

    public string STAFF_LEVEL_NAME => STAFF_LEVEL switch
    {
        0 => "길드원",
        1 => "부길드장",
        Master => "길드장",
        _ => "",
    };

    public bool IS_STAFF => STAFF_LEVEL > 0;
    public bool IS_GUILD_MASTER => STAFF_LEVEL == Guild.Number("GUILD_STAFF_LEVEL_MANAGER", Master);
    public string STAFF_MARK => IS_GUILD_MASTER ? L.T("M") ?? "" : STAFF_LEVEL == 1 ? L.T("S") ?? "" : "";

    public string JOIN_DATE_DP => $"{JOIN_AT.Year}.{JOIN_AT.Month}.{JOIN_AT.Day}";
    public string? IS_ONLINE_DP => USER_INFO?.LAST_LOGIN_AT_DP;

    public string NAME_WITH_LEVEL
    {
        get
        {
            if (UNIT_INFO == null)
                Log.Error("CRASHED : UNIT_INFO is null");
            else if (HERO == null)
                Log.Error("CRASHED : HERO is null");
            else
                return $"Lv. {UNIT_INFO.LEVEL} / {HERO.HERO_NAME_S}";
            return "";
        }
    }

    public string WIN_LOSE_DRAW_DP => Texts.Fill("{0}승 {1}무 {2}패", GUILD_MEMBER_RECORD?.WIN_CNT ?? 0,
        GUILD_MEMBER_RECORD?.DRAW_CNT ?? 0, GUILD_MEMBER_RECORD?.LOSE_CNT ?? 0);
    public string ACC_WIN_DP => Texts.Fill("({0} 연승중)", GUILD_MEMBER_RECORD?.ACC_WIN ?? 0);

    /// <summary>Sort key for a descending order: the player first, then online members, then the others.</summary>
    public string SORT_GUILD_MEMBER_LIST => IS_USER == "Y" ? "U" : USER_INFO?.IS_ONLINE == true ? "T" : "F";
}
