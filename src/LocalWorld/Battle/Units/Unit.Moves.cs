using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

// Movement calculated by the server: walks, and forced moves such as pushes. When a player uses the stick, the client
// moves the hero instead.
public abstract partial class Unit
{
    /// <summary>How the unit moves: along a path, strolling, chasing a target, or by force, such as a push.</summary>
    private protected enum Gait { None, Route, Stroll, Chase, Forced }

    const float StrollSpeed = 0.4f, StepSeconds = Field.StepTime / 1000f;

    // A unit may move up to 10% faster than its speed, so that each section of its path takes a whole number of steps.
    const float LongestStride = 1.1f;

    // Milliseconds for which a hero can't move after being placed at a new position. Otherwise, steps from a held stick
    // would overwrite that position.
    const int PlacementHold = 200;

    readonly List<Vector3> path = [];
    Gait gait;
    int nextCorner, legStepsLeft;
    Vector3 legEnd;
    float legSpeed;
    long rootedUntil, landsAt;
    bool isAirborne;

    // The last position, heading and speed that clients know exactly. Short movement messages contain only the
    // difference from them. `isToldStale` means that they are out of date.
    vq.GPoint toldPoint;
    short toldHeading;
    float toldPace;
    bool isToldStale = true;

    public bool IsMoving => gait != Gait.None;

    /// <summary>The unit's speed in metres per second.</summary>
    public float Speed => Stats[Stat.Speed] / 1000f;

    internal virtual bool IsRooted => Now < rootedUntil || hasStun || hasRoot || Hp == 0;

    private protected bool IsChasing => gait == Gait.Chase;

    /// <summary>The unit's speed while it follows another one, in metres per second.</summary>
    private protected virtual float ChaseSpeed => Speed;

    /// <summary>Starts a walk that ends `stopShort` metres before the goal. `hints` are points on the way. Returns
    /// false if the unit can't walk there.</summary>
    private protected bool Walk(Vector3 goal, Gait how, float stopShort = 0, ReadOnlySpan<Vector3> hints = default)
    {
        if (IsRooted || gait == Gait.Forced || Speed <= 0)
            return false;
        if (gait != how)
            Halt();
        path.Clear();
        AddHints(hints);
        if (!Field.Ground.AddPath(path.Count > 0 ? path[^1] : Position, goal, path))
        {
            Halt();
            return false;
        }
        if (stopShort > 0)
            CutPath(goal, stopShort);
        gait = how;
        nextCorner = legStepsLeft = 0;
        return true;
    }

    // Adds points suggested by the client to the path. Usually each one can be reached from the previous one in a
    // straight line. Otherwise a path search is necessary. Because that is slow, the number of searches is limited.
    void AddHints(ReadOnlySpan<Vector3> hints)
    {
        const int mostSearches = 4;
        var searches = 0;
        foreach (var hint in hints)
        {
            var from = path.Count > 0 ? path[^1] : Position;
            if (!Field.Ground.Sample(hint, 1, out var place))
                return;
            if (Field.Ground.AddStraight(from, place, path))
                continue;
            var isFound = searches < mostSearches && Field.Ground.AddPath(from, place, path);
            if (!isFound)
                return;
            searches++;
        }
    }

    /// <summary>Stops walking. A push or dash continues.</summary>
    internal void Halt()
    {
        if (gait is Gait.Route or Gait.Stroll)
            TellWalkEnd();
        if (gait == Gait.Forced)
            return;
        gait = Gait.None;
        TellPace(0);
    }

    internal void Face(float heading)
    {
        if (Flat.ToWire(heading) != Flat.ToWire(Heading))
            Tell(Wire.Turn(Id, heading));
        Heading = heading;
    }

    private protected void Root(long time)
    {
        rootedUntil = Math.Max(rootedUntil, Now + time);
        OnRooted();
    }

    private protected virtual void OnRooted() { }

    /// <summary>Moves the unit to a position immediately, for example for a teleport, a revival or the correction of a
    /// client's step.</summary>
    public void Place(Vector3 position, float heading)
    {
        BeforePlacement();
        (Position, Heading) = (position, heading);
        Tell(Wire.Place(Id, position, heading));
    }

    internal void Blink(float heading, float metres)
    {
        if (Field.IsPreview)
            return;
        BeforePlacement();
        Position = Field.Ground.Towards(Position, Position + Flat.Direction(heading) * metres);
        Tell(Wire.Blink(Id, Position));
    }

