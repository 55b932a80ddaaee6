using System.Globalization;
using RC;

namespace Larkfield;

/// <summary>
/// The player's guild: its record, its members and its relations with other guilds.
///
/// Each successful reply replaces the whole list or record, then runs the caller's callback, then raises the event.
/// A reply whose `result` is false is ignored.
/// </summary>
public partial class GuildDataManager : DataManager
{
    const string Toast = "ToastAlertPopup", Sounds = "Sound_UI_Total.UI_Alarm_Guild_";
    const int Online = 0, Offline = 1;

    rk.Guild userGuild = new();
    rk.GuildMember myGuildMember = new();
    rk.GuildMember? selected_guild_member;
    List<rk.GuildMember>? member_list;

    public event EventManager.VoidDelegate? onMyGuildUpdated, onMyGuildMemberListUpdated, onMemberOnlineCntUpdated,
        onSelectedGuildMemberChanged, onStaffChanged;

    static long OwnSeq => Server.userInfo?.USER_SEQ ?? 0;
    static UserInfoDataManager? Players => MainDataManager.userInfoMgr;
    static rk.Stage? Stage => MainDataManager.areaNpcMgr?.CURRENT_STAGE;

    /// <summary>The player's guild; its GUILD_SEQ is 0 for a player without one.</summary>
    public rk.Guild getUserGuild() => userGuild;
    public rk.GuildMember getUserGuildMember() => myGuildMember;

    public override Type getDataType() => typeof(rk.Guild);

    // --- Loading the player's guild

    /// <summary>Loads the guild after the login. The login continues even if the server refuses to send guild
    /// data.</summary>
    public override void InitUser()
    {
        LoadGuildInfo(base.InitUser, loadMember: true, refused: base.InitUser);
        GetGuildWarInfo(null);
    }

    /// <summary>Loads the guild. For guild members, `cb` runs only after the number of online members and the guild
    /// tree have been loaded too.</summary>
    public void loadGuildInfo(Action? cb, bool loadMember) => LoadGuildInfo(cb, loadMember);

    void LoadGuildInfo(Action? cb, bool loadMember, Action? refused = null, bool isCovered = false)
        => guild.get_guild_info(Server, OnCoveredReply<guild.get_guild_info_res>(reply =>
    {
        if (!reply.result)
        {
            refused?.Invoke();
            return;
        }
        Take(reply.guildInfo ?? new(), reply.myGuildMemberInfo ?? new());
        if (userGuild.GUILD_SEQ <= 0)
        {
            clearMemberList();
            guild_tree_info = new();
            (IS_APPLY_GUILD_RVR, IS_CALL_APPLY_GUILD_RVR) = (false, false);
            loadInvitedGuildList(null);
            cb?.Invoke();
        }
        else
        {
            if (loadMember)
                loadMemberList(null);
            GetMemberOnlineCnt(() => loadGuildTree(cb));
            loadAttendanceInfo(null);
            loadGuildSkillList(null);
            if (checkGuildManageAvail())
                loadRequestedUserList(null);
        }
        onMyGuildUpdated.Raise();
    }, isCovered: isCovered));

    // Stores a new guild record. If it is the same guild, the rank and the number of online members are copied from the
    // old record, because the new one lacks them.
    void Take(rk.Guild record, rk.GuildMember own)
    {
        if (record.GUILD_SEQ == userGuild.GUILD_SEQ)
            (record.GUILD_WAR_RANK, record.ONLINE_MEMBER_CNT) = (userGuild.GUILD_WAR_RANK, userGuild.ONLINE_MEMBER_CNT);
        (userGuild, myGuildMember) = (record, own);
        if (Server.userInfo is { } player)
            player.GUILD_SEQ = record.GUILD_SEQ;
    }

    // --- Loading the guild's members, and tracking who is online

    public rk.GuildMember? SELECTED_GUILD_MEMBER
    {
        get => selected_guild_member;
        set
        {
            selected_guild_member = value;
            onSelectedGuildMemberChanged.Raise();
        }
    }

    public void loadGuildMemberInfo(Action? cb) => guild.get_member_info(Server, userGuild.GUILD_SEQ,
        SELECTED_GUILD_MEMBER?.USER_SEQ ?? 0, OnCoveredReply<guild.get_member_info_res>(reply =>
    {
        if (!reply.result)
            return;
        SELECTED_GUILD_MEMBER = WithHero(reply.info);
        cb?.Invoke();
    }));

    public void GetMemberOnlineCnt(Action? cb)
        => guild.get_member_online_cnt(Server, OnReply<guild.get_member_online_cnt_res>(reply =>
    {
        userGuild.ONLINE_MEMBER_CNT = reply.onlineCnt;
        cb?.Invoke();
        onMemberOnlineCntUpdated.Raise();
    }));

