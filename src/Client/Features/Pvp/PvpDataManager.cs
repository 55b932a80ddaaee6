namespace Larkfield;

/// Fights against other players.
public partial class PvpDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Pvp);

    /// Nobody waits for the ranks.
    public override void InitUser()
    {
        base.InitUser();
        GetUserPvPRankInfo("ARENA", null);
        GetUserPvPRankInfo("FIELD", null);
    }
}
