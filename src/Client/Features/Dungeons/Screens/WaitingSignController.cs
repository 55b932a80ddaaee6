namespace Larkfield;

/// On the base screens: reminds of the longest wait for a match, so that the player can do something else meanwhile.
public class WaitingSignController : Component
{
    public SceneObject? Sign;
    public Label? ModeName, Time;
    float t;

    static rk.Mode? Wait => MainDataManager.getMatchDataManager()?.getWaitings().FirstOrDefault();

    protected override void OnEnabled() => Show();

    protected override void OnUpdate()
    {
        t += Clock.GameDelta;
        if (t < 1)
            return;
        t = 0;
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
