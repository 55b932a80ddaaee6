namespace Larkfield;

/// <summary>Shows an object while the pointer is over this one, or a finger holds it.</summary>
public class HoverTip : Control
{
    /// <summary>The tip to show; null: that of a component on this object.</summary>
    public SceneObject? tip;

    /// <summary>Seconds that the pointer must rest here before the tip is shown. A press hides it until the pointer has
    /// moved away. None is shown when the button has come under a pointer that rests, as after a loading screen.</summary>
    public float delay;

    /// <summary>Seconds after which the tip goes although the pointer still rests here: it lies over the fight. 0: it
    /// stays.</summary>
    public float duration;

    double showAt = double.PositiveInfinity, hideAt = double.PositiveInfinity;
    SceneObject? shown;

    void OnHover(bool isOver) => Ask(isOver && (delay == 0 || Pointers.HasMoved));

    void OnPress(bool isDown) => Ask(delay == 0 && (isDown || Pointers.Hovered == Object));

    protected override void OnDisabled() => Ask(false);

    void Ask(bool isWanted)
    {
        shown.OrNull()?.SetActive(false);
        (showAt, hideAt) = (isWanted ? Clock.RealTime + delay : double.PositiveInfinity, double.PositiveInfinity);
        if (isWanted && delay == 0)
            ShowTip();
    }

    protected override void OnUpdate()
    {
        if (Clock.RealTime >= showAt)
            ShowTip();
        else if (Clock.RealTime >= hideAt)
            Ask(false);
    }

    // Not "Show": layouts send a message of that name to all components of the potion's button.
    void ShowTip()
    {
        showAt = double.PositiveInfinity;
        hideAt = duration > 0 ? Clock.RealTime + duration : double.PositiveInfinity;
        shown = tip.OrNull() ?? Object.Children.Select(child => child.GetComponent<HoverTip>())
            .FirstOrDefault(other => other is { IsActiveAndEnabled: true }).OrNull()?.tip;
        shown.OrNull()?.SetActive(true);
    }
}
