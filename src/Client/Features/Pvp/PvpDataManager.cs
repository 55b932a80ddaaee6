namespace Larkfield;

/// <summary>Holds the player's PvP kills and ranks, and asks the server for matches.</summary>
public partial class PvpDataManager : DataManager
{
    public override Type getDataType() => typeof(rk.Pvp);

    /// <summary>Also loads the player's PvP ranks, but the login doesn't wait for them.</summary>
    public override void InitUser()
    {
        base.InitUser();
        GetUserPvPRankInfo("ARENA", null);
        GetUserPvPRankInfo("FIELD", null);
    }
}
