namespace Larkfield.Engine;

/// <summary>Provides an event for each kind of touch on its object. Layouts and code can add handlers.</summary>
public sealed class EventTrigger : Control
{
    public EventList onClick = new(), onDoubleClick = new(), onPress = new(), onRelease = new(), onDragOut = new();
    public EventList onHoverOver = new(), onHoverOut = new(), onSelect = new(), onDeselect = new();

    /// <summary>The trigger whose events are currently running, or null.</summary>
    public static EventTrigger? Current { get; private set; }

    void Run(EventList list)
    {
        if (!IsActiveAndEnabled)
            return;
        var before = Current;
        Current = this;
        list.Run();
        Current = before;
    }

    void OnClick() => Run(onClick);
    void OnDoubleClick() => Run(onDoubleClick);
    void OnPress(bool isDown) => Run(isDown ? onPress : onRelease);
    void OnDragOut() => Run(onDragOut);
    void OnHover(bool isOver) => Run(isOver ? onHoverOver : onHoverOut);
    void OnSelect(bool isSelected) => Run(isSelected ? onSelect : onDeselect);
}
