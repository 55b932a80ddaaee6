using System.Numerics;

namespace Larkfield;

// Interpolates moves from the server and keeps the unit on the ground. The server sends speeds in millimetres per
// second and directions in tenths of a degree.
public partial class ZUnitObject
{
    public enum LongWalkMode { NONE, IDLE, NORMAL, KNOCKBACK }

    const float Gravity = 10, LongWalkTick = 0.05f, RiderTurnSeconds = 0.15f;

    // Seconds without a move from the server after which the walk animation stops.
    const float WalkAnimationTimeout = 0.1f;

    // If a long walk ends more than this many metres from the server's position, the unit jumps to that position.
    const float LongWalkTolerance = 1;

    /// <summary>The last destination that the server sent.</summary>
    public vq.PosInfo Pos;
    public LongWalkMode longWalkMode;

    /// <summary>When the unit last moved, in seconds of real time.</summary>
    public double lastMoveTime;
    public bool moveByServer = true;

    /// <summary>Whether the unit's last move was caused by the player's own command. The walk animation then runs until
    /// the server stops it.</summary>
    public bool isMyUnItMove;

    // whether the position and the rotation are being interpolated
    public bool move, rotate;
    Vector3 dep, dest;
    Quaternion depQ, destQ;
    float elapsedPt, durationPt, elapsedQt, durationQt;
    bool moveFirst = true;
    Action? onMoveEnd;

    Vector3 knockBackTo;
    float knockBackSpeed, knockBackACC;

    public bool isAirbone;
    float deltaAirBoneZ, airBoneVelocity;

    // The point on the ground below the unit while it is in the air.
    Vector3? airbonePos;

    // Places a new unit on the ground at its position from the server.
    void InitMovement()
    {
        Pos = x.PosL;
        // There is no ground below a closed gate. The nearest is in front of it, where its attackers stand.
        if (MOB_INFO.MOB_TYPE == "WALL")
            SetPosition(Pos.Point);
        else
            BeginMove(Pos.Point.ToWorldPosition(), 0);
        destQ = VLUtil.FromDAngle(Pos.DAngle);
    }

    void BeginMove(Vector3 to, float duration)
    {
        move = true;
        dep = displayPosition;
        dest = to;
        elapsedPt = 0;
        durationPt = duration;
    }

    // Starts a move at a speed in millimetres per second. With speed 0 the unit arrives immediately.
    void BeginMoveAtSpeed(Vector3 to, int speed)
        => BeginMove(to, speed > 0 ? Vector3.Distance(displayPosition, to) * 1000 / speed : 0);

    // Starts a move that takes `duration` seconds. A unit without a loaded model is placed at the destination
    // immediately.
    void MoveOrPlace(vq.GPoint pt, float duration)
    {
        if (!isRealized)
        {
            SetPosition(pt);
            return;
        }
        Pos.Point = pt;
        BeginMove(pt.ToWorldPosition(), duration);
    }

    /// <summary>Sets an action that runs once when the unit's current movement ends.</summary>
    public void OnMoveEnd(Action? action) => onMoveEnd = action;

    public override void SetPosition(vq.GPoint pt)
    {
        move = false;
        if (longWalkMode == LongWalkMode.KNOCKBACK)
            // Stop a running knockback. It would move the unit away from the new position.
            longWalkMode = LongWalkMode.NONE;
        Pos.Point = pt;
        SetDisplayPosition(pt.ToWorldPosition());
    }

    public override void SetMove(vq.GPoint pt, float duration)
    {
        longWalkMode = LongWalkMode.NONE;
        MoveOrPlace(pt, duration);
    }

    /// <summary>Starts a move that the server has reported. Doesn't rotate the unit; the caller does.</summary>
    public void SetMove2(vq.PosInfo posInfo, float duration)
    {
        lastMoveTime = Clock.RealTime;
        MoveOrPlace(posInfo.Point, duration);
    }

