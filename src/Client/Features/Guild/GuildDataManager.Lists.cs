using RC;

namespace Larkfield;

// Lists of guilds to join, join requests and invitations.
public partial class GuildDataManager
{
    const string Asked = "REQUESTED", Invited = "INVITED";

    List<rk.Guild>? recommend_guild_list, requested_guild_list, invited_guild_list, searched_guild;
    List<rk.GuildMember>? requested_user, invited_user;
    readonly Dictionary<long, string?> otherGuildName = [];
    rk.Guild? otherGuild;

    public event EventManager.VoidDelegate? onInvitedGuildListUpdated, onRequestedGuildListUpdated, onGuildSearchEnd,
        onInvitedUserListUpdated, onRequestedUserListUpdated, onOtherGuildNameLoaded;

    // --- Loading. Most lists are empty until the reply arrives.

    /// <summary>Loads the recommended guilds; the old list stays until the reply.</summary>
    public void loadRecommendGuildList(Action? cb)
        => guild.recommend_guild(Server, OnReply<guild.recommend_guild_res>(reply =>
    {
        if (!reply.result)
            return;
        recommend_guild_list = [.. reply.list ?? []];
        cb?.Invoke();
    }));

    /// <summary>Searches guilds by name. `cb` runs only when nothing was found.</summary>
    public void SearchGuildList(string? name, Action? cb)
    {
        searched_guild = [];
        guild.find_guild(Server, name, OnReply<guild.find_guild_res>(reply =>
        {
            if (!reply.result)
                return;
            searched_guild = [.. reply.list ?? []];
            if (searched_guild.Count == 0)
            {
                PopupManager.showAlertPopup(L.T("검색 결과"), L.T("일치하는 결과가 없습니다."));
                cb?.Invoke();
            }
            onGuildSearchEnd.Raise();
        }));
    }

    public void loadRequestGuildList(Action? cb)
    {
        requested_guild_list = [];
        guild.get_user_guild_req(Server, Asked, OnReply<guild.get_user_guild_req_res>(reply =>
        {
            if (!reply.result)
                return;
            requested_guild_list = [.. reply.list ?? []];
            cb?.Invoke();
            onRequestedGuildListUpdated.Raise();
        }));
    }

    public void loadInvitedGuildList(Action? cb)
    {
        invited_guild_list = [];
        guild.get_user_guild_req(Server, Invited, OnReply<guild.get_user_guild_req_res>(reply =>
        {
            if (!reply.result)
                return;
            invited_guild_list = [.. reply.list ?? []];
            cb?.Invoke();
            onInvitedGuildListUpdated.Raise();
        }));
    }

    public void loadRequestedUserList(Action? cb)
    {
        requested_user = [];
        LoadPeople(Asked, people =>
        {
            requested_user = people;
            cb?.Invoke();
            onRequestedUserListUpdated.Raise();
            Players?.Fire("onRedIconUpdate");
        });
    }

    /// <summary>Loads the players whom the guild has invited, and then raises `onInvitedUserListUpdated`. `cb` is
    /// ignored.</summary>
    public void loadInvitedUserList(Action? cb)
    {
        invited_user = [];
        LoadPeople(Invited, people =>
        {
            invited_user = people;
            onInvitedUserListUpdated.Raise();
        });
    }

    void LoadPeople(string status, Action<List<rk.GuildMember>> use) => guild.get_guild_req_member_list(Server,
        userGuild.GUILD_SEQ, status, OnReply<guild.get_guild_req_member_list_res>(reply =>
    {
        if (!reply.result)
            return;
        var people = (reply.list ?? []).ToList();
        people.ForEach(person => WithHero(person));
        use(people);
    }));

    public void clearUserReqGuildList()
    {
        requested_guild_list?.Clear();
        invited_guild_list?.Clear();
    }

    // --- The loaded lists of guilds, and of players who have applied or are invited

    public List<rk.Guild> getRecommendGuildList() => recommend_guild_list ?? [];
    public List<rk.Guild> getSearchedGuildList() => searched_guild ??= [];
    public List<rk.Guild> getRequestedGuildList() => requested_guild_list ?? [];
    public List<rk.Guild> getInvitedGuildList() => invited_guild_list ?? [];
    public List<rk.GuildMember> getRequestedUserList() => requested_user ?? [];
    public List<rk.GuildMember> getInvitedUserList() => invited_user ?? [];

    public string getRequestedGuildCountDP() => Count("_CNT_건 신청중", getRequestedGuildList().Count);
    public string getInvitedGuildCountDP() => Count("받은 초대 _CNT_건", getInvitedGuildList().Count);
    public string getRequestedUserListCntDP() => Count("_CNT_ 건", getRequestedUserList().Count);
    public string getInvitedUserListCntDP() => Count("_CNT_ 건", getInvitedUserList().Count);

    static string Count(string text, int count) => (L.T(text) ?? "").Replace("_CNT_", $"{count}");

    public bool isApplying(long guild_seq) => guild_seq != 0 && getRequestedGuildList().Exists(asked => asked.GUILD_SEQ == guild_seq);

    /// <summary>Whether the player is the guild's master or sub-master.</summary>
    public bool checkGuildManageAvail() => OwnSeq is not 0 and var own && (own == userGuild.MASTER_SEQ || own == userGuild.SUB_MASTER_SEQ);

    /// <summary>Whether the player is a guild master who can still appoint a sub-master. The name is misleading: it
    /// returns false if there is one.</summary>
    public bool hasSubMaster() => userGuild.GUILD_SEQ != 0 && userGuild.MASTER_SEQ == OwnSeq
        && userGuild is { MEMBER_CNT: >= 2, SUB_MASTER_SEQ: 0 };

    /// <summary>Whether the player has invitations to answer or, as master or sub-master, join requests.</summary>
    public bool checkGuildInviteInfo() => userGuild.GUILD_SEQ switch
    {
        0 => getInvitedGuildList().Count > 0,
        < 0 => false,
        _ => checkGuildManageAvail() && getRequestedUserList().Count > 0,
    };

    // --- Names and details of other guilds

    public void loadOtherGuildName(long guild_seq)
        => guild.get_other_guild_name(Server, guild_seq, OnReply<guild.get_other_guild_name_res>(reply =>
    {
        if (reply.guild_name is not { } found)
            return;
        otherGuildName[found.GUILD_SEQ] = found.GUILD_NAME;
        onOtherGuildNameLoaded.Raise();
    }));

    /// <summary>The name of another guild; null until it has been loaded.</summary>
    public string? getOtherGuildName(long guild_seq) => otherGuildName.GetValueOrDefault(guild_seq);

    public void loadOtherGuildInfo(long guild_seq, Action? cb)
        => guild.get_other_guild_info(Server, guild_seq, OnCoveredReply<guild.get_other_guild_info_res>(reply =>
    {
        if (!reply.result)
            return;
        otherGuild = reply.guildInfo;
        cb?.Invoke();
    }));

    /// <summary>Returns the guild whose details were loaded last. It needn't be the player's own.</summary>
    public rk.Guild getOtherGuild()
    {
        if (otherGuild == null)
            Log.Error("No Other Guild Info");
        return otherGuild ?? new();
    }
}
