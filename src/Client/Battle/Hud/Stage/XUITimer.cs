namespace Larkfield;

/// Runs the TimerController on this object when the server starts a timer with one of its tags.
public class XUITimer : XUIRoot
{
    public string[] applyTag = [];

    /// By the clock that runs while the HUD is hidden, too.
    double ends;

    /// `until` is in seconds from now.
    public void SetTimer(string? tag, float until)
    {
        if (!applyTag.Contains(tag))
            return;
        ends = Clock.RealTime + until;
        GetComponent<TimerController>().OrNull()?.startTimer(until);
    }

    public void StopTimer()
    {
        ends = 0;
        GetComponent<TimerController>().OrNull()?.stopTimer();
    }

    /// A screen that lay over the HUD has ended the countdown.
    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (ends > Clock.RealTime)
            GetComponent<TimerController>().OrNull()?.startTimer(ends - Clock.RealTime);
    }

    public override void Clear() => StopTimer();
}
