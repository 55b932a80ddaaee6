using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A method that is called by name when a clip comes to a time: on the components of the object that plays
/// it.</summary>
[LayoutData]
public sealed class ClipEvent
{
    public float time;
    public string method = "";

    /// <summary>The argument that `method` gets: the text, else the number, else nothing.</summary>
    public string? text;
    public float? number;

    internal void Raise(SceneObject o)
    {
        object? argument = number is not { } n ? text : TakesWhole(o) ? (object)(int)n : n;
        o.Send(method, argument, required: true);
    }

    // Whether some component's method takes a whole number. It then gets an int, else a float.
    bool TakesWhole(SceneObject o)
    {
        foreach (var component in o.Components)
            if (MemberTable.Of(component.GetType()).FindMethod(method, [0]) != null)
                return true;
        return false;
    }
}

/// <summary>A value on an object that follows a curve.</summary>
[LayoutData]
public sealed class ClipTrack
{
    /// <summary>The path of the moved object below the one that plays the clip; empty for that object itself.</summary>
    public string path = "";

    /// <summary>"x", "y", "z" (position), "turnX" and so on (degrees), "scale", "scaleX" and so on, "active", or a
    /// number or flag of one of the object's components: "alpha" or, where several have it, "Sprite.alpha".</summary>
    public string member = "";
    public Curve curve = new();
}

/// <summary>A movement of some length. Bones have a whole pose for each 1/30 s, so that any moment is found at once;
/// other values follow curves.</summary>
[LayoutData]
public sealed class AnimationClip : EngineObject
{
    public const float PosesPerSecond = 30;

    public float length;
    public bool loop;
    public ClipTrack[] tracks = [];
    public ClipEvent[] events = [];

    /// <summary>Bones that rotate, and for each pose the rotation of each of them.</summary>
    [State] public string[] rotatedBones = [];
    [State] public Quaternion[] rotations = [];

    /// <summary>Bones that move against their parent, and for each pose the position of each of them.</summary>
    [State] public string[] movedBones = [];
    [State] public Vector3[] positions = [];

    /// <summary>Bones that change their scale, and for each pose the scale of each of them.</summary>
    [State] public string[] scaledBones = [];
    [State] public Vector3[] scales = [];

    public bool MovesBones => rotatedBones.Length + movedBones.Length + scaledBones.Length > 0;

    /// <summary>The time within the clip: a loop begins anew, any other clip stays at its end.</summary>
    public float Wrap(float time)
    {
        if (length <= 0)
            return 0;
        if (!loop)
            return Math.Clamp(time, 0, length);
        time %= length;
        return time < 0 ? time + length : time;
    }

    /// <summary>Raises the events after `from`, up to and including `to`, also across the end of a loop.</summary>
    internal void RaiseEvents(SceneObject o, float from, float to)
    {
        if (events.Length == 0 || to <= from)
            return;
        if (!loop || length <= 0)
        {
            RaiseBetween(o, from, to);
            return;
        }
        var start = from < 0 ? -1 : from % length;   // below 0, an event at 0 is still to be raised
        if ((int)(to / length) == (int)(Math.Max(0, from) / length))
        {
            RaiseBetween(o, start, to % length);
            return;
        }
        RaiseBetween(o, start, length);   // of a step over several rounds only the first and the last part raise events
        RaiseBetween(o, -1, to % length);
    }

    void RaiseBetween(SceneObject o, float from, float to)
    {
        foreach (var e in events)
            if (e.time > from && e.time <= to)
                e.Raise(o);
    }
}
