using System.Numerics;

namespace Larkfield;

/// Brings its object to the middle of the view when it is touched.
public class UICenterOnClick : Component
{
    /// How strongly the view is pulled.
    public float panelSpeed = 6;
    [State] public Panel? panel;

    public void OnClick()
    {
        panel = GetComponentAbove<Panel>();
        if (GetComponentAbove<CenterOnChild>() is { } center)
        {
            if (center.Enabled)
                center.CenterOn(Object);
            return;
        }
        if (!panel.Alive() || panel.clipping == Clipping.None)
            return;
        var middle = panel.FinalClipRegion;
        var way = new Vector3(middle.X, middle.Y, 0) - panel.Transform.ToLocal(Transform.Position);
        SpringPanel.Begin(panel.Object, panel.Transform.LocalPosition + way with { Z = 0 }, panelSpeed);   // only where the view moves
    }

    /// When the way that began with the last touch is over. The next one forgets it.
    public void onSpringFinish(Action cb)
    {
        if (panel.Alive())
            panel.Object.GetOrAddComponent<SpringPanel>().onFinished += cb;
    }
}

/// Lets a second bar follow the one on its object, as what was just lost.
public class UIExMidSlider : Component
{
    /// Seconds that it waits, and how much of the bar it loses a second then.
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

/// Lays a table out when it is asked to.
public class UITableReposition : Component
{
    /// The own one unless set.
    public Table? Target;

    public void Reposition()
    {
        if (!this.Alive())
            return;
        if (!Target.Alive())
            Target = Object.GetComponent<Table>();
        if (Target.Alive())
            Target.Reposition();
    }
}
