namespace Larkfield;

/// <summary>Runs the `TimerController` on this object when the server starts a timer whose tag is in
/// `applyTag`.</summary>
public class XUITimer : XUIRoot
{
    public string[] applyTag = [];

    // The time at which the countdown ends, in seconds of `Clock.RealTime`.
    double ends;

    /// <summary>Starts a countdown of `until` seconds. Does nothing if `applyTag` doesn't contain `tag`.</summary>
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

    /// <summary>Restarts the countdown with the time left, because hiding the HUD stopped it.</summary>
    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (GetComponent<TimerController>() is not { } timer)
            return;
        if (ends > Clock.RealTime)
            timer.startTimer(ends - Clock.RealTime);
        else
            timer.Target.OrNull()?.SetActive(false);   // The time has run out meanwhile.
    }

    public override void Clear() => StopTimer();
}