    public override void SetRotation(Quaternion q, float duration)
    {
        rotate = duration > 0;
        if (!rotate)
        {
            SetDisplayRotation(q);
            return;
        }
        depQ = displayRotation;
        destQ = q;
        elapsedQt = 0;
        durationQt = duration;
    }

    public void FaceToTarget(ZUnitObject? other)
    {
        if (other != null)
            FaceToward(other.displayPosition);
    }

    void FaceToward(Vector3 point)
    {
        rotate = false;
        LookAlong((point - displayPosition) with { Y = 0 });
    }

    /// <summary>Starts a walk of an idle unit; `speed` is in millimetres per second.</summary>
    public void SetIdleTo(Vector3 p, int speed)
    {
        BeginMoveAtSpeed(p, speed);
        FaceToward(p);
        longWalkMode = LongWalkMode.IDLE;
        mgoUnit.SetWalkSpeed(speed);
    }

    /// <summary>Starts a dash; `speed` is in millimetres per second.</summary>
    public void SetShortMoveTo(Vector3 p, int speed, short dAngle)
    {
        BeginMoveAtSpeed(p, speed);
        SetRotation(VLUtil.FromDAngle(dAngle), 0);
        longWalkMode = LongWalkMode.NORMAL;
    }

    /// <summary>Pushes the unit back towards `p`. `speed` is in millimetres per second, and `acc` is the deceleration
    /// in millimetres per second squared.</summary>
    public void SetKnockBack(Vector3 p, int speed, int acc, short dAngle)
    {
        knockBackTo = p;
        knockBackSpeed = speed / 1000f;
        knockBackACC = acc / 1000f;
        SetRotation(VLUtil.FromDAngle(dAngle), 0);
        longWalkMode = LongWalkMode.KNOCKBACK;
        move = false;
        elapsedPt = 0;
    }

    /// <summary>Starts a straight segment of a longer walk. It takes `ticks` times 50 ms.</summary>
    public void SetLongWalkTo(Vector3 p, int speed, int ticks, short dAngle)
    {
        BeginMove(p, ticks * LongWalkTick);
        SetRotation(VLUtil.FromDAngle(dAngle), x.RIDING != 0 ? RiderTurnSeconds : 0);
        longWalkMode = LongWalkMode.NORMAL;
        mgoUnit.SetWalkSpeed(speed);
    }

    public void SetLongWalkEnd()
    {
        if (longWalkMode != LongWalkMode.NONE)
        {
            var ground = KBattleScript.StickToGround(serverPosInfo.Point.ToWorldPosition());
            if (Vector3.Distance(displayPosition, ground) > LongWalkTolerance)
                SetDisplayPosition(ground);
            if (x.RIDING != 0)
                SetRotation(VLUtil.FromDAngle(serverPosInfo.DAngle), 0);
        }
        SetWalkSpeed(0);
    }

    /// <summary>Sets the speed of the walk animation. Also ends a movement that was started by `SetIdleTo`,
    /// `SetShortMoveTo`, `SetLongWalkTo` or `SetKnockBack`.</summary>
    public void SetWalkSpeed(int speed)
    {
        if (longWalkMode != LongWalkMode.NONE)
        {
            move = false;
            longWalkMode = LongWalkMode.NONE;
        }
        mgoUnit.SetWalkSpeed(speed);
    }

    /// <summary>Throws the unit into the air. If it is already in the air, it keeps its height and gets the new
    /// vertical speed.</summary>
    public void AirBoneStart(int velocity)
    {
        airbonePos ??= KBattleScript.StickToGround(displayPosition);
        airBoneVelocity = velocity / 1000f;
        isAirbone = true;
    }

    /// <summary>Ends the airborne state. The unit still falls to the ground normally.</summary>
    public void AirBoneEnd() => isAirbone = false;

    // --- Moving and turning the unit, once per frame

