namespace Larkfield;

/// <summary>Fights against other players.</summary>
public partial class PvpDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Pvp);

    /// <summary>Nobody waits for the ranks.</summary>
    public override void InitUser()
    {
        base.InitUser();
        GetUserPvPRankInfo("ARENA", null);
        GetUserPvPRankInfo("FIELD", null);
    }
}