    internal void Dash(float heading, float metres, long time)
    {
        if (Field.IsPreview || metres <= 0)
            return;
        var speed = metres * 1000 / Math.Max(time, Field.StepTime);
        var distance = Force(heading, metres, speed);
        Heading = heading;
        if (distance > 0)
            Tell(Wire.Dash(Id, legEnd, heading, speed));
    }

    internal void Push(float heading, float metres)
    {
        if (IsSteadfast || metres <= 0)
            return;
        // A long push takes more time, because the message can't contain a deceleration above 65 m/s².
        var seconds = MathF.Max(0.25f, MathF.Sqrt(metres / 30));
        var distance = Force(heading, metres, metres / seconds);
        if (distance <= 0)
            return;
        Heading = heading + MathF.PI;
        var speed = 2 * metres / seconds;
        Tell(Wire.Push(Id, legEnd, Heading, speed, 0.95f * speed * speed / (2 * metres)));
        if (metres >= 1)   // a short push has no animation of its own, because that of the hit is enough
            Reel("Pushed");
    }

    internal void Lift(long time)
    {
        const float halfGravity = 5;
        if (IsSteadfast)
            return;
        Interrupt();
        Halt();
        Root(time);
        isAirborne = true;
        landsAt = Now + time;
        Tell(Wire.Lift(Id, halfGravity * time / 1000));
        Reel("Lifted");
    }

    // Plays the motion of a pushed or lifted unit, unless it is stunned or dead.
    void Reel(string state)
    {
        if (IsAlive && !hasStun)
            Play(state);
    }

    /// <summary>Sends clients the position of a unit that isn't moving, if the position they last received may be
    /// outdated.</summary>
    internal void TellPosition()
    {
        if (isToldStale && gait == Gait.None)
            TellWalkEnd();
    }

    /// <summary>Moves a hero to the position that his client has sent while the player steers him. The caller must
    /// notify the clients.</summary>
    private protected void SetSteered(Vector3 position, float heading)
    {
        (Position, Heading) = (position, heading);
        NoteTold(position);
    }

    /// <summary>Whether the position is inside a wall that exists only for this unit.</summary>
    private protected virtual bool IsBarred(Vector3 position) => false;

    void BeforePlacement()
    {
        Halt();
        gait = Gait.None;
        Root(PlacementHold);
        isToldStale = true;
    }

    // Starts a move that the unit doesn't make itself, such as a push. Returns how far it will get in metres, or 0 if
    // it can't move.
    float Force(float heading, float metres, float speed)
    {
        Halt();
        var goal = Field.Ground.Towards(Position, Position + Flat.Direction(heading) * metres);
        var distance = Flat.Distance(Position, goal);
        if (distance < 0.05f)
            return 0;
        gait = Gait.Forced;
        legEnd = goal;
        legStepsLeft = Math.Max(1, (int)MathF.Ceiling(distance / (speed * StepSeconds)));
        isToldStale = true;
        Root(legStepsLeft * Field.StepTime + PlacementHold / 2);
        return distance;
    }

    void ForgetMoves()
    {
        gait = Gait.None;
        rootedUntil = 0;
        toldPace = 0;
        isAirborne = false;
        NoteTold(Position);
    }

    // Shortens the path to the first point that is within `stopShort` metres of the goal.
    void CutPath(Vector3 goal, float stopShort)
    {
        var from = Position;
        for (var i = 0; i < path.Count; from = path[i++])
        {
            if (Flat.Distance(path[i], goal) > stopShort)
                continue;
            var at = Flat.Relative(from, Flat.Heading(from, path[i]), goal);
            var entry = at.X - MathF.Sqrt(MathF.Max(0, stopShort * stopShort - at.Y * at.Y));
            path[i] = Vector3.Lerp(from, path[i], Math.Clamp(entry / MathF.Max(Flat.Distance(from, path[i]), 0.01f), 0, 1));
            path.RemoveRange(i + 1, path.Count - i - 1);
        }
    }

    void StepMove()
    {
        if (isAirborne && Now >= landsAt)
        {
            isAirborne = false;
            Tell(Wire.Landed(Id));
        }
        if (gait is Gait.Chase or Gait.Route)
            DropPose();
        if (gait == Gait.Chase)
            StepChase();
        else if (gait != Gait.None)
            StepLeg();
    }

    void StepLeg()
    {
        // start this section of the path anew if the unit's speed has changed, for example by mounting
        if (gait == Gait.Route && legStepsLeft > 0 && legSpeed != Speed)
        {
            nextCorner--;
            legStepsLeft = 0;
        }
        if (legStepsLeft == 0 && !BeginLeg())
            return;
        var next = Field.Ground.Settle(Position + (legEnd - Position) / legStepsLeft);
        if (gait != Gait.Forced && IsBarred(next))
        {
            Halt();
            return;
        }
        Position = next;
        legStepsLeft--;
        // The client ends these movements by itself, so the server sends it no message.
        if (legStepsLeft == 0 && gait is Gait.Forced or Gait.Stroll)
            gait = Gait.None;
    }

