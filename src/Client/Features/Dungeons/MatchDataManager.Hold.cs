using RC;

namespace Larkfield;

// Asks the server to delay matches that get ready while the player is busy. Until the reply, the battle scene delays
// moves to other fields.
public partial class MatchDataManager
{
    /// <summary>Delays matches while a field loads or a flight begins; `expire` is in seconds.</summary>
    public void SetHoldReadyMatch(int expire = 60, Action? cb = null)
    {
        KBattleScript.SetHoldLoading(true);
        match.set_hold_ready_match(Server, expire, (_, error) => OnHoldAnswered(error, cb));
    }

    /// <summary>Delays matches while a tutorial or a cut scene runs.</summary>
    public void SetHoldAllReadyMatch(int expire, Action? cb = null)
    {
        KBattleScript.SetHoldLoading(true);
        match.set_hold_all_ready_match(Server, expire, (_, error) => OnHoldAnswered(error, cb));
    }

    public void ReleaseHoldReadyMatch()
    {
        KBattleScript.SetHoldLoading(true);
        match.release_hold_ready_match(Server, (_, error) => OnHoldAnswered(error, null));
    }

    public void ReleaseHoldAllReadyMatch()
    {
        KBattleScript.SetHoldLoading(true);
        match.release_hold_all_ready_match(Server, (_, error) => OnHoldAnswered(error, null));
    }

    static void OnHoldAnswered(APIError? error, Action? cb)
    {
        KBattleScript.SetHoldLoading(false);
        if (MainDataManager.instance.OrNull()?.IsError(error) == false)
            cb?.Invoke();
    }
}
