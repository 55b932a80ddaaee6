using System.Numerics;

namespace Larkfield;

/// Somebody who walks on the navigation mesh and has weight: he gathers speed, slows down before he arrives and turns in a curve.
/// Send him somewhere with `GoTo`, or lead him with `Steer` in every frame.
/// His steps are as long as the ground that he covers, so his feet don't slide.
public sealed class Walker : Component
{
    /// Metres a second; more, or less, in each second.
    public float walkSpeed = 1.25f, runSpeed = 4.2f, gain = 9, brake = 11;

    /// Seconds for a turn.
    public float turnTime = 0.11f;

    /// The figure's walk and run: metres in a round of each clip, and how long a round takes. Idle only has a length.
    public float walkStride = 1.2f, runStride = 2.52f, idleLength = 3.2f, walkLength = 0.96f, runLength = 0.6f;

    /// Called when he has come to where he was sent.
    [State] public Action? onArrived;

    static readonly int vertical = Animator.StringToHash("Vertical");

    /// Nearer than this he is there.
    const float Near = 0.08f;

    /// He leans into a curve by so many degrees at most.
    const float MostLean = 7;

    readonly NavPath path = new();
    NavAgent agent = null!;
    Animator? animator;
    Vector2 steering;
    Vector3 goal;
    int corner;
    bool isSent;
    float speed, yaw, yawSpeed, lean, leanSpeed, sinceLook;

    /// Metres a second at the moment.
    public float Speed => speed;

    /// Where he looks, in degrees.
    public float Yaw => yaw;

    /// Where he was sent, as long as he is on his way.
    public Vector3? Goal => isSent ? goal : null;

    protected override void OnCreated() => agent = Object.GetOrAddComponent<NavAgent>();

    protected override void OnEnabled()
    {
        animator = GetComponentBelow<Animator>();
        Face(Transform.Euler.Y);
    }

    /// Looks there at once.
    public void Face(float degrees)
    {
        (yaw, yawSpeed, speed) = (degrees, 0, 0);
        Transform.Rotation = Angles.ToRotation(new(0, yaw, 0));
    }

    /// Stands there at once, if one can.
    public bool Place(Vector3 at, float degrees)
    {
        Stop();
        Face(degrees);
        return agent.Warp(at);
    }

    /// Goes there, or as near as one can get. False when there is no way at all.
    public bool GoTo(Vector3 place)
    {
        if (!Navigation.Sample(place, 4, out var ground) || !Navigation.FindPath(Transform.Position, ground, path) || path.Count < 2)
            return false;
        (goal, corner, isSent, sinceLook) = (path.Corners[^1], 1, true, 0);
        return true;
    }

    /// Leads him in this frame: a direction on the ground, whose length is his share of the full speed. He forgets where he was sent.
    public void Steer(Vector2 way)
    {
        if (way == Vector2.Zero)
            return;
        steering = way.LengthSquared() > 1 ? Vector2.Normalize(way) : way;
        isSent = false;
    }

    public void Stop() => isSent = false;

    protected override void OnUpdate()
    {
        var seconds = Clock.GameDelta;
        if (seconds <= 0)
            return;
        var (way, wanted) = steering != Vector2.Zero ? (steering, steering.Length() * runSpeed) : isSent ? Follow(seconds) : default;
        steering = default;
        Turn(way, seconds);
        if (way != Vector2.Zero)   // he doesn't run sideways: first he turns
            wanted *= Math.Clamp(MathF.Cos(Damping.Difference(yaw, AngleOf(way)) * MathF.PI / 180) * 1.25f, 0, 1);
        speed = speed < wanted ? Math.Min(wanted, speed + gain * seconds) : Math.Max(wanted, speed - brake * seconds);
        Move(seconds);
        if (animator.Alive())
            animator.SetFloat(vertical, PaceOf(speed));
    }

    static float AngleOf(Vector2 way) => MathF.Atan2(way.X, way.Y) * 180 / MathF.PI;

    void Turn(Vector2 way, float seconds)
    {
        if (way != Vector2.Zero)
            yaw = Damping.FollowAngle(yaw, ref yawSpeed, AngleOf(way), turnTime, seconds);
        else
            yaw = Damping.Follow(yaw, ref yawSpeed, yaw, turnTime, seconds);
        yaw = MathF.IEEERemainder(yaw, 360);
        lean = Damping.Follow(lean, ref leanSpeed, Math.Clamp(-yawSpeed * speed / runSpeed * 0.03f, -MostLean, MostLean), 0.12f, seconds);
        Transform.Rotation = Angles.ToRotation(new(0, yaw, lean));
    }

    void Move(float seconds)
    {
        if (speed <= 0)
            return;
        var before = Transform.Position;
        var (sin, cos) = MathF.SinCos(yaw * MathF.PI / 180);
        agent.Move(new Vector3(sin, 0, cos) * (speed * seconds));
        var moved = Transform.Position - before;
        var got = MathF.Sqrt(moved.X * moved.X + moved.Z * moved.Z) / seconds;
        speed = Math.Min(speed, Math.Max(got, speed - 3 * brake * seconds));   // along a wall he can't run on the spot
    }

    /// Towards the next corner, and how fast one can still be to stop in time.
    (Vector2 Way, float Speed) Follow(float seconds)
    {
        var here = Transform.Position;
        sinceLook += seconds;
        if (sinceLook > 0.2f)
            LookAhead(here);
        while (corner < path.Count - 1 && Between(here, path.Corners[corner]).Length() < 0.12f + speed * 0.06f)
            corner++;
        var way = Between(here, path.Corners[corner]);
        var left = way.Length();
        for (var i = corner + 1; i < path.Count; i++)
            left += Between(path.Corners[i - 1], path.Corners[i]).Length();
        if (left < Near || left < 0.35f && speed < 0.2f && Vector2.Dot(way, new(MathF.Sin(yaw * MathF.PI / 180), MathF.Cos(yaw * MathF.PI / 180))) < 0)
        {
            isSent = false;
            onArrived?.Invoke();
            return default;
        }
        return (Vector2.Normalize(way), Math.Min(left < 2.5f && speed < walkSpeed * 1.2f ? walkSpeed * 1.2f : runSpeed, MathF.Sqrt(2 * brake * 0.55f * left)));
    }

    /// A curve may have led him round a bend already, or behind one.
    void LookAhead(Vector3 here)
    {
        sinceLook = 0;
        if (corner < path.Count - 1 && !Navigation.Raycast(here, path.Corners[corner + 1], out _))
            corner++;
        else if (Navigation.Raycast(here, path.Corners[corner], out _) && Navigation.FindPath(here, goal, path) && path.Count > 1)
            corner = 1;
    }

    static Vector2 Between(Vector3 from, Vector3 to) => new(to.X - from.X, to.Z - from.Z);

    /// The animation's pace for a speed. Between two clips both the length of the steps and the time that they take are blended,
    /// so it isn't simply a share of the speed.
    internal float PaceOf(float metresASecond)
    {
        if (metresASecond <= walkStride / walkLength)
            return 0.3f * metresASecond * idleLength / (walkStride + (idleLength - walkLength) * metresASecond);
        var run = (metresASecond * walkLength - walkStride) / (runStride - walkStride + (walkLength - runLength) * metresASecond);
        return 0.3f + 0.7f * Math.Min(1, run);
    }
}
