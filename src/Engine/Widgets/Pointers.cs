using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A finger or mouse button that is currently pressed.</summary>
public sealed class PointerTouch
{
    public int FingerId { get; internal set; }

    /// <summary>The pointer's position in screen pixels from the bottom left.</summary>
    public Vector2 Position { get; internal set; }
    public Vector2 Delta { get; internal set; }

    /// <summary>The object under the pointer when it was pressed. It receives all further messages, even if the pointer
    /// leaves it.</summary>
    public SceneObject? Pressed { get; internal set; }
    public EventCamera? Camera { get; internal set; }
    public bool IsDragging { get; internal set; }

    internal Vector2 start;
    internal bool isOver, isHeard, isCancelled, caughtScroll;
    internal ScrollView? scroll;
    internal ClickedPlace? place;
}

/// <summary>Sends touches as messages to the topmost object under them: OnPress(true), OnPress(false), OnClick,
/// OnDoubleClick, OnDrag(Vector2 pixels), OnDragOut and OnSelect(bool). The mouse also causes OnHover(bool) and
/// OnScroll(float). A tap causes a press, a release and a click, in this order. A drag causes no click. A scroll view
/// around the pressed object scrolls with the drag, unless the object implements `IKeepsDrags`.</summary>
public static class Pointers
{
    const float DragFrom = 10;   // In UI units. A shorter movement still counts as a tap.
    const double DoubleClickTime = 0.3;
    static readonly object yes = true, no = false;

    static readonly List<PointerTouch> touches = [];
    static SceneObject? clicked;
    static double clickedAt;
    static ClickedPlace? lastClick;
    static float sinceClick;
    static bool isClicking;   // while the pressed object is told of its release and its click

    /// <summary>Whether to ignore the second click of a double click if the first one has changed what is under the
    /// pointer.</summary>
    public static bool GuardsDoubleClicks { get; set; }

    /// <summary>The touch that is being handled now, or else the last one.</summary>
    public static PointerTouch? Current { get; private set; }

    /// <summary>The UI camera of the current or last touch.</summary>
    public static EventCamera? Camera => Current is { Camera: { } camera } && camera.Alive() ? camera : EventCamera.Main;

    /// <summary>The world position at which the current or last touch hit the UI.</summary>
    public static Vector3 WorldPosition { get; private set; }

    public static SceneObject? Hovered { get; private set; }

    /// <summary>Whether the pointer has moved in this frame. If not, a change of the hovered object means that the
    /// object itself has moved.</summary>
    public static bool HasMoved { get; private set; }
    static Vector2 lastPosition;

    /// <summary>The object that was pressed last. An input field keeps the keyboard focus while it is
    /// selected.</summary>
    public static SceneObject? Selected { get; private set; }

    internal static void Step()
    {
        // Count only the time that the player has seen. The first half of a double click may open a screen, which
        // causes a long frame, and the second half is only processed after it.
        sinceClick += Clock.SeenDelta;
        Hover();
        for (var i = 0; i < Input.Touches.Count; i++)
            // Skip the right mouse button. It doesn't press widgets; it is left to the game.
            if (Input.Touches[i].FingerId != 1)
                Follow(Input.Touches[i]);
        Wheel();
    }

    static void Follow(Touch input)
    {
        var touch = touches.Find(t => t.FingerId == input.FingerId);
        if (input.Phase == TouchPhase.Began || touch == null)
        {
            if (input.Phase == TouchPhase.Began && !IsTooSoon(input.Position))
                Press(input.FingerId, input.Position);
            return;
        }
        Current = touch;
        touch.Delta = input.Position - touch.Position;
        touch.Position = input.Position;
        if (!touch.isCancelled && touch.Delta != default)
            Move(touch);
        if (input.Phase >= TouchPhase.Ended)
            Release(touch, input.Phase == TouchPhase.Ended);
    }

    static PointerTouch Press(int finger, Vector2 position)
    {
        var touch = new PointerTouch { FingerId = finger, Position = position, start = position };
        Current = touch;
        touches.RemoveAll(t => t.FingerId == finger);
        touches.Add(touch);
        touch.Pressed = Find(position, out var camera, out var point);
        (touch.Camera, touch.isOver, WorldPosition) = (camera, true, point);
        touch.place = new(position, touch.Pressed);
        Select(touch.Pressed);
        if (!touch.Pressed.Alive())
            return touch;
        touch.scroll = touch.Pressed.GetComponentAbove<ScrollView>();
        touch.caughtScroll = touch.scroll.Alive() && touch.scroll.Catch();
        touch.isHeard = Tell(touch.Pressed, "OnPress", yes);
        return touch;
    }

    static void Move(PointerTouch touch)
    {
        if (!touch.Pressed.Alive())
            return;
        if (touch.Camera.Alive())
            WorldPosition = PointOn(touch.Pressed.Transform, touch.Camera.Camera.ScreenRay(touch.Position));
        if (!touch.IsDragging && !IsNear(touch.Position, touch.start))
            BeginDrag(touch);
        if (touch.IsDragging)
        {
            Tell(touch.Pressed, "OnDrag", touch.Delta);
            if (touch.scroll.Alive())
                touch.scroll.Drag(touch.Delta);
        }
        var isOver = ReferenceEquals(Find(touch.Position, out _, out _), touch.Pressed);
        if (touch.isOver && !isOver)
            Tell(touch.Pressed, "OnDragOut");
        touch.isOver = isOver;
    }

