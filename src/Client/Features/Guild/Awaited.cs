namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: UI_NPC_Function, OtherGuildInfoPopup

public partial class GuildDataManager
{
    public rk.GuildMember? SELECTED_GUILD_MEMBER { get; set; }
    public bool isApplying(long guild_seq) => false;
    public bool isTreeReceivable() => false;
    public bool checkLeagueEnd(string rank_type) => false;
    public rk.UserGuildTree? getGuildTreeInfo() => null;
    public void setGuildTreeInfo(rk.UserGuildTree tree) => Awaited.Tell();
    public List<rk.GuildMember> getMemberList() => [];
    public bool IS_GET_TREE_LEVEL_UP_MSG { get; set; }
    public bool IS_CALL_APPLY_GUILD_RVR { get; set; }
    public bool IS_APPLY_GUILD_RVR { get; set; }
    public void GetGuildRvrApplyInfo(Action? cb) => Awaited.Tell();
    public string? getOtherGuildName(long guild_seq) => null;
    public List<rk.Guild> getRequestedGuildList() => [];
    public List<rk.Guild> getInvitedGuildList() => [];
    public void ShowClashRoyalResult() => Awaited.Tell();
    public void changeUserGuildResInfo(string? resource, long value) => Awaited.Tell();
    public void InvitedFromGuild(string? name, int members, long guild) => Awaited.Tell();
    public void GuildAccepted(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildRefused(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildKicked(string? name, bool afterTutorial) => Awaited.Tell();
    public void GuildAppointed(int level) => Awaited.Tell();
    public void updateMemberInfo(long user, int state, string? time) => Awaited.Tell();
    public void loadGuildResource(Action? cb) => cb?.Invoke();
    public void loadRequestedUserList(Action? cb) => Awaited.Tell();
    public void loadInvitedUserList(Action? cb) => Awaited.Tell();
    public void loadInvitedGuildList(Action? cb) => Awaited.Tell();
    public void loadRequestGuildList(Action? cb) => Awaited.Tell();
    public rk.RankInfo? getUserGuildRank() => null;
    public List<rk.RankInfo> getGuildWarRanking() => [];
    public void loadGuildWarRanking(Action? cb) => Awaited.Tell();
    public void getGuildWarRankReward(Action? cb) => Awaited.Tell();
    public void GetGuildWarInfo(Action? cb) => Awaited.Tell();
    public void loadOtherGuildInfo(long guild_seq, Action? cb) => Awaited.Tell();
    public double getRankTime(string rank_type) => 0;
}

public partial class GuildRvrInfoController : Component
{
    public void SetGuildRvrInfo(rk.GuildRvrInfo info) => Awaited.Tell();
}
