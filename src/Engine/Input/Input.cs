using System.Numerics;

namespace Larkfield.Engine;

public enum TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 }

/// <summary>A finger on the screen, or a mouse button. Positions are in pixels of the render size, from the bottom
/// left.</summary>
public readonly record struct Touch(int FingerId, TouchPhase Phase, Vector2 Position, Vector2 Delta);

public enum Key
{
    None, Escape, Enter, Tab, Backspace, Delete, Insert, Space, Left, Right, Up, Down, Home, End, PageUp, PageDown,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    D0, D1, D2, D3, D4, D5, D6, D7, D8, D9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, Shift, Control, Alt, Other,
}

public enum InputKind
{
    PointerDown, PointerMove, PointerUp, PointerCancel, Wheel, KeyDown, KeyUp,
    /// <summary>A typed character, or the finished text from an input method.</summary>
    Text,
    /// <summary>Text that an input method is still composing. Empty when the composition ends without a
    /// result.</summary>
    Composition,
}

/// <summary>An input event from the window or a test. `Number` is the finger; for the mouse, 0 is the left button and 1
/// the right one. `WithShift` and `WithControl` tell what was held when the key was typed: an input method may deliver the key
/// only after their release.</summary>
public readonly record struct InputEvent(InputKind Kind, Vector2 Position = default, int Number = 0, Key Key = Key.None,
    string? Text = null, bool WithShift = false, bool WithControl = false);

/// <summary>The input of the current frame. Any thread can post events. They are processed in order at the start of a
/// frame. An event that would hide an earlier one waits for the next frame, so even a very short click is seen as a
/// press and a release. Only a player who taps faster than a slow machine draws frames loses some of his taps, or
/// everything would happen later and later.</summary>
public static class Input
{
    // The number of taps that may wait for as long as they must.
    const int FewTaps = 2;

    static readonly object gate = new();
    static readonly Queue<(InputEvent Event, double Time)> waiting = new();
    static readonly List<Touch> touches = [];
    static readonly List<InputEvent> typed = [];
    static readonly HashSet<Key> held = [], pressed = [];

    // For each key: when its series of presses began, in seconds of real time, and when it was last pressed, as `seen`. A
    // longer pause than `Pause` seconds ends the series. A frame that takes long is no pause.
    static readonly Dictionary<Key, (double Began, double Last)> series = [];
    static double seen;
    const double Pause = 0.8;

    /// <summary>The current touches. The phases `Began`, `Ended` and `Canceled` each last one frame.</summary>
    public static IReadOnlyList<Touch> Touches => touches;

    /// <summary>The position of the mouse, even while no button is pressed.</summary>
    public static Vector2 Pointer { get; private set; }
    public static Vector2 Wheel { get; private set; }

    /// <summary>The key presses, including repeats, and the text input of this frame, in order.</summary>
    public static IReadOnlyList<InputEvent> Typed => typed;

    /// <summary>Whether an input method is composing text. Escape and Enter are then handled by the input
    /// method.</summary>
    public static bool IsComposing { get; private set; }

    /// <summary>The time in seconds after which a tap may be lost if more taps wait behind it. Only the window sets it,
    /// so tests tap as quickly as they like.</summary>
    internal static double LongestWait { get; set; } = double.MaxValue;

    public static bool IsHeld(Key key) => held.Contains(key);
    public static bool WentDown(Key key) => pressed.Contains(key);

    /// <summary>For how many seconds the player has been pressing this key again and again without a pause. 0 at the first
    /// press.</summary>
    public static double SecondsOfPressing(Key key)
        => series.TryGetValue(key, out var run) && seen - run.Last <= Pause ? Clock.RealTime - run.Began : 0;

    /// <summary>Whether any key or touch was pressed in this frame.</summary>
    public static bool AnyWentDown => pressed.Count > 0 || touches.Exists(touch => touch.Phase == TouchPhase.Began);

    /// <summary>Returns whether the key was pressed in this frame, and consumes the press. Later calls in the same
    /// frame return false.</summary>
    public static bool Take(Key key) => pressed.Remove(key);

    /// <summary>Whether the device's back key, or Escape, was pressed in this frame.</summary>
    public static bool BackPressed => WentDown(Key.Escape);

    static Input() => Frame.Every(FramePhase.Input, Step);

    /// <summary>Makes sure that input is processed. The first call runs the static constructor, which sets this
    /// up.</summary>
    public static void Start() { }

