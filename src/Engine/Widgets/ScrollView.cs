using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Lets the content of the panel on its object be moved by drags, by the wheel and by scroll bars. Any
/// collider in it will do for a drag; one on this very object catches those between the slots.</summary>
public sealed class ScrollView : Component
{
    public enum Movement { Vertical, Horizontal, Both }

    const float BackStrength = 13, WheelStep = 96, WheelQuickness = 16;
    const float Still = 0.0015f;   // world units a second: half a pixel

    public Movement movement;

    /// <summary>Where the content starts, and where it stays when it is smaller than the view: at the bottom for a
    /// chat.</summary>
    public Pivot contentOrigin = Pivot.TopLeft;

    /// <summary>Free space between the content's ends and the view's edges.</summary>
    public float padding;
    public ScrollBar? horizontalScrollBar, verticalScrollBar;

    /// <summary>The speed at which the content still moves after a drag.</summary>
    [State] public Vector3 currentMomentum;

    /// <summary>Multiplies how far `currentMomentum` moves the content; with 0 the content stops when the drag
    /// ends.</summary>
    public float momentumAmount = 1;

    /// <summary>How quickly the content slows down after a drag; higher is quicker.</summary>
    public float dampenStrength = 3.5f;

    /// <summary>Called when the content has come to rest, the first time after its first layout.</summary>
    public Action? onStoppedMoving;

    /// <summary>Called after `onStoppedMoving` when the content was moved and rests at one of its ends.</summary>
    public Action? onEndOfPanel;

    /// <summary>Called by `ResetPosition` while the view is shown.</summary>
    public Action? onPositionReset;
    internal Action? onDragFinished;

    Panel? panel;
    Action? barMoved;
    Vector3 wheelLeft;
    bool isHeld, movedNow, isUpdatingBars;
    bool isUnsettled = true, wasLaidOut, wasMoved;

    public Panel Panel => panel.Alive() ? panel : panel = Object.GetOrAddComponent<Panel>();
    public bool CanMoveHorizontally => movement != Movement.Vertical;
    public bool CanMoveVertically => movement != Movement.Horizontal;

    /// <summary>The content in this object's space; moving the view doesn't change it.</summary>
    public Bounds ContentBounds => Bounds.OfWidgets(Object, Transform);

    /// <summary>Whether the content is larger than the view.</summary>
    public bool ShouldMove
    {
        get
        {
            var size = ContentBounds.Size + new Vector3(2 * padding);
            return CanMoveHorizontally && size.X > Panel.ViewWidth + 0.5f || CanMoveVertically
                && size.Y > Panel.ViewHeight + 0.5f;
        }
    }

    /// <summary>The nearest scroll view around an object that can scroll in that direction, else one that can scroll at
    /// all.</summary>
    internal static ScrollView? FindAbove(SceneObject o, bool sideways)
    {
        ScrollView? other = null;
        for (var at = o; !ReferenceEquals(at, null); at = at.Parent)
        {
            if (at.GetComponent<ScrollView>() is not { IsActiveAndEnabled: true, ShouldMove: true } view)
                continue;
            if (sideways ? view.CanMoveHorizontally : view.CanMoveVertically)
                return view;
            if (ReferenceEquals(other, null))
                other = view;
        }
        return other;
    }

    protected override void OnEnabled()
    {
        barMoved ??= FollowBars;
        if (horizontalScrollBar.Alive())
            horizontalScrollBar.onChange.Add(barMoved);
        if (verticalScrollBar.Alive())
            verticalScrollBar.onChange.Add(barMoved);
    }

    protected override void OnDisabled()
    {
        StopMoving();
        isHeld = false;
        if (horizontalScrollBar.Alive())
            horizontalScrollBar.onChange.Remove(barMoved!);
        if (verticalScrollBar.Alive())
            verticalScrollBar.onChange.Remove(barMoved!);
    }

    /// <summary>Scrolls to the start at once and ends all motion.</summary>
    public void ResetPosition()
    {
        StopMoving();
        Anchor.CatchUp(Object);
        var content = ContentBounds;
        var start = contentOrigin.Fraction();
        var offset = content.IsNothing ? Panel.clipOffset : Vector2.Lerp(
            Panel.ClipMin + new Vector2(padding) - new Vector2(content.Min.X, content.Min.Y),
            Panel.ClipMax - new Vector2(padding) - new Vector2(content.Max.X, content.Max.Y), start);
        MoveRelative(new(MathF.Round(offset.X), MathF.Round(offset.Y), 0));
        UpdateScrollBars();
        if (Object.ActiveInHierarchy)
            onPositionReset?.Invoke();
    }

