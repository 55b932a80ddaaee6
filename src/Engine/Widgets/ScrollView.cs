using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Scrolls the content of the panel on the same object by drags, the mouse wheel and scroll bars. A drag can
/// start on any collider in the content. Add a collider to this object, so that drags can also start in the gaps
/// between them.</summary>
public sealed class ScrollView : Component
{
    public enum Movement { Vertical, Horizontal, Both }

    const float BackStrength = 13, WheelStep = 96, WheelQuickness = 16;
    // The speed in world units per second below which the content counts as still. Corresponds to half a pixel.
    const float Still = 0.0015f;

    public Movement movement;

    /// <summary>The corner or side at which the content starts. Content that is smaller than the view stays there. A
    /// chat starts at the bottom.</summary>
    public Pivot contentOrigin = Pivot.TopLeft;

    /// <summary>Empty space between the ends of the content and the edges of the view.</summary>
    public float padding;
    public ScrollBar? horizontalScrollBar, verticalScrollBar;

    /// <summary>The speed at which the content moves on after a drag, in world units per second.</summary>
    [State] public Vector3 currentMomentum;

    /// <summary>Factor for the movement after a drag. If it is 0, the content stops as soon as the drag ends.</summary>
    public float momentumAmount = 1;

    /// <summary>How strongly the content is slowed down after a drag. Higher values stop it sooner.</summary>
    public float dampenStrength = 3.5f;

    /// <summary>Called each time the content has stopped moving, and once after its first layout.</summary>
    public Action? onStoppedMoving;

    /// <summary>Called after `onStoppedMoving` if the content has been scrolled to one of its ends.</summary>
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

    /// <summary>The bounds of the content in local space. Scrolling doesn't change them.</summary>
    public Bounds ContentBounds => Bounds.OfWidgets(Object, Transform);

    /// <summary>Whether the pointer is over the view, or at most `margin` units away from it.</summary>
    public bool IsUnderPointer(float margin)
    {
        var low = EventCamera.ToPixels(Transform.ToWorld(new(Panel.ClipMin - new Vector2(margin), 0)), Object.Layer);
        var high = EventCamera.ToPixels(Transform.ToWorld(new(Panel.ClipMax + new Vector2(margin), 0)), Object.Layer);
        var at = Input.Pointer;
        return at.X >= low.X && at.X <= high.X && at.Y >= low.Y && at.Y <= high.Y;
    }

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

    /// <summary>Finds the nearest scroll view around an object that can scroll in the given direction. If there is
    /// none, returns the nearest one that can scroll at all.</summary>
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

    /// <summary>Scrolls to the start without animation, and stops all movement.</summary>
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

    /// <summary>Calls `redraw`, which draws the content again, and then scrolls back to where it was. A movement under way
    /// goes on.</summary>
    public void KeepPosition(Action redraw)
    {
        var (position, momentum, wheel) = (Transform.LocalPosition, currentMomentum, wheelLeft);
        redraw();
        (currentMomentum, wheelLeft) = (momentum, wheel);
        MoveRelative(position - Transform.LocalPosition);
        RestrictWithinBounds(instant: true);
    }

    /// <summary>Stops all movement at the current position.</summary>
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

    /// <summary>Scrolls the content by an offset in the parent's space. Ignores directions in which this view doesn't
    /// scroll.</summary>
    public void MoveRelative(Vector3 offset)
    {
        var move = new Vector2(CanMoveHorizontally ? offset.X : 0, CanMoveVertically ? offset.Y : 0);
        if (move == default)
            return;
        Transform.LocalPosition += new Vector3(move, 0);
        // This notifies the panel's listeners, who read the content's new position, so set that first.
        Panel.clipOffset -= move;
        UpdateScrollBars();
    }

    /// <summary>Scrolls this point of the content to the middle of the view, or as close to it as the content's ends
    /// allow. `position` is in world space.</summary>
    public void BringIntoView(Vector3 position)
    {
        StopMoving();
        MoveAbsolute(Transform.ToWorld(new((Panel.ClipMin + Panel.ClipMax) / 2, 0)) - position);
        RestrictWithinBounds(instant: true);
    }

    /// <summary>Scrolls the content by one step of an animation. After the last step, the view calls
    /// `onStoppedMoving`.</summary>
    internal void Glide(Vector3 offset)
    {
        isUnsettled = wasMoved = true;
        MoveRelative(offset);
    }

    /// <summary>Scrolls the content by an offset in world space.</summary>
    public void MoveAbsolute(Vector3 offset) => MoveRelative(ToParent(offset));

    Vector3 ToParent(Vector3 offset)
        => ReferenceEquals(Object.Parent, null) ? offset : Vector3.TransformNormal(offset, Object.Parent.Transform.WorldToLocal);

    // How far the content has been scrolled past its ends.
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

    /// <summary>Moves content back that has been scrolled past its ends, with an animation unless `instant` is
    /// set.</summary>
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

    /// <summary>Stops the content when it is touched. Returns true if it was moving fast, so that the touch doesn't
    /// count as a tap.</summary>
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
            offset.X *= 0.4f;   // Past its end, the content moves more slowly than the finger.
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

    /// <summary>Scrolls by a number of wheel steps. Positive values scroll towards the start.</summary>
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
                // Reduce the momentum while the finger rests, so that the content doesn't continue to move when it is
                // lifted.
                Spring.Dampen(ref currentMomentum, 20, Clock.RealDelta);
            movedNow = false;
            return;
        }
        if (currentMomentum != default)
            GoOn();
        if (wheelLeft != default)
            FollowWheel();
        if (!wasLaidOut)
            // The content may still move in this frame, so check its position in the next one.
            wasLaidOut = true;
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
            RestrictWithinBounds(instant: !wasMoved);   // What nobody has scrolled is shown for the first time.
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
            // Hide the scroll bar when there is nothing to scroll. While it is transparent, it takes no touches either.
            widget.alpha = fits ? 0 : 1;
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
