namespace Larkfield;

/// <summary>Shows how long the player has been waiting for a match while he does other things. If he waits for several
/// matches, shows the longest wait.</summary>
public class WaitingSignController : SecondsComponent
{
    public SceneObject? Sign;
    public Label? ModeName, Time;

    static rk.Mode? Wait => MainDataManager.getMatchDataManager()?.getWaitings().FirstOrDefault();

    protected override void OnEnabled() => Show();

    protected override void OnSecond()
    {
        if (Wait is { } wait && Time.Alive())
            Time.text = wait.MATCHING_TIME_DP;
    }

    public void Show()
    {
        Sign.OrNull()?.SetActive(Wait != null);
        if (Wait is not { } wait)
            return;
        ModeName.OrNull()?.text = wait.DP_MODE_NAME;
        Time.OrNull()?.text = wait.MATCHING_TIME_DP;
    }

    public void Cancel()
    {
        if (Wait is { } wait)
            MainDataManager.matchMgr?.MatchCancel(wait.MODE_TYPE, wait.MODE_IDX);
    }
}