    static bool IsNear(Vector2 a, Vector2 b) => (a - b).Length() * UIRoot.PixelSize <= DragFrom;

    // Returns the intersection of a ray with an object's plane. It may lie outside the object.
    static Vector3 PointOn(Transform o, Ray ray)
    {
        var facing = Vector3.Dot(ray.Direction, o.Forward);
        return facing == 0 ? WorldPosition : ray.At(Vector3.Dot(o.Position - ray.Origin, o.Forward) / facing);
    }

    // Starts a drag. The nearest scroll view that can move in the drag's direction handles it.
    static void BeginDrag(PointerTouch touch)
    {
        touch.IsDragging = true;
        if (touch.scroll.Alive())
            touch.scroll.EndDrag(hasDragged: false);
        touch.scroll = null;
        var distance = Vector2.Abs(touch.Position - touch.start);
        if (touch.Pressed!.GetComponent<IKeepsDrags>() == null)
            touch.scroll = ScrollView.FindAbove(touch.Pressed!, distance.X > distance.Y);
        if (touch.scroll.Alive())
            touch.scroll.BeginDrag();
    }

    static void Release(PointerTouch touch, bool complete)
    {
        touches.Remove(touch);
        if (touch.isCancelled)
            return;
        touch.isCancelled = true;
        if (complete && !touch.IsDragging)
            (lastClick, sinceClick) = (touch.place, 0);
        if (touch.scroll.Alive())
            touch.scroll.EndDrag(touch.IsDragging);
        if (!touch.isHeard)
            return;
        var isClick = complete && !touch.IsDragging && !touch.caughtScroll;
        var pressed = touch.Pressed.OrNull() ?? (isClick ? FindSuccessor(touch) : null);
        if (!pressed.Alive())
            return;
        isClicking = isClick;
        Tell(pressed, "OnPress", no);
        if (isClick)
            Click(pressed);
        isClicking = false;
    }

    // Finds the button that has replaced the pressed one. If a list recreates its rows while a finger is down, the
    // click must not get lost.
    static SceneObject? FindSuccessor(PointerTouch touch)
        => IsNear(touch.Position, touch.start) && Find(touch.Position, out _, out _) is { } found
            && touch.place!.IsStillInRow(found) ? found : null;

    static void Click(SceneObject pressed)
    {
        var isSecond = ReferenceEquals(clicked, pressed) && Clock.RealTime - clickedAt < DoubleClickTime;
        (clicked, clickedAt) = (isSecond ? null : pressed, Clock.RealTime);
        Tell(pressed, "OnClick");
        if (isSecond)
            Tell(pressed, "OnDoubleClick");
    }

    // Sends a message to an object. A disabled button only receives messages that end something, such as a release.
    static bool Tell(SceneObject o, string method, object? argument = null)
    {
        if (!ReferenceEquals(argument, no) && o.GetComponent<Button>() is { isEnabled: false })
            return false;
        o.Send(method, argument);
        return true;
    }

    /// <summary>Releases all pressed objects without causing clicks.</summary>
    public static void CancelAll()
    {
        foreach (var touch in touches.ToArray())
        {
            Current = touch;
            Release(touch, complete: false);
            touches.Add(touch);   // `Release` has removed the touch, but the finger may still be down.
        }
    }

    /// <summary>Simulates a complete tap. Returns the object that was hit.</summary>
    public static SceneObject? Tap(Vector2 position)
    {
        UILoop.RefreshOrder();
        var touch = Press(-1, position);
        Release(touch, complete: true);
        return touch.Pressed;
    }

    /// <summary>Taps the centre of an object. If another object covers it there, that one is hit.</summary>
    public static SceneObject? TapOn(SceneObject o) => Tap(MiddleOf(o));

    /// <summary>Whether a touch at the centre of an object would hit it, and not another object above it.</summary>
    public static bool IsInReach(SceneObject o) => ReferenceEquals(ObjectAt(MiddleOf(o)), o);

    static Vector2 MiddleOf(SceneObject o)
        => EventCamera.ToPixels(o.Transform.ToWorld(o.GetComponent<BoxCollider>() is { } box ? box.center : default), o.Layer);

    /// <summary>Selects an object. Null clears the selection.</summary>
    public static void Select(SceneObject? o)
    {
        var before = Selected;
        if (ReferenceEquals(before, o))
            return;
        Selected = o;
        if (before.Alive())
            Tell(before, "OnSelect", no);
        if (o.Alive() && ReferenceEquals(Selected, o))
            Tell(o, "OnSelect", yes);
    }