    public override bool UpdateFrame()
    {
        var dt = Clock.GameDelta;
        if (longWalkMode == LongWalkMode.KNOCKBACK)
            StepKnockBack(dt);
        else if (move)
            StepMove(dt);
        else if (moveByServer && !isMyUnItMove)
            StopStaleWalkAnimation();
        if (!move)
            moveFirst = true;
        if (rotate)
            StepRotation(dt);
        if (isAirbone || deltaAirBoneZ > 0)
            StepAirborne(dt);
        return true;
    }

    void StepKnockBack(float dt)
    {
        if (testXB is KBattleScript scene)
            scene.bookRealize = true;
        var reach = knockBackSpeed * dt;
        var isOver = Vector3.Distance(displayPosition, knockBackTo) <= reach || knockBackACC * dt >= knockBackSpeed;
        SetDisplayPosition(MoveTowards(displayPosition, knockBackTo, reach));
        if (isOver)
            longWalkMode = LongWalkMode.NONE;
        else
            knockBackSpeed -= knockBackACC * dt;
    }

    /// <summary>Moves a point toward a goal by at most `reach` metres, and never past it.</summary>
    protected static Vector3 MoveTowards(Vector3 from, Vector3 to, float reach)
    {
        var distance = Vector3.Distance(from, to);
        return distance <= reach ? to : Vector3.Lerp(from, to, reach / distance);
    }

    void StepMove(float dt)
    {
        if (moveFirst)
        {
            dep = KBattleScript.StickToGround(dep);
            dest = KBattleScript.StickToGround(dest);
            moveFirst = false;
        }
        lastMoveTime = Clock.RealTime;
        if (testXB is KBattleScript scene)
        {
            if (scene.getCurrentUnitObject() == this)
                scene.ToUnitAngle();
            scene.bookRealize = true;
        }

        elapsedPt += dt;
        if (elapsedPt < durationPt)
        {
            SetDisplayPosition(KBattleScript.StickToGround(Vector3.Lerp(dep, dest, elapsedPt / durationPt)));
            return;
        }
        move = false;
        longWalkMode = LongWalkMode.NONE;
        SetDisplayPosition(dest);
        var arrived = onMoveEnd;
        onMoveEnd = null;   // cleared first, because the action may start another move and set a new action
        arrived?.Invoke();
    }

    void StopStaleWalkAnimation()
    {
        if (mgoUnit.walkSpeed == 0 || Clock.RealTime - lastMoveTime <= WalkAnimationTimeout)
            return;
        if (isRealized)
            mgoUnit.SetWalkSpeed(0);
        lastMoveTime = Clock.RealTime;
    }

    void StepRotation(float dt)
    {
        elapsedQt += dt;
        rotate = elapsedQt < durationQt;
        SetDisplayRotation(rotate ? Quaternion.Lerp(depQ, destQ, elapsedQt / durationQt) : destQ);
    }

    void StepAirborne(float dt)
    {
        deltaAirBoneZ += airBoneVelocity * dt;
        airBoneVelocity -= Gravity * dt;
        var hasLanded = deltaAirBoneZ < 0;
        if (hasLanded)
            deltaAirBoneZ = 0;
        if (hasLanded && airbonePos == null)
            return;

        var position = displayPosition;
        if (airbonePos is not { } below || below.X != position.X || below.Z != position.Z)
            airbonePos = FindGroundBelow(position);
        if (airbonePos is { } ground)
            SetDisplayPosition(position with { Y = ground.Y + deltaAirBoneZ });
        if (hasLanded)
            airbonePos = null;
    }

    // Finds the ground below a unit in the air. If there is none near `position`, searches at the height of the last
    // ground found.
    Vector3? FindGroundBelow(Vector3 position)
    {
        var ground = KBattleScript.StickToGroundReturnTooFar(position, out var far);
        if (far && airbonePos is { } last)
            ground = KBattleScript.StickToGroundReturnTooFar(position with { Y = last.Y }, out far);
        return far ? airbonePos : ground;
    }
}
