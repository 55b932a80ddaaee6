using System.Numerics;
using vq;

namespace Larkfield;

// Moves the hero by the virtual stick. While the stick is held, the client simulates the movement itself: it walks the
// navigation mesh in steps of 1/15 s, interpolates between them, and sends the end of each step to the server.
public partial class KBattleScript
{
    public enum MoveState_t { NONE, IMMOVABLE, MOVING }

    // Results of `MoveUnit2`.
    const int CannotAct = 0, Moved = 1, Turned = 2;

    public const int MOVE_TICKS_PER_SEC = 15;
    const double StepTime = 1.0 / MOVE_TICKS_PER_SEC;

    // The length of the direction pad's input vector when the pad is pushed all the way.
    const float FullStick = 100;

    // In tenths of a degree. If the hero turns on the spot by more than this, the server is told at once.
    const int TurnTolerance = 99;

    /// <summary>Whether the hero must stay in place because the player holds a skill button. `s_immovableCount` is
    /// above 0 until the server has confirmed the release.</summary>
    public static bool s_immovableFlag;
    public static int s_immovableCount;

    /// <summary>Whether the player has steered the hero or used a skill in this frame.</summary>
    public static bool s_IsPlayerCommand;
    public static double s_lastCommandTime;

    [ResetAt(Moment.Exit)]
    static void ForgetCommands()
        => (s_immovableFlag, s_immovableCount, s_IsPlayerCommand, s_lastCommandTime) = (false, 0, false, 0);

    /// <summary>The skill whose button is held down. This counts as a command all the time, so the hero keeps his target and
    /// doesn't strike back at other attackers.</summary>
    internal static ZSkillInfo? s_heldSkill;

    /// <summary>The agent that moves the hero on the navigation mesh. Made anew with each level.</summary>
    public static NavAgent? navAgent;

    /// <summary>Set when the client cancels the hero's automatic walk. The next automatic walk clears it.</summary>
    public bool IsStopped;

    MoveState_t ms;

    // Whether the stick has moved the hero, and the server hasn't been told yet that he has stopped.
    bool haveStop;

    // The current movement step: its start time, and its start and end poses.
    double lastMoveTick2 = double.NaN;
    Vector3 moveBeginPos, moveTargetPos;
    Quaternion moveBeginRot, moveTargetRot;

    double steersSince, steeredAt = double.NegativeInfinity;

    /// <summary>Whether the player steers the hero, or has just lifted a key to press another.</summary>
    internal static bool IsPlayerSteering => s_instance.OrNull() is { } scene && Clock.GameTime - scene.steeredAt < AfterSteering;
    const double AfterSteering = 1;

    /// <summary>Whether the player has steered the hero while a quest's step waited that began at `time`, in seconds of game
    /// time. The first second doesn't count, because he may still be evading the last blow of a fight. But after a talk, any step
    /// counts, even if the quest's step began only some moments later.</summary>
    internal static bool HasSteeredInWait(double time) => s_instance.OrNull() is { } scene
        && scene.steeredAt > (time - scene.sceneEndedAt < AfterTalk ? Math.Min(scene.sceneEndedAt, time + 1) : time + 1);
    const double AfterTalk = 3;

    /// <summary>Whether the player has steered the hero or used a skill since `time`, in seconds of game time. Skills in the first
    /// second don't count, because he may have pressed once too often at the end of a talk or fight.</summary>
    internal static bool HasActedSince(double time)
        => s_lastCommandTime > time + 1 || s_instance.OrNull()?.steeredAt > time;

    short lastDangle;

    // Whether the player has held the key to walk backwards since the hero came through a portal.
    bool ignoresPushBack;

    // Not by `FieldInput`, which hears nothing during the loading screen.
    static bool IsBackKeyHeld => Input.IsHeld(Key.S) || Input.IsHeld(Key.Down);

    /// <summary>Call this when the hero has come through a portal. If the player still holds the key to walk backwards, it doesn't
    /// count until he releases it, because the hero would return into the portal behind him.</summary>
    internal void IgnorePushBack() => ignoresPushBack = IsBackKeyHeld;

    Vector2? ReadStick()
    {
        ignoresPushBack &= IsBackKeyHeld;
        return ignoresPushBack ? null : DPadController.hitPosWithKey;
    }

    // Applies the input of the virtual joystick. Returns true if the player released it in this frame.
    bool StepStick(ZUnitObject hero, Vector2? stick)
    {
        var justStopped = false;
        var isReconnecting = MainDataManager.socketManager?.IsProcessingReconnect == true;
        if (stick is { } offset && offset != Vector2.Zero && cutsceneCount <= 0 && !isReconnecting)
            PushStick(offset);
        else
            justStopped = ReleaseStick(hero);
        if (s_IsPlayerCommand || s_heldSkill != null)
        {
            s_lastCommandTime = Clock.GameTime;
            // The player's command has ended the last automatic counterattack, so allow the next one.
            sendRevenge = false;
        }
        return justStopped;
    }

    void PushStick(Vector2 offset)
    {
        lastUnitActiveTime = steeredAt = Clock.GameTime;
        camCon!.startCameraParam = null;
        var result = MoveUnit2(offset.X, offset.Y);
        if (result == CannotAct)
            SendOwedStop();
        else
            haveStop = true;
        if (result != Moved)
            return;
        if (!camCon.moving)
            steersSince = Clock.GameTime;
        else if (Lead.EndsBySteering(Clock.GameTime - steersSince, isInFight: Attackers.Any()))
            TakeOver();
        camCon.moving = true;
    }

    bool ReleaseStick(ZUnitObject hero)
    {
        ms = MoveState_t.NONE;
        if (camCon!.moving)
            hero.SetWalkSpeed(0);
        camCon.moving = false;
        return SendOwedStop();
    }