    public string getMemberOnlineCnt_cl() => userGuild.GUILD_SEQ <= 0 ? "" : rk.Texts.Fill("접속 {0}", userGuild.ONLINE_MEMBER_CNT);

    public void loadMemberList(Action? cb)
        => guild.get_member_list(Server, userGuild.GUILD_SEQ, OnReply<guild.get_member_list_res>(reply =>
    {
        if (!reply.result)
            return;
        member_list = [.. reply.list ?? []];
        member_list.ForEach(member => WithHero(member));
        cb?.Invoke();
        onMyGuildMemberListUpdated.Raise();
    }));

    // Copies the member's hero into the member's profile, because the screens look for it there.
    static rk.GuildMember? WithHero(rk.GuildMember? member)
    {
        if (member?.USER_INFO is { } profile)
            profile.LEADER_UNIT_INFO = member.UNIT_INFO;
        return member;
    }

    /// <summary>Returns the members: the player first, then online members by rank, then offline members by last visit.
    /// If the list isn't loaded yet, requests it and returns an empty one.</summary>
    public List<rk.GuildMember> getMemberList()
    {
        if (member_list == null)
        {
            loadMemberList(null);
            return [];
        }
        var own = OwnSeq;
        member_list.Sort((a, b) => Order(a, b, own));
        return member_list;
    }

    static int Order(rk.GuildMember a, rk.GuildMember b, long own)
    {
        var (isAThere, isBThere) = (a.USER_INFO?.IS_ONLINE == true, b.USER_INFO?.IS_ONLINE == true);
        int[] steps =
        [
            (b.USER_SEQ == own).CompareTo(a.USER_SEQ == own),
            isBThere.CompareTo(isAThere),
            isAThere && isBThere ? b.STAFF_LEVEL.CompareTo(a.STAFF_LEVEL) : 0,
            isAThere && isBThere ? a.JOIN_AT.CompareTo(b.JOIN_AT) : 0,
            !isAThere && !isBThere ? (b.USER_INFO?.LAST_LOGIN_AT ?? 0).CompareTo(a.USER_INFO?.LAST_LOGIN_AT ?? 0) : 0,
        ];
        return Array.Find(steps, step => step != 0) is not 0 and var first ? first : a.USER_SEQ.CompareTo(b.USER_SEQ);
    }

    /// <summary>Returns the members in the server's order. Each call reloads the list, so calling it from a handler of
    /// `onMyGuildMemberListUpdated` would never end.</summary>
    public List<rk.GuildMember>? getMemberListNotSort()
    {
        loadMemberList(null);
        return member_list;
    }

    public void clearMemberList() => member_list?.Clear();

    /// <summary>Returns all members but the player.</summary>
    public List<rk.GuildMember> getMemberListFiltered2()
        => getMemberList().FindAll(member => (member.USER_INFO?.USER_SEQ ?? member.USER_SEQ) != OwnSeq);

    /// <summary>The members whose names contain the text.</summary>
    public List<rk.GuildMember> getMemberListFiltered(string? filter) => string.IsNullOrEmpty(filter)
        ? getMemberListFiltered2()
        : getMemberListFiltered2().FindAll(member => member.USER_INFO?.USER_NAME?.Contains(filter, StringComparison.Ordinal) == true);

    public rk.GuildMember? getMemberListByUserSeq(long user_seq) => getMemberList().Find(member => member.USER_SEQ == user_seq);

    /// <summary>The members without a rank.</summary>
    public List<rk.GuildMember> getVolunteerList() => member_list?.FindAll(member => member.STAFF_LEVEL == 0) ?? [];

    public bool IsGuildMember(long user_seq) => member_list?.Exists(member => member.USER_SEQ == user_seq) == true;

    /// <summary>Called when a guild member comes online (`intValue` is 0) or goes offline (1). `stringValue` is the
    /// time of this in Unix seconds.</summary>
    public void updateMemberInfo(long mm_user_seq, int intValue, string? stringValue)
    {
        if (member_list?.Find(member => member.USER_SEQ == mm_user_seq)?.USER_INFO is not { } profile)
            return;
        var wasOnline = profile.IS_ONLINE;
        profile.IS_ONLINE = intValue == Online;
        if (long.TryParse(stringValue, NumberStyles.Integer, CultureInfo.InvariantCulture, out var at))
            switch (intValue)
            {
                case Online: profile.LAST_LOGIN_AT = at; break;
                case Offline: profile.LAST_LOGOUT_AT = at; break;
            }
        // change the number of online members only once: the message may arrive twice, or after the list was loaded
        if (profile.IS_ONLINE != wasOnline)
            userGuild.ONLINE_MEMBER_CNT += profile.IS_ONLINE ? 1 : -1;
        onMyGuildMemberListUpdated.Raise();
        onMemberOnlineCntUpdated.Raise();
    }
}
