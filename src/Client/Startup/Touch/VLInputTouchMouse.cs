using System.Numerics;

namespace Larkfield;

/// <summary>
/// Recognises touch and mouse gestures, and reports one state per frame:
/// <code>
///  a tap    PRESS, PRESS_END
///  a hold   PRESS after a moment, PRESSING …, PRESS_END
///  a drag   DRAG_BEGIN, DRAGGING …, DRAG_END, or PRESS_END when it hardly moved
///  two fingers PINCH_BEGIN, PINCHING …, PINCH_END
/// </code>
/// The owner must call `Update` in every frame. If a frame is skipped, recognition starts again.
/// </summary>
public abstract class VLInputTouchMouse
{
    public enum MTSTATE
    {
        NONE, PRESS, PRESSING, PRESS_END, PRESS_CANCEL, DRAG_BEGIN, DRAGGING, DRAG_END, PINCHING, PINCH_BEGIN, PINCH_END
    }

    const double HoldAfter = 0.2;

    /// <summary>The square of the distance, in pixels, from which a touch counts as a drag.</summary>
    public float accept = 100;

    Vector3 from, at;
    MTSTATE state;
    IEnumerator<MTSTATE>? it;
    int lastFrame = -2;
    VLTouch? held;

    /// <summary>Where the finger was when the gesture began. For two fingers, the vector from the second finger to the
    /// first.</summary>
    public Vector3 originPos => from;

    /// <summary>The current position of the finger. For two fingers, the vector from the second finger to the
    /// first.</summary>
    public Vector3 pos => at;

    /// <summary>Whether a finger or the mouse button is down, and not on a UI element.</summary>
    public bool IsPressed => held is { } press && !press.IsEnd();

    /// <summary>Whether to ignore a touch at this position, for example because it is on a UI element.</summary>
    protected abstract bool IsInvalidPosition(Vector2 pos);

    public VLTouch? getNewTouch()
    {
        foreach (var press in VLTouch.getNew())
            if (!IsInvalidPosition(press.pos))
                return press;
        return null;
    }

    public MTSTATE Update()
    {
        if (Clock.Frame != lastFrame + 1 || it == null)
        {
            state = MTSTATE.NONE;
            it = Gestures();
        }
        lastFrame = Clock.Frame;
        it.MoveNext();
        return state = it.Current;
    }

    IEnumerator<MTSTATE> Gestures()
    {
        while (true)
        {
            VLTouch? first, second;
            while ((first = getNewTouch()) == null)
                yield return MTSTATE.NONE;
            first.Consume();
            held = first;
            at = new(first.pos, 0);
            for (var since = Clock.RealTime; (second = getNewTouch()) == null && first.phase == TouchPhase.Stationary
                && Clock.RealTime - since <= HoldAfter;)
                yield return MTSTATE.NONE;
            var gesture = second != null ? Pinch(first, second)
                : first.IsEnd() ? Tap() : first.phase == TouchPhase.Moved ? Drag(first) : Hold(first);
            while (gesture.MoveNext())
                yield return gesture.Current;
        }
    }

    static IEnumerator<MTSTATE> Tap()
    {
        yield return MTSTATE.PRESS;
        yield return MTSTATE.PRESS_END;
    }

    // Handles a long press: reports it until the finger is lifted, even if it moves.
    static IEnumerator<MTSTATE> Hold(VLTouch first)
    {
        yield return MTSTATE.PRESS;
        while (!HasEnded(first))
            yield return MTSTATE.PRESSING;
        yield return MTSTATE.PRESS_END;
    }

    IEnumerator<MTSTATE> Drag(VLTouch first)
    {
        (from, at) = (at, new(first.pos, 0));
        yield return MTSTATE.DRAG_BEGIN;
        while (!HasEnded(first))
        {
            at = new(first.pos, 0);
            yield return MTSTATE.DRAGGING;
        }
        at = new(first.pos, 0);
        if (KBattleScript.s_instance.OrNull()?.camCon is { } camera)
            camera.inDraggingCamera = false;
        CameraControl.lastDraggedTime = (float)Clock.RealTime;
        var moved = VLTouch.s_updateSum.LengthSquared();
        VLTouch.s_updateSum = default;
        yield return moved < accept ? MTSTATE.PRESS_END : MTSTATE.DRAG_END;
    }

    IEnumerator<MTSTATE> Pinch(VLTouch first, VLTouch second)
    {
        from = at = new(first.pos - second.pos, 0);
        yield return MTSTATE.PINCH_BEGIN;
        for (var isOver = false; !isOver;)
        {
            isOver = HasEnded(first) | HasEnded(second);
            at = new(first.pos - second.pos, 0);
            yield return isOver ? MTSTATE.PINCH_END : MTSTATE.PINCHING;
        }
    }

    // Whether the finger was lifted. Call this in every frame of the press, or the press is canceled.
    static bool HasEnded(VLTouch press)
    {
        VLTouch.UpdateInput();
        return press.IsEnd();
    }
}
