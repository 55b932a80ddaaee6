namespace Larkfield;

/// <summary>Lets a second bar follow the one on its object, as what was just lost.</summary>
public class UIExMidSlider : Component
{
    /// <summary>Seconds that it waits, and how much of the bar it loses a second then.</summary>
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
