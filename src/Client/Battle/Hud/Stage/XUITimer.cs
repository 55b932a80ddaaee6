namespace Larkfield;

/// Runs the TimerController on this object when the server starts a timer with one of its tags.
public class XUITimer : XUIRoot
{
    public string[] applyTag = [];

    /// `until` is in seconds from now.
    public void SetTimer(string? tag, float until)
    {
        if (applyTag.Contains(tag))
            GetComponent<TimerController>().OrNull()?.startTimer(until);
    }

    public void StopTimer() => GetComponent<TimerController>().OrNull()?.stopTimer();

    public override void Clear() => StopTimer();
}
