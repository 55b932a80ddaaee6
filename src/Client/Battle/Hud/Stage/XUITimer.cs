namespace Larkfield;

/// <summary>Runs the TimerController on this object when the server starts a timer with one of its tags.</summary>
public class XUITimer : XUIRoot
{
    public string[] applyTag = [];

    // The end in real time, which also passes while the HUD is hidden.
    double ends;

    /// <summary>Starts the countdown, which ends `until` seconds from now.</summary>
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

    /// <summary>Starts the countdown again: it ended when a screen covered the HUD.</summary>
    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (ends > Clock.RealTime)
            GetComponent<TimerController>().OrNull()?.startTimer(ends - Clock.RealTime);
    }

    public override void Clear() => StopTimer();
}