    bool BeginLeg()
    {
        legSpeed = gait == Gait.Stroll ? Speed * StrollSpeed : Speed;
        var stride = legSpeed * StepSeconds;
        while (nextCorner < path.Count - 1 && Flat.Distance(Position, path[nextCorner]) < stride / 2)
            // Skip corners that are less than half a step away. Each would take a whole step and so slow the unit down.
            nextCorner++;
        if (nextCorner == path.Count - 1 && Flat.Distance(Position, path[nextCorner]) < stride / 2)
            Position = Field.Ground.Settle(path[nextCorner++]);
        if (nextCorner == path.Count || stride <= 0)
        {
            Halt();
            return false;
        }
        var strides = Flat.Distance(Position, path[nextCorner]) / stride;
        var steps = Math.Max((int)MathF.Round(strides), (int)MathF.Ceiling(strides / LongestStride));
        if (steps > byte.MaxValue)
            path.Insert(nextCorner, Field.Ground.Nearest(Vector3.Lerp(Position, path[nextCorner], (float)byte.MaxValue / steps)));
        legStepsLeft = Math.Min(steps, byte.MaxValue);
        legEnd = path[nextCorner++];
        Heading = Flat.Heading(Position, legEnd, Heading);
        Tell(LegMessage());
        isToldStale = true;
        return true;
    }

    WireWriter LegMessage() => gait == Gait.Stroll ? Wire.Stroll(Id, legEnd, legSpeed)
        : Wire.LongWalk(Id, legEnd, Heading, legSpeed, legStepsLeft);

    void StepChase()
    {
        var speed = ChaseSpeed;
        var (next, left) = (Position, speed * StepSeconds);
        while (left > 0 && nextCorner < path.Count)
        {
            var distance = Flat.Distance(next, path[nextCorner]);
            next = distance <= left ? path[nextCorner++] : Vector3.Lerp(next, path[nextCorner], left / distance);
            left -= distance;
        }
        if (Flat.Distance(next, Position) < 0.001f || IsBarred(next))
        {
            Halt();
            return;
        }
        Heading = Flat.Heading(Position, next, Heading);
        Position = Field.Ground.Settle(next);
        var isFirst = toldPace == 0;
        TellPace(speed);
        TellStep(isFirst);
    }

    void TellStep(bool isFirst)
    {
        var change = new vq.GPoint(Position) - toldPoint;
        int dx = Tens(change.X), dy = Tens(change.Y), dz = Tens(change.Z), turn = Flat.ToWire(Heading) - toldHeading;
        if (isToldStale || !Fits(dx) || !Fits(dy) || !Fits(dz) || !Fits(turn))
        {
            Tell(Wire.Move(Id, isFirst, Position, Heading, Field.StepTime));
            NoteTold(Position);
            return;
        }
        // For less than 10 cm of height and 3 degrees of rotation, send a shorter message without them. The client
        // itself keeps units on the ground.
        if (Math.Abs(dz) < 10 && Math.Abs(turn) < 30)
        {
            Tell(Wire.Step(Id, isFirst, dx, dy));
            dz = turn = 0;
        }
        else
            Tell(Wire.TurningStep(Id, dx, dy, dz, turn));
        toldPoint += new vq.GPoint(dx, dy, dz) * 10;
        toldHeading += (short)turn;

        static int Tens(int millimetres) => (int)MathF.Round(millimetres / 10f);
        static bool Fits(int value) => value is >= sbyte.MinValue and <= sbyte.MaxValue;
    }

    void TellPace(float speed)
    {
        if (speed != toldPace)
            Tell(Wire.Pace(Id, speed));
        toldPace = speed;
    }

    void TellWalkEnd() => Tell(Wire.LongWalkEnd(Id, Position));

    void NoteTold(Vector3 position)
    {
        toldPoint = new(position);
        toldHeading = Flat.ToWire(Heading);
        isToldStale = false;
    }

    void IntroduceMove(Viewer viewer)
    {
        // This client has just begun to see the unit and doesn't know its last position. So the next movement message
        // must contain the full position, not only the change.
        isToldStale = true;
        if (gait is Gait.Route or Gait.Stroll && legStepsLeft > 0)
            viewer.Send(LegMessage());
        else if (toldPace > 0)
            viewer.Send(Wire.Pace(Id, toldPace));
    }
}
