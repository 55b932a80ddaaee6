namespace Larkfield;

/// <summary>Stops the automatic quest run and any automatic walk whenever it is enabled.</summary>
public class ChaseStopper : Component
{
    protected override void OnEnabled() => TraceUtil.StopLeading();
}