    /// <summary>Ends momentum and spring where they are.</summary>
    public void StopMoving()
    {
        currentMomentum = wheelLeft = default;
        DisableSpring();
    }

    public void DisableSpring()
    {
        if (Object.GetComponent<SpringPanel>() is { } spring)
            spring.Stop();
    }

    /// <summary>Moves the content by units of the parent's space, in the directions this view has.</summary>
    public void MoveRelative(Vector3 offset)
    {
        var move = new Vector2(CanMoveHorizontally ? offset.X : 0, CanMoveVertically ? offset.Y : 0);
        if (move == default)
            return;
        Transform.LocalPosition += new Vector3(move, 0);
        Panel.clipOffset -= move;   // last, because it calls listeners
        UpdateScrollBars();
    }

    /// <summary>As `MoveRelative`, but as part of a motion: `onStoppedMoving` is called at its end.</summary>
    internal void Glide(Vector3 offset)
    {
        isUnsettled = wasMoved = true;
        MoveRelative(offset);
    }

    /// <summary>Moves the content by units of the world.</summary>
    public void MoveAbsolute(Vector3 offset) => MoveRelative(ToParent(offset));

    Vector3 ToParent(Vector3 offset)
        => ReferenceEquals(Object.Parent, null) ? offset : Vector3.TransformNormal(offset, Object.Parent.Transform.WorldToLocal);

    // How far the content is beyond its ends.
    Vector2 Overshoot
    {
        get
        {
            var content = ContentBounds;
            if (content.IsNothing)
                return default;
            var pad = new Vector2(padding);
            var offset = Panel.CalculateConstrainOffset(new Vector2(content.Min.X, content.Min.Y) - pad,
                new Vector2(content.Max.X, content.Max.Y) + pad, contentOrigin);
            return new(CanMoveHorizontally ? offset.X : 0, CanMoveVertically ? offset.Y : 0);
        }
    }

    /// <summary>Puts content that shows an empty edge back into the view, gliding or at once.</summary>
    public void RestrictWithinBounds(bool instant = false)
    {
        var offset = Overshoot;
        if (offset.LengthSquared() < 0.25f)
            return;
        if (instant)
            MoveRelative(new(offset, 0));
        else
            SpringPanel.Begin(Object, Round(Transform.LocalPosition + new Vector3(offset, 0)), BackStrength);
    }

    static Vector3 Round(Vector3 v) => new(MathF.Round(v.X), MathF.Round(v.Y), v.Z);

    /// <summary>Stops the content at a touch. Returns true if it was moving fast: then the touch is no tap.</summary>
    internal bool Catch()
    {
        var wasFast = currentMomentum.Length() > 100 * Still;
        StopMoving();
        isHeld = true;
        return wasFast;
    }

    internal void BeginDrag()
    {
        StopMoving();
        isHeld = isUnsettled = wasMoved = true;
    }

    internal void Drag(Vector2 pixels)
    {
        var world = EventCamera.PixelsToWorld(pixels, Object.Layer);
        var offset = ToParent(world);
        var over = Overshoot;
        if (over.X * offset.X < 0)
            offset.X *= 0.4f;   // beyond its end it follows the finger more slowly
        if (over.Y * offset.Y < 0)
            offset.Y *= 0.4f;
        MoveRelative(offset);
        if (Clock.RealDelta > 0)
            currentMomentum = Vector3.Lerp(currentMomentum, world / Clock.RealDelta, 0.5f);
        movedNow = true;
    }

    internal void EndDrag(bool hasDragged)
    {
        isHeld = false;
        if (!hasDragged)
            return;
        currentMomentum *= new Vector3(CanMoveHorizontally ? 1 : 0, CanMoveVertically ? 1 : 0, 0);
        onDragFinished?.Invoke();
    }

    /// <summary>Turns of the wheel: up shows what comes before.</summary>
    internal void Scroll(float turns)
    {
        DisableSpring();
        isUnsettled = wasMoved = true;
        var offset = turns * WheelStep;
        wheelLeft += CanMoveVertically ? new Vector3(0, -offset, 0) : new Vector3(offset, 0, 0);
    }

