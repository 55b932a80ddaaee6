using RC;

namespace Larkfield;

// Asks the server to hold back found matches while the player is busy, for example during a tutorial.
public partial class MatchDataManager
{
    /// <summary>Asks the server to delay found matches while a stage loads or a flight begins, for at most `expire`
    /// seconds.</summary>
    public void SetHoldReadyMatch(int expire = 60, Action? cb = null)
    {
        KBattleScript.SetHoldLoading(true);
        match.set_hold_ready_match(Server, expire, (_, error) => OnHoldAnswered(error, cb));
    }

    /// <summary>Asks the server not to start a match for the player during a tutorial or cutscene, for at most `expire`
    /// seconds. 0 means as long as the server allows.</summary>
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
