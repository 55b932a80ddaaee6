using System.Numerics;

namespace Larkfield;

/// <summary>Buffers touch events from the system, which may arrive several times per frame. A touch keeps the phase
/// `Began` or `Ended` until one frame has processed it.</summary>
[UnusedHere]
public sealed class AndroidTouch
{
    public sealed class Touch
    {
        public int fingerId, tapCount;
        public TouchPhase m_phase;
        public Vector2 position;

        public TouchPhase phase
        {
            get => m_phase;
            set
            {
                if (m_phase is not (TouchPhase.Began or TouchPhase.Ended or TouchPhase.Canceled)
                    || value is TouchPhase.Ended or TouchPhase.Canceled)
                    m_phase = value;
            }
        }

        public void BeganChecked() => m_phase = TouchPhase.Moved;
    }

    static AndroidTouch? made;
    public static AndroidTouch instance => made ??= new();

    readonly OrderedDictionary<int, Touch> dicTouch = [];

    public int touchCount => dicTouch.Count;

    public Touch? GetTouch(int index)
    {
        if ((uint)index < (uint)dicTouch.Count)
            return dicTouch.GetAt(index).Value;
        Log.Error("");
        return null;
    }

    /// <summary>Receives a touch event from the system. `y` is measured from the top of the screen.</summary>
    public void OnTouch(int pointerIndex, int fingerId, int tapCount, TouchPhase phase, float x, float y)
    {
        if (!dicTouch.TryGetValue(fingerId, out var touch))
            dicTouch[fingerId] = touch = new();
        (touch.fingerId, touch.phase, touch.position, touch.tapCount) = (fingerId, phase, new(x, Screen.Height - y), tapCount);
    }

    public void EndOfFrame()
    {
        for (var i = dicTouch.Count - 1; i >= 0; i--)
            if (dicTouch.GetAt(i).Value is var touch && touch.phase >= TouchPhase.Ended)
                dicTouch.RemoveAt(i);
            else if (touch.phase == TouchPhase.Began)
                touch.BeganChecked();
    }
}