    bool SendOwedStop()
    {
        navAgent.OrNull()?.Enabled = false;
        if (!haveStop)
            return false;
        haveStop = false;
        IsStopped = true;
        Send(new CMsgStop());
        return true;
    }

    /// <summary>Whether the hero's animation state allows movement. If the hero is sitting, this also makes it stand
    /// up.</summary>
    public bool CanMove()
    {
        if (getCurrentUnitObject() is not { } hero)
            return false;
        lastUnitActiveTime = Clock.GameTime;
        var state = IdleStateOf(hero);
        if (state == ZManagedGameObjectBase.IdleAnimState.SITTING && idleSitting)
        {
            idleSitting = false;
            setIdleAnimation("Sit_End", 0);
        }
        return state >= ZManagedGameObjectBase.IdleAnimState.OTHERS;
    }

    /// <summary>Moves the hero in the direction in which the stick is pushed: `x` to the right and `y` away from the
    /// camera, where a full push is 100. Returns 0 if he can't act, 1 if he has moved, and 2 if he has only turned on
    /// the spot.</summary>
    public int MoveUnit2(float x, float y)
    {
        if (getCurrentUnitObject() is not { } hero || isFlying || hero.isFlying || hero.playerId != playerId
            || hero.F_MOVE_SPEED is not { } speed || !mainCamera.Alive() || !navAgent.Alive() || !CanMove())
            return CannotAct;

        // Ignore the camera's pitch, or the hero would walk more slowly forwards than sideways.
        var yaw = Angles.ToRotation(new(0, mainCamera.Transform.LocalEuler.Y, 0));
        var push = Vector3.Transform(new Vector3(x, 0, y), yaw) / FullStick;
        var heading = float.RadiansToDegrees(MathF.Atan2(push.Z, push.X));
        if (hero.immovable || s_immovableCount > 0 || s_immovableFlag)
        {
            TurnOnTheSpot(hero, ToDAngle(heading));
            return Turned;
        }
        if (camCon is { inDraggingCamera: false } && hero.currentCameraParam is { } view)
            camCon.userRotY += x * Clock.GameDelta * view.userDPadRotSpeed;
        s_IsPlayerCommand = true;

        if (ms != MoveState_t.MOVING)
        {
            ms = MoveState_t.MOVING;
            lastMoveTick2 = Clock.GameTime;
            BeginStep(hero, push, heading, speed.milliValue);
        }
        // Catch up on this frame's time, but not on a time in which he couldn't act.
        lastMoveTick2 = Math.Max(lastMoveTick2, Clock.GameTime - Clock.GameDelta - StepTime);
        while (Clock.GameTime - lastMoveTick2 >= StepTime)
        {
            ShowStep(hero, 1);
            lastMoveTick2 += StepTime;
            BeginStep(hero, push, heading, speed.milliValue);
        }
        ShowStep(hero, (float)((Clock.GameTime - lastMoveTick2) / StepTime));
        return Moved;
    }

    static short ToDAngle(float degrees) => (short)(degrees * 10);

    // Starts the next movement step and tells the server where it will end. `speed` is in millimetres per second.
    void BeginStep(ZUnitObject hero, Vector3 push, float heading, float speed)
    {
        CancelIdleCamera();
        var place = hero.displayPosition;
        moveBeginPos = place with { Y = StickToGroundController.GetGround(place, place.Y) };
        moveTargetPos = WalkOnMesh(hero, moveBeginPos, push * (float)(speed / 1000 * StepTime));
        moveBeginRot = hero.displayRotation;
        moveTargetRot = Angles.ToRotation(new(0, 90 - heading, 0));

        var walkSpeed = (int)(speed * push.Length());
        var end = new GPoint(moveTargetPos);
        hero.SetWalkSpeed(walkSpeed);
        hero.lastMoveTime = Clock.RealTime;
        hero.Pos = new(end, ToDAngle(heading));

        var step = KBattleNetConnect.s_msgWalkTo;
        (step.X, step.Y, step.Z) = (end.X, end.Y, end.Z);
        step.DAngle = ToDAngle(heading);
        step.WalkSpeed = walkSpeed;
        step.FrameCount = 1;
        Send(step);
        bookRealize = true;
    }

    static Vector3 WalkOnMesh(ZUnitObject hero, Vector3 from, Vector3 offset)
    {
        var agent = navAgent!;
        agent.Enabled = false;
        agent.Transform.Position = from;
        agent.Radius = hero.jobConfigSet.BODY_RADIUS / 1000f;
        agent.Enabled = true;   // enabling the agent moves it to the nearest point of the navigation mesh
        agent.Move(offset);
        return agent.Position;
    }

    void ShowStep(ZUnitObject hero, float part)
    {
        hero.SetDisplayPosition(Vector3.Lerp(moveBeginPos, moveTargetPos, part));
        hero.SetRotation(Quaternion.Lerp(moveBeginRot, moveTargetRot, part), 0);
    }

    // Sends the new direction to the server. The hero turns when the server answers.
    void TurnOnTheSpot(ZUnitObject hero, short dAngle)
    {
        if (ms == MoveState_t.IMMOVABLE && Clock.GameTime - lastMoveTick2 < StepTime
            && Math.Abs(lastDangle - dAngle) <= TurnTolerance)
            return;
        if (ms != MoveState_t.IMMOVABLE)
            Log.Info($"immovable? {hero.immovable} {s_immovableCount} {s_immovableFlag}");
        ms = MoveState_t.IMMOVABLE;
        lastDangle = dAngle;
        lastMoveTick2 = Clock.GameTime;
        Send(new CMsgRotateTo { DAngle = dAngle });
    }
}
