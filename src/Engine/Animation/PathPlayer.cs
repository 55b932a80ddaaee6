using System.Numerics;

namespace Larkfield.Engine;

/// <summary>One of the points through which a `PathPlayer` moves a camera or another object.</summary>
[LayoutData]
public sealed class PathPoint
{
    public Vector3 at;
    /// <summary>The rotation that the moved object has when it reaches this point, as Euler angles in
    /// degrees.</summary>
    public Vector3 turn;
    /// <summary>How many seconds the moved object takes from the path's previous point to this one.</summary>
    public float seconds = 1;
}

/// <summary>Moves a camera or another object smoothly along a path. The points are in the local space of this
/// component's object.</summary>
public sealed class PathPlayer : Component
{
    public PathPoint[] points = [];

    /// <summary>The object to move. If it is null, nothing moves, but the time still runs and `onFinished` is
    /// raised.</summary>
    public Transform? moved;

    /// <summary>The target that the moved object faces. If null, the `turn` of each point in `points` sets its
    /// rotation.</summary>
    public Transform? looksAt;
    public bool playsWhenShown = true, loop;
    public float speed = 1;
    public EventList onFinished = new();

    float time;
    Vector4[] positions = [], rotations = [];

    public bool IsPlaying { get; private set; }

    public float Length
    {
        get
        {
            var seconds = 0f;
            for (var i = 1; i < points.Length; i++)
                seconds += points[i].seconds;
            return seconds;
        }
    }

    /// <summary>Starts the movement, or continues it after a pause.</summary>
    public void Play()
    {
        if (IsPlaying)
            return;
        if (time >= Length)
            time = 0;
        IsPlaying = true;
        positions = [];   // The points may have changed since the last time, so calculate the path again.
        Show();
    }

    public void Pause() => IsPlaying = false;

    /// <summary>Stops and moves the object back to the start of the path.</summary>
    public void Stop()
    {
        IsPlaying = false;
        time = 0;
        Show();
    }

    protected override void OnEnabled()
    {
        time = 0;
        IsPlaying = false;
        if (playsWhenShown)
            Play();
    }

    protected override void OnUpdate()
    {
        if (!IsPlaying)
            return;
        time += Clock.GameDelta * speed;
        var length = Length;
        if (loop && length > 0)
            time %= length;
        Show();
        if (time < length)
            return;
        IsPlaying = false;
        onFinished.Run();
    }

    void Show()
    {
        if (points.Length == 0 || !moved.Alive())
            return;
        if (positions.Length != points.Length)
            Prepare();
        var (to, part) = Find(time);
        moved.Position = Transform.ToWorld(Smooth(positions, to, part).AsVector3());
        if (looksAt.Alive())
            moved.LookAt(looksAt.Position);
        else
            moved.Rotation = Transform.Rotation * Quaternion.Normalize(Smooth(rotations, to, part).AsQuaternion());
    }

    void Prepare()
    {
        positions = [.. points.Select(p => new Vector4(p.at, 0))];
        rotations = [.. points.Select(p => Angles.ToRotation(p.turn).AsVector4())];
        // q and -q are the same rotation. Choose the sign that is closer to the previous point, so that the object
        // turns the short way.
        for (var i = 1; i < rotations.Length; i++)
            if (Vector4.Dot(rotations[i - 1], rotations[i]) < 0)
                rotations[i] = -rotations[i];
    }

    // Returns the path's next point after `at` seconds, and which part of the way to it is done, from 0 to 1.
    (int To, float Part) Find(float at)
    {
        for (var i = 1; i < points.Length; i++)
        {
            if (at < points[i].seconds)
                return (i, at / points[i].seconds);
            at -= points[i].seconds;
        }
        return (points.Length - 1, 1);
    }

    // A cubic Hermite curve. At each point, the direction and speed follow from the neighbouring points.
    Vector4 Smooth(Vector4[] values, int to, float t)
    {
        if (to == 0)
            return values[0];
        var seconds = points[to].seconds;
        var (t2, t3) = (t * t, t * t * t);
        return values[to - 1] * (2 * t3 - 3 * t2 + 1) + SpeedAt(values, to - 1) * seconds * (t3 - 2 * t2 + t)
            + values[to] * (3 * t2 - 2 * t3) + SpeedAt(values, to) * seconds * (t3 - t2);
    }

    Vector4 SpeedAt(Vector4[] values, int i)
    {
        if (i == 0 || i == points.Length - 1)
            return Vector4.Zero;   // The movement starts and ends with a speed of 0.
        return (values[i + 1] - values[i - 1]) / Math.Max(1e-3f, points[i].seconds + points[i + 1].seconds);
    }
}
