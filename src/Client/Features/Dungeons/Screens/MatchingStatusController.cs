namespace Larkfield;

/// <summary>A small indicator that is visible while the player waits for a match. Shows the waiting time and a cancel
/// button.</summary>
public class MatchingStatusController : SecondsComponent, IToggleChecker
{
    /// <summary>The match queue that this indicator shows, for example "RAID" or "PVP".</summary>
    public string contentType = "";
    public Label? WaitingTime;
    public event EventManager.VoidDelegate? onToggleValueChanged;
    public DataMapper? dm;

    // When the player began to wait for a match. If he waits for several, the longest wait counts.
    DateTime d;

    static MatchDataManager? Matches => MainDataManager.getMatchDataManager();

    protected override void OnEnabled()
    {
        if (!dm.Alive())
            dm = Object.GetComponent<DataMapper>();
        checkToggleValue();
    }

    protected override void OnSecond() => setWaitingLabel();

    public void setWaitingLabel()
    {
        reloadData();
        if (WaitingTime.Alive())
            WaitingTime.text = rk.Texts.WaitingTime(DateTime.Now - d);
    }

    public void reloadData() => dm.OrNull()?.reloadData();

    public void checkToggleValue()
    {
        d = Matches?.GetOldestAt() ?? DateTime.Now;
        setWaitingLabel();
        onToggleValueChanged.Raise();
    }

    public int getContentIdx() => contentType switch
    {
        "RAID" => RaidDataManager.SELECTED_RAID?.RAID_IDX ?? 0,
        "PVP" => PvpDataManager.SELECTED_PVP?.PVP_IDX ?? 0,
        _ => 0,
    };

    /// <summary>Whether the player is waiting for a match of this mode or, if `type` is "EXISTS", of any
    /// mode.</summary>
    public bool getToggleValue(string type)
        => type == "EXISTS" ? Matches?.getWaitings().Count > 0 : Matches?.IsWaiting(contentType, getContentIdx()) == true;

    public void CancelMatching() => Matches?.MatchCancel(contentType, getContentIdx());
    public void CancelMatchRequest() => CancelMatching();
    public void showWaitings() { }
}

/// <summary>Runs the callback of `MatchingCancel` only while the game is loading or the hero is flying.</summary>
[UnusedHere]
public class MatchingCancelController : Component
{
    public void MatchingCancel(Action? cb)
    {
        if (!LoadingController.isLoadingStatus() && KBattleScript.s_instance.OrNull()?.isFlying != true)
            return;
        Log.Error("CANCEL MATCHING - LOADING , FLYING");
        cb?.Invoke();
    }
}
