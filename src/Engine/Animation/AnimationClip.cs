using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A method that is called by name when a clip comes to a time: on the components of the object that plays it.</summary>
[LayoutData]
public sealed class ClipEvent
{
    public float time;
    public string method = "";
    /// <summary>What the method gets: the text, else the number, else nothing.</summary>
    public string? text;
    public float? number;

    internal void Raise(SceneObject o)
    {
        object? argument = number is not { } n ? text : TakesWhole(o) ? (object)(int)n : n;
        o.Send(method, argument, required: true);
    }

    // "3" may be meant for a fraction: whoever hears it decides.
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
    /// <summary>From the object that plays the clip; empty for that object itself.</summary>
    public string path = "";

    /// <summary>"x", "y", "z" (place), "turnX" and so on (degrees), "scale", "scaleX" and so on, "active", or a number
    /// or flag of one of the object's components: "alpha" or, where several have it, "Sprite.alpha".</summary>
    public string member = "";
    public Curve curve = new();
}

/// <summary>Movement over some time. That of bones is kept as whole poses at even steps, so that any moment is found at
/// once; that of other things as curves.</summary>
[LayoutData]
public sealed class AnimationClip : EngineObject
{
    public const float PosesPerSecond = 30;

    public float length;
    public bool loop;
    public ClipTrack[] tracks = [];
    public ClipEvent[] events = [];

    /// <summary>Bones that turn, and for each step the turn of each of them.</summary>
    [State] public string[] turning = [];
    [State] public Quaternion[] turns = [];

    /// <summary>Bones that move against their parent, and for each step the place of each of them.</summary>
    [State] public string[] moving = [];
    [State] public Vector3[] places = [];

    /// <summary>Bones that change their size, likewise.</summary>
    [State] public string[] growing = [];
    [State] public Vector3[] sizes = [];

    public bool MovesBones => turning.Length + moving.Length + growing.Length > 0;

    /// <summary>Into the clip's length: round again, or held at the end.</summary>
    public float Wrap(float time)
    {
        if (length <= 0)
            return 0;
        if (!loop)
            return Math.Clamp(time, 0, length);
        time %= length;
        return time < 0 ? time + length : time;
    }

    /// <summary>Raises what lies after one moment up to and with another, the turn of a loop included.</summary>
    internal void RaiseEvents(SceneObject o, float from, float to)
    {
        if (events.Length == 0 || to <= from)
            return;
        if (!loop || length <= 0)
        {
            RaiseBetween(o, from, to);
            return;
        }
        var start = from < 0 ? -1 : from % length;   // before 0: the first moment is still to come
        if ((int)(to / length) == (int)(Math.Max(0, from) / length))
        {
            RaiseBetween(o, start, to % length);
            return;
        }
        RaiseBetween(o, start, length);   // what was skipped by more than a round is raised once
        RaiseBetween(o, -1, to % length);
    }

    void RaiseBetween(SceneObject o, float from, float to)
    {
        foreach (var e in events)
            if (e.time > from && e.time <= to)
                e.Raise(o);
    }
}
