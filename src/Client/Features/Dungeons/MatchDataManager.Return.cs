using RC;

namespace Larkfield;

// Restores the match data when the player restarts the game in the middle of a match.
public partial class MatchDataManager
{
    /// <summary>Loads the parties of the match in this stage, and then calls `then`. In a stage without a match, only
    /// calls `then`.</summary>
    internal void Recall(rk.Stage stage, Action then)
    {
        if (stage.IS_MODE_STAGE != "Y")
        {
            then();
            return;
        }
        match.get_match_info(Server, "", (reply, error) =>
        {
            if (error == null && ReadMatch(reply.result) is { } found && SplitParties(found.Data))
            {
                MATCHED_MODE = new(found.ModeType!, found.ModeIdx, "");
                MainDataManager.pvpMgr?.RecallKills(found.PointData);
            }
            then();
        });
    }
}