    protected override void OnLateUpdate()
    {
        if (isHeld)
        {
            if (!movedNow)
                Spring.Dampen(ref currentMomentum, 20, Clock.RealDelta);   // a finger that rests before it is lifted gives no momentum
            movedNow = false;
            return;
        }
        if (currentMomentum != default)
            GoOn();
        if (wheelLeft != default)
            FollowWheel();
        if (!wasLaidOut)
            wasLaidOut = true;   // the first layout may still follow in this frame
        else if (isUnsettled && currentMomentum == default && wheelLeft == default
            && Object.GetComponent<SpringPanel>() is not { IsMoving: true })
            Settle();
    }

    void GoOn()
    {
        MoveAbsolute(Spring.Dampen(ref currentMomentum, dampenStrength, Clock.RealDelta) * momentumAmount);
        if (Overshoot.LengthSquared() > 0.25f)
            Spring.Dampen(ref currentMomentum, 25, Clock.RealDelta);
        if (currentMomentum.Length() < Still)
            currentMomentum = default;
    }

    void FollowWheel()
    {
        var step = wheelLeft * (1 - MathF.Exp(-WheelQuickness * Clock.RealDelta));
        wheelLeft -= step;
        if (wheelLeft.Length() < 0.5f)
            (step, wheelLeft) = (step + wheelLeft, default);
        MoveRelative(step);
        var over = Overshoot;
        if (over.LengthSquared() < 0.01f)
            return;
        MoveRelative(new(over, 0));
        wheelLeft = default;
    }

    void Settle()
    {
        if (Overshoot.LengthSquared() > 0.25f)
        {
            RestrictWithinBounds();
            return;
        }
        var reachedEnd = wasMoved && IsAtAnEnd;
        isUnsettled = wasMoved = false;
        onStoppedMoving?.Invoke();
        if (reachedEnd)
            onEndOfPanel?.Invoke();
    }

    bool IsAtAnEnd
    {
        get
        {
            var content = ContentBounds;
            var before = Panel.ClipMin - new Vector2(content.Min.X, content.Min.Y);
            var rest = Vector2.Min(before, new Vector2(content.Max.X, content.Max.Y) - Panel.ClipMax) + new Vector2(padding);
            return CanMoveHorizontally && rest.X < 1 || CanMoveVertically && rest.Y < 1;
        }
    }

    /// <summary>Updates position and size of the scroll bars.</summary>
    public void UpdateScrollBars()
    {
        if (isUpdatingBars || !horizontalScrollBar.Alive() && !verticalScrollBar.Alive())
            return;
        isUpdatingBars = true;
        var content = ContentBounds;
        var (min, max) = (Panel.ClipMin, Panel.ClipMax);
        if (horizontalScrollBar.Alive())
            Update(horizontalScrollBar, min.X - content.Min.X + padding, max.X - min.X, content.Size.X + 2 * padding);
        if (verticalScrollBar.Alive())
            Update(verticalScrollBar, content.Max.Y + padding - max.Y, max.Y - min.Y, content.Size.Y + 2 * padding);
        isUpdatingBars = false;
    }

    static void Update(ScrollBar bar, float before, float seen, float whole)
    {
        var fits = whole <= seen + 0.5f;
        bar.barSize = fits ? 1 : seen / whole;
        bar.value = fits ? 0 : before / (whole - seen);
        if (bar.Object.GetComponent<Widget>() is { } widget)
            widget.alpha = fits ? 0 : 1;   // transparent, it takes no touches either
    }

    void FollowBars()
    {
        if (isUpdatingBars)
            return;
        StopMoving();
        var content = ContentBounds;
        var offset = Vector3.Zero;
        if (horizontalScrollBar.Alive())
            offset.X = Panel.ClipMin.X - content.Min.X
                + padding - horizontalScrollBar.value * (content.Size.X + 2 * padding - Panel.ViewWidth);
        if (verticalScrollBar.Alive())
            offset.Y = verticalScrollBar.value * (content.Size.Y + 2 * padding - Panel.ViewHeight) - (content.Max.Y
                + padding - Panel.ClipMax.Y);
        isUpdatingBars = true;
        MoveRelative(Round(offset));
        isUpdatingBars = false;
    }
}
