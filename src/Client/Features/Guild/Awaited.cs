namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: UI_NPC_Function

public partial class GuildDataManager
{
    public bool checkLeagueEnd(string rank_type) => false;
    public void GetGuildWarInfo(Action? cb) => cb?.Invoke();
    public void loadGuildSkillList(Action? cb) => cb?.Invoke();
    public void loadGuildTree(Action? cb) => cb?.Invoke();
    public bool isTreeReceivable() => false;
    public rk.UserGuildTree? getGuildTreeInfo() => null;
    public void setGuildTreeInfo(rk.UserGuildTree tree) => Awaited.Tell();
    public bool IS_GET_TREE_LEVEL_UP_MSG { get; set; }
    public bool IS_CALL_APPLY_GUILD_RVR { get; set; }
    public bool IS_APPLY_GUILD_RVR { get; set; }
    public void GetGuildRvrApplyInfo(Action? cb) => Awaited.Tell();
    public rk.RankInfo? getUserGuildRank() => null;
    public List<rk.RankInfo> getGuildWarRanking() => [];
    public void loadGuildWarRanking(Action? cb) => Awaited.Tell();
    public void getGuildWarRankReward(Action? cb) => Awaited.Tell();
    public double getRankTime(string rank_type) => 0;
}

public partial class GuildRvrInfoController : Component
{
    public void SetGuildRvrInfo(rk.GuildRvrInfo info) => Awaited.Tell();
}
