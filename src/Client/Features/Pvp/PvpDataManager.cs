using RC;

namespace Larkfield;

/// Fights against other players.
public partial class PvpDataManager : DataManager
{
    rk.RankInfo? arenaRank, fieldRank;
    rk.UserPvpRecord? record;

    public override Type getDataType() => typeof(rk.Pvp);

    /// Nobody waits for the ranks.
    public override void InitUser()
    {
        base.InitUser();
        LoadRank("ARENA");
        LoadRank("FIELD");
    }

    void LoadRank(string rank_type)
        => pvp.get_user_pvp_record_info(Server, rank_type, OnReply<pvp.get_user_pvp_record_info_res>(reply =>
    {
        if (rank_type == "ARENA")
            (arenaRank, record) = (reply.rankInfo, reply.recInfo);
        else
            fieldRank = reply.rankInfo;
    }));

    public rk.RankInfo? getUserArenaRank() => arenaRank;
    public rk.RankInfo? getUserFieldRank() => fieldRank;
    public rk.UserPvpRecord? GetUserPvPRecord() => record;
}
