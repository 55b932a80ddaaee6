namespace Larkfield.Engine;

public enum BarDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }

/// <summary>Shows a value from 0 to 1 as the filled part of a widget.</summary>
public class ProgressBar : Component
{
    /// <summary>The sprite for the filled part. If its type is `Filled`, its `fillAmount` is set; otherwise, it is
    /// resized.</summary>
    public Sprite? foreground;

    /// <summary>An object that is placed at the end of the filled part.</summary>
    public SceneObject? thumb;
    public BarDirection direction;
    public EventList onChange = new();

    [Kept] float ownValue;
    [Kept] int steps;

    /// <summary>The bar whose events are currently being raised.</summary>
    public static ProgressBar? Current { get; private set; }

    /// <summary>The value from 0 to 1. The setter raises `onChange` synchronously, but only if the value really
    /// changes.</summary>
    public float value
    {
        get => ownValue;
        set => Set(value);
    }

    /// <summary>The number of possible values, evenly spaced from 0 to 1. If it is less than 2, any value is
    /// possible.</summary>
    public int numberOfSteps
    {
        get => steps;
        set
        {
            steps = value;
            Set(ownValue, notify: false);
        }
    }

    public void Set(float to, bool notify = true)
    {
        to = float.IsNaN(to) ? 0 : Math.Clamp(to, 0, 1);
        if (steps > 1)
            to = MathF.Round(to * (steps - 1)) / (steps - 1);
        var changed = to != ownValue;
        ownValue = to;
        Show();
        if (!changed || !notify || onChange.IsEmpty)
            return;
        var before = Current;
        Current = this;
        onChange.Run();
        Current = before;
    }

    protected bool IsVertical => direction is BarDirection.BottomToTop or BarDirection.TopToBottom;
    protected bool IsReversed => direction is BarDirection.RightToLeft or BarDirection.TopToBottom;

    protected override void OnEnabled() => Show();

    /// <summary>The start and end of the filled part, from 0 to 1 along the bar.</summary>
    private protected virtual (float From, float To) FilledPart => (0, ownValue);

    private protected void Show()
    {
        var (from, to) = FilledPart;
        if (IsReversed)
            (from, to) = (1 - to, 1 - from);
        if (foreground.Alive())
            if (foreground.type == SpriteType.Filled)
                foreground.fillAmount = ownValue;
            else
                foreground.DrawnPart = IsVertical ? new(0, from, 1, to) : new(from, 0, to, 1);
        if (thumb.Alive())
            PlaceThumb(IsReversed ? 1 - ownValue : ownValue);
    }

    void PlaceThumb(float at)
    {
        var track = Track;
        var position = thumb!.Transform.LocalPosition;
        var on = track.Min + track.Size * at;
        thumb.Transform.LocalPosition = IsVertical ? position with { Y = on.Y } : position with { X = on.X };
    }

    /// <summary>The rectangle that the bar fills at the value 1, in local space.</summary>
    private protected Bounds Track
        => Object.GetComponent<Widget>() is { } own ? own.LocalBounds
            : foreground.Alive() ? foreground.LocalBounds.Transformed(foreground.Transform.LocalMatrix)
            : default;
}

/// <summary>A bar whose value can be changed by touch or mouse.</summary>
public abstract class DraggableBar : ProgressBar, IKeepsDrags
{
    protected override void OnCreated() => Object.GetOrAddComponent<BoxCollider>();

    void OnPress(bool isDown)
    {
        if (isDown && IsActiveAndEnabled)
            Grab(PointerFraction);
        else if (!isDown)
            LetGo();
    }

    void OnDrag()
    {
        if (IsActiveAndEnabled)
            Follow(PointerFraction);
    }

    private protected virtual void Grab(float at) => Follow(at);
    private protected abstract void Follow(float at);
    private protected virtual void LetGo() { }

    // The pointer's position along the bar. 0 is its start and 1 its end.
    float PointerFraction
    {
        get
        {
            var at = Transform.ToLocal(Pointers.WorldPosition);
            var track = Track;
            var (from, size) = IsVertical ? (track.Min.Y, track.Size.Y) : (track.Min.X, track.Size.X);
            var fraction = size > 0 ? ((IsVertical ? at.Y : at.X) - from) / size : 0;
            return IsReversed ? 1 - fraction : fraction;
        }
    }
}

/// <summary>A bar whose value the player sets by touching or dragging.</summary>
public sealed class Slider : DraggableBar
{
    public EventList onDragFinished = new();

    private protected override void Follow(float at) => value = at;
    private protected override void LetGo() => onDragFinished.Run();
}

/// <summary>Shows which part of a scroll view's content is visible, and scrolls it when dragged.</summary>
public sealed class ScrollBar : DraggableBar
{
    [Kept] float size = 1;
    float grabbedAt;

    /// <summary>The visible fraction of the content, which determines the length of the bar.</summary>
    public float barSize
    {
        get => size;
        set
        {
            size = Math.Clamp(value, 0.05f, 1);
            Show();
        }
    }

    private protected override (float From, float To) FilledPart => (value * (1 - size), value * (1 - size) + size);

    /// <summary>Starts a drag. A touch outside the bar's handle moves the handle there. A touch on the handle drags it
    /// from that point.</summary>
    private protected override void Grab(float at)
    {
        var (from, to) = FilledPart;
        grabbedAt = at >= from && at <= to ? at - from : size / 2;
        Follow(at);
    }

    private protected override void Follow(float at)
    {
        if (size < 1)
            value = (at - grabbedAt) / (1 - size);
    }
}
