using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Calls a method when a clip reaches a certain time. The method is searched by name on the components of the
/// object that plays the clip.</summary>
[LayoutData]
public sealed class ClipEvent
{
    public float time;
    public string method = "";

    /// <summary>The argument for `method`: `text` if it is set, otherwise `number`, otherwise none.</summary>
    public string? text;
    public float? number;

    internal void Raise(SceneObject o)
    {
        object? argument = number is not { } n ? text : TakesWhole(o) ? (object)(int)n : n;
        o.Send(method, argument, required: true);
    }

    // Whether the method that the animation event calls takes an int. Otherwise, it gets a float.
    bool TakesWhole(SceneObject o)
    {
        foreach (var component in o.Components)
            if (MemberTable.Of(component.GetType()).FindMethod(method, [0]) != null)
                return true;
        return false;
    }
}

/// <summary>Animates a property of an object along a curve.</summary>
[LayoutData]
public sealed class ClipTrack
{
    /// <summary>The path of the animated object, relative to the one that plays the clip. Empty for that object
    /// itself.</summary>
    public string path = "";

    /// <summary>The animated property: "x", "y", "z" (position), "turnX" and so on (degrees), "scale", "scaleX" and so
    /// on, "active", or a number or flag of a component, such as "alpha". If several components have it, add the type:
    /// "Sprite.alpha".</summary>
    public string member = "";
    public Curve curve = new();
}

/// <summary>An animation. Stores a complete pose of the bones for each 1/30 s, so that any time can be shown directly.
/// Other properties follow curves.</summary>
[LayoutData]
public sealed class AnimationClip : EngineObject
{
    public const float PosesPerSecond = 30;

    public float length;
    public bool loop;
    public ClipTrack[] tracks = [];
    public ClipEvent[] events = [];

    /// <summary>The names of the bones that rotate. `rotations` contains their rotations, pose after pose.</summary>
    [State] public string[] rotatedBones = [];
    [State] public Quaternion[] rotations = [];

    /// <summary>The names of the bones that move relative to their parent. `positions` contains the positions of all
    /// these bones in the first pose, then those in the second, and so on.</summary>
    [State] public string[] movedBones = [];
    [State] public Vector3[] positions = [];

    /// <summary>The names of the bones that change their scale. `scales` contains their scales, pose after
    /// pose.</summary>
    [State] public string[] scaledBones = [];
    [State] public Vector3[] scales = [];

    public bool MovesBones => rotatedBones.Length + movedBones.Length + scaledBones.Length > 0;

    /// <summary>Converts the time since the start to a time within the clip. A loop starts again after its end; any
    /// other clip stays at its end.</summary>
    public float Wrap(float time)
    {
        if (length <= 0)
            return 0;
        if (!loop)
            return Math.Clamp(time, 0, length);
        time %= length;
        return time < 0 ? time + length : time;
    }

    /// <summary>Raises the clip's events whose time lies between `from` and `to`.</summary>
    internal void RaiseEvents(SceneObject o, float from, float to)
    {
        if (events.Length == 0 || to <= from)
            return;
        if (!loop || length <= 0)
        {
            RaiseBetween(o, from, to);
            return;
        }
        // If the clip has just started, begin before 0, so that an event at time 0 is raised too.
        var start = from < 0 ? -1 : from % length;
        if ((int)(to / length) == (int)(Math.Max(0, from) / length))
        {
            RaiseBetween(o, start, to % length);
            return;
        }
        // The clip has started again within this step. Raise the events up to its end, and then those from its start.
        RaiseBetween(o, start, length);
        RaiseBetween(o, -1, to % length);
    }

    void RaiseBetween(SceneObject o, float from, float to)
    {
        foreach (var e in events)
            if (e.time > from && e.time <= to)
                e.Raise(o);
    }
}