    static void Hover()
    {
        HasMoved = Input.Pointer != lastPosition;
        lastPosition = Input.Pointer;
        var under = Input.Pointer == default ? null : Find(Input.Pointer, out _, out _);
        if (touches.Count > 0 && !ReferenceEquals(under, touches[0].Pressed))
            under = null;   // While an object is pressed, no other object can be hovered.
        if (ReferenceEquals(under, Hovered))
            return;
        var before = Hovered;
        Hovered = under;
        if (before.Alive())
            Tell(before, "OnHover", no);
        if (under.Alive())
            Tell(under, "OnHover", yes);
    }

    static void Wheel()
    {
        if (Input.Wheel == default || !Hovered.Alive())
            return;
        var hovered = Hovered;
        Tell(hovered, "OnScroll", Input.Wheel.Y);
        var sideways = MathF.Abs(Input.Wheel.X) > MathF.Abs(Input.Wheel.Y);
        if (hovered.Alive() && ScrollView.FindAbove(hovered, sideways) is { } view)
            view.Scroll(sideways ? Input.Wheel.X : Input.Wheel.Y);
    }

    /// <summary>Returns the object that a touch at this position would hit, or null.</summary>
    public static SceneObject? ObjectAt(Vector2 position)
    {
        UILoop.RefreshOrder();
        return Find(position, out _, out _);
    }

    // Whether to ignore a press as the second half of a double click.
    static bool IsTooSoon(Vector2 position)
        => lastClick != null && IsNear(position, lastClick.Position) && Find(position, out _, out _) is { } hit && IsTooNew(hit);

    /// <summary>Ignores the second half of a double click even if its button is still there. Call it when the first half has
    /// begun something that must not be done twice. Has no effect outside the click's own messages, so that work in the
    /// background swallows no clicks.</summary>
    public static void IgnoreSecondClick()
    {
        if (isClicking)
            lastClick = new(lastClick!.Position, pressed: null);   // so no object counts as the one that was clicked
    }

    /// <summary>Whether an object has just taken the place that was clicked last, for example because the click has opened
    /// or closed a dialog. For a moment, another press near that place is ignored as the second half of a double
    /// click.</summary>
    public static bool IsTooNew(SceneObject o)
        => GuardsDoubleClicks && lastClick != null && sinceClick < DoubleClickTime && !lastClick.IsStill(o)
            && ReferenceEquals(Find(lastClick.Position, out _, out _), o);

    static SceneObject? Find(Vector2 position, out EventCamera? camera, out Vector3 point)
    {
        var cameras = EventCamera.All;
        for (var i = 0; i < cameras.Count; i++)
        {
            camera = cameras[i];
            if (new HitSearch(camera.Camera).Run(position, out point) is { } found)
                return found.Object;
        }
        camera = null;
        point = default;
        return null;
    }

    internal static void Reset()
    {
        touches.Clear();
        Current = null;
        clicked = Hovered = Selected = null;
        lastClick = null;
        GuardsDoubleClicks = isClicking = false;
        WorldPosition = default;
    }
}

/// <summary>Marks a component that handles drags itself. They don't move the scroll view around it.</summary>
public interface IKeepsDrags;

/// <summary>Finds the topmost collider under a point, first by panel, then by widget. A collider without a widget is
/// behind all widgets of its panel, but in front of lower panels.</summary>
readonly struct HitSearch(Camera camera)
{
    readonly record struct Rank(int Panel, int Widget, SceneObject Object)
    {
        public bool IsAbove(in Rank other)
            => Panel != other.Panel ? Panel > other.Panel
            : Widget != other.Widget ? Widget > other.Widget
            : TreeOrder.Compare(Object, other.Object) > 0;
    }

    public BoxCollider? Run(Vector2 position, out Vector3 point)
    {
        point = default;
        var ray = camera.ScreenRay(position);
        BoxCollider? best = null;
        Rank bestRank = default;
        foreach (var collider in BoxCollider.All)
        {
            if (!camera.Sees(collider.Object.Layer) || !collider.IsHit(ray, out var hit)
                || !IsShown(collider.Object, hit, out var rank))
                continue;
            if (!ReferenceEquals(best, null) && !rank.IsAbove(bestRank))
                continue;
            (best, bestRank, point) = (collider, rank, hit);
        }
        return best;
    }

    // Returns false if the object is transparent or clipped at this point.
    static bool IsShown(SceneObject o, Vector3 point, out Rank rank)
    {
        rank = default;
        Widget? nearest = null;
        for (var at = o; !ReferenceEquals(at, null); at = at.Parent)
        {
            Panel? panel = null;
            foreach (var component in at.ComponentList)
                if (component is Panel { Enabled: true } found)
                    panel = found;
                else if (component is Widget { Enabled: true } widget && ReferenceEquals(nearest, null))
                    nearest = widget;
            if (ReferenceEquals(panel, null))
                continue;
            var hasWidget = !ReferenceEquals(nearest, null);
            var isOwn = hasWidget && ReferenceEquals(nearest!.Object, o);
            rank = new(panel.sortIndex, isOwn ? nearest!.drawIndex : -1, o);
            return panel.FinalAlpha * (hasWidget ? nearest!.finalAlpha : 1) > 0.001f && panel.IsVisible(point);
        }
        return false;
    }
}
