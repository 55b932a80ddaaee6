namespace Larkfield;

/// <summary>Shows a tooltip while the pointer is over this object, or a finger holds it.</summary>
public class HoverTip : Control
{
    /// <summary>The tooltip to show. If null, that of the first active `HoverTip` on a child object is used.</summary>
    public SceneObject? tip;

    /// <summary>Seconds for which the pointer must stay over the object before the tooltip appears. 0 shows it at
    /// once.</summary>
    public float delay;

    /// <summary>Seconds after which the tooltip disappears even if the pointer is still there, so that it doesn't cover
    /// a fight. 0 shows it for as long as the pointer stays.</summary>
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

    // Don't rename this to "Show": the layout of the potion button sends that message to all of its components.
    void ShowTip()
    {
        showAt = double.PositiveInfinity;
        hideAt = duration > 0 ? Clock.RealTime + duration : double.PositiveInfinity;
        shown = tip.OrNull() ?? Object.Children.Select(child => child.GetComponent<HoverTip>())
            .FirstOrDefault(other => other is { IsActiveAndEnabled: true }).OrNull()?.tip;
        shown.OrNull()?.SetActive(true);
    }
}
