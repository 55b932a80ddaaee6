using System.Numerics;

namespace Larkfield;

/// <summary>A press of one finger from beginning to end. Each press has a unique id, because the platform reuses finger
/// ids. `UpdateInput` must run in every frame; if one is skipped, all presses are canceled and the fingers must be
/// lifted first.</summary>
public sealed class VLTouch
{
    static int s_uniqueId;
    static readonly List<VLTouch> tt = [];
    static int s_frameCount;
    internal static Vector2 s_updateSum;
    static readonly List<VLTouch> s_new = [];
    static readonly List<int> s_fingers = [];

    public Vector2 pos;
    public int uniqueId;
    public TouchPhase phase;
    public int fingerId;

    /// <summary>Updates the position and phase of each finger on the screen. Only the first call in a frame has an
    /// effect.</summary>
    public static void UpdateInput()
    {
        if (Clock.Frame == s_frameCount)
            return;
        if (Clock.Frame != s_frameCount + 1)
            Cancel(_ => true);
        s_frameCount = Clock.Frame;
        s_fingers.Clear();
        foreach (var press in tt)
            s_fingers.Add(press.fingerId);
        foreach (var touch in Input.Touches)
            if (touch.Phase == TouchPhase.Began)
                Begin(touch);
            else if (GetByFingerId(touch.FingerId) is { } press)
                press.Follow(touch);
        foreach (var finger in s_fingers)   // Cancel the presses of fingers that the platform no longer reports.
            Cancel(press => press.fingerId == finger);
    }

    static void Begin(Touch touch)
    {
        Cancel(press => press.fingerId == touch.FingerId);
        s_fingers.Remove(touch.FingerId);
        tt.Add(new() { pos = touch.Position, phase = TouchPhase.Began, uniqueId = ++s_uniqueId, fingerId = touch.FingerId });
        s_updateSum = default;
    }

    void Follow(Touch touch)
    {
        s_fingers.Remove(fingerId);
        var moved = pos - touch.Position;
        phase = touch.Phase == TouchPhase.Stationary && moved != default ? TouchPhase.Moved : touch.Phase;
        if (phase == TouchPhase.Moved)
            s_updateSum += Vector2.Abs(moved);
        pos = touch.Position;
        if (IsEnd())
            tt.Remove(this);
    }

    static void Cancel(Predicate<VLTouch> which)
    {
        for (var i = tt.Count - 1; i >= 0; i--)
            if (which(tt[i]))
            {
                tt[i].phase = TouchPhase.Canceled;
                tt.RemoveAt(i);
            }
    }

    /// <summary>Returns the presses that began in this frame. The next call reuses the list.</summary>
    public static List<VLTouch> getNew()
    {
        UpdateInput();
        s_new.Clear();
        foreach (var press in tt)
            if (press.phase == TouchPhase.Began)
                s_new.Add(press);
        return s_new;
    }

    public static VLTouch? GetById(int id) => tt.Find(press => press.uniqueId == id);

    public static VLTouch? GetByFingerId(int id)
    {
        foreach (var press in tt)
            if (press.fingerId == id)
                return press;
        return null;
    }

    /// <summary>Marks the press as handled. `getNew` no longer returns it in this frame.</summary>
    public void Consume() => phase = TouchPhase.Stationary;

    public bool IsEnd() => phase >= TouchPhase.Ended;
}
