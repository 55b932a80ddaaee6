using RC;

namespace Larkfield;

// Restores the match data when the player restarts the game in the middle of a match.
public partial class MatchDataManager
{
    /// <summary>Loads the parties of the current match for the stage's screens, and then calls `then`. If the stage
    /// isn't part of a match, calls it immediately.</summary>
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
