namespace Larkfield;

/// <summary>Animates a loss of health. A second bar behind the one on this object keeps the old value for a moment and
/// then shrinks to the new one.</summary>
public class UIExMidSlider : Component
{
    /// <summary>Seconds before the bar that shows the lost health starts to shrink, and the fraction of its full length
    /// that it loses per second.</summary>
    public float delay = 0.33f, speed = 0.8f;
    public ProgressBar? midSlider;
    ProgressBar? thisSlider;
    bool changed;
    double startTime;

    protected override void OnCreated() => thisSlider = Object.GetComponent<ProgressBar>();

    protected override void OnUpdate()
    {
        if (!thisSlider.Alive() || !midSlider.Alive())
        {
            Enabled = false;
            return;
        }
        if (Math.Abs(thisSlider.value - midSlider.value) < 1e-6f)
            changed = false;
        else if (!changed)
            (changed, startTime) = (true, Clock.GameTime);
        else if (Clock.GameTime - startTime >= delay)
            midSlider.value = Math.Max(thisSlider.value, midSlider.value - speed * Clock.GameDelta);
    }
}
