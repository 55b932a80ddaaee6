using RC;

namespace Larkfield;

// Brings a player back who started the program again in the middle of a match.
public partial class MatchDataManager
{
    /// <summary>Loads the parties of the stage's match, which its screens show, and then calls `then`. Calls it at once
    /// if the stage belongs to none.</summary>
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
                MATCHED_MODE = new(found.ModeType!, found.ModeIdx, "");
            then();
        });
    }
}
