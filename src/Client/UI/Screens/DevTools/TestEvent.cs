namespace Larkfield;

/// <summary>For developers: button actions that control a camera path.</summary>
[UnusedHere]
public sealed class TestEvent : Component
{
    public PathPlayer? cpa;

    public void Play() => cpa.OrNull()?.Play();
    public void Pause() => cpa.OrNull()?.Pause();
    public void Stop() => cpa.OrNull()?.Stop();
    public void Next() => Play();
}
