namespace Larkfield;

/// <summary>Fights against other players.</summary>
public partial class PvpDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Pvp);

    /// <summary>Asks for the player's ranks, too. The login doesn't wait for them.</summary>
    public override void InitUser()
    {
        base.InitUser();
        GetUserPvPRankInfo("ARENA", null);
        GetUserPvPRankInfo("FIELD", null);
    }
}