    public static void Post(InputEvent e)
    {
        lock (gate)
            waiting.Enqueue((e, Clock.RealTime));
    }

    static void Step()
    {
        seen += Clock.SeenDelta;
        typed.Clear();
        pressed.Clear();
        Wheel = default;
        for (var i = touches.Count - 1; i >= 0; i--)
        {
            if (touches[i].Phase >= TouchPhase.Ended)
                touches.RemoveAt(i);
            else
                touches[i] = touches[i] with { Phase = TouchPhase.Stationary, Delta = default };
        }
        lock (gate)
            while (waiting.TryPeek(out var next) && Take(next.Event))
                waiting.Dequeue();
    }

    // Whether the oldest event has waited too long, with too many taps behind it. Then it must not wait for another
    // frame: several taps of a key count as one, and complete clicks are ignored.
    static bool IsLate => Clock.RealTime - waiting.Peek().Time > LongestWait
        && waiting.Count(static e => e.Event.Kind is InputKind.KeyUp or InputKind.PointerUp) > FewTaps;

    // Processes an event. Returns false if it must wait for the next frame.
    static bool Take(InputEvent e)
    {
        if (ChangesModifiers(e) && (typed.Exists(static t => t.Kind == InputKind.KeyDown && !IsModifier(t.Key))
            || touches.Exists(static t => t.Phase == TouchPhase.Began)))
            // All clicks and keys of a frame share the state of Shift, Control and Alt. So a change must wait for the
            // next frame.
            return false;
        switch (e.Kind)
        {
            case InputKind.PointerDown or InputKind.PointerMove or InputKind.PointerUp or InputKind.PointerCancel:
                return TakePointer(e);
            case InputKind.Wheel:
                Wheel += e.Position;
                return true;
            case InputKind.KeyDown:
                if (e.Key == Key.Escape && IsComposing)
                    return true;
                if (held.Add(e.Key))
                {
                    pressed.Add(e.Key);
                    series[e.Key] = (Clock.RealTime - SecondsOfPressing(e.Key), seen);
                }
                typed.Add(e);
                return true;
            case InputKind.KeyUp:
                if (pressed.Contains(e.Key) && !IsLate)
                    return false;
                held.Remove(e.Key);
                return true;
            default:
                IsComposing = e.Kind == InputKind.Composition && !string.IsNullOrEmpty(e.Text);
                typed.Add(e);
                return true;
        }
    }

    static bool IsModifier(Key key) => key is Key.Shift or Key.Control or Key.Alt;

    static bool ChangesModifiers(InputEvent e) => IsModifier(e.Key) && held.Contains(e.Key) != (e.Kind == InputKind.KeyDown);

    static bool TakePointer(InputEvent e)
    {
        var index = touches.FindIndex(t => t.FingerId == e.Number);
        var was = index < 0 ? default : touches[index];
        switch (e.Kind)
        {
            case InputKind.PointerDown:
                if (index >= 0)
                    return was.Phase < TouchPhase.Ended;   // ignores a second press without a release
                touches.Add(new(e.Number, TouchPhase.Began, e.Position, default));
                break;
            case InputKind.PointerMove:
                if (index >= 0)
                {
                    if (was.Phase == TouchPhase.Began && IsLate)
                        break;
                    if (was.Phase is TouchPhase.Began or >= TouchPhase.Ended)
                        return false;
                    touches[index] = new(e.Number, TouchPhase.Moved, e.Position, was.Delta + e.Position - was.Position);
                }
                break;
            default:
                if (index >= 0)
                {
                    if (was.Phase == TouchPhase.Began && IsLate)
                    {
                        touches.RemoveAt(index);   // Nothing has seen this click yet, so it can be ignored.
                        break;
                    }
                    if (was.Phase != TouchPhase.Stationary)
                        return false;
                    var phase = e.Kind == InputKind.PointerUp ? TouchPhase.Ended : TouchPhase.Canceled;
                    touches[index] = new(e.Number, phase, e.Position, e.Position - was.Position);
                }
                break;
        }
        if (e.Number == 0)
            Pointer = e.Position;
        return true;
    }

    internal static void Reset()
    {
        lock (gate)
            waiting.Clear();
        touches.Clear();
        typed.Clear();
        held.Clear();
        pressed.Clear();
        series.Clear();
        LongestWait = double.MaxValue;
        Wheel = Pointer = default;
        IsComposing = false;
    }
}
