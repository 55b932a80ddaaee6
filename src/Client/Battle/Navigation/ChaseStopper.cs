namespace Larkfield;

/// <summary>Stops automatic questing and walking each time it is enabled.</summary>
[UnusedHere]
public class ChaseStopper : Component
{
    protected override void OnEnabled() => TraceUtil.StopLeading();
}
