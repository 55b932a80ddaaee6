using vq;

namespace Larkfield;

// Handles the server's movement messages. The units themselves animate the movement in each frame.
public partial class KBattleScript
{
    // The duration of a movement step in milliseconds, for messages named TICK and MOVE_TICK.
    const ushort Tick = 33, MoveTick = 50;

    // --- Locking and unlocking the player's control

    void CMD_ManualImmovable(VMsgManualImmovable m) => FindUnit(m.ObjId)?.immovable = true;
    void CMD_ManualMovable(VMsgManualMovable m) => FindUnit(m.ObjId)?.immovable = false;
    void CMD_ManualImmovableCanRotate(VMsgManualImmovableCanRotate m) { }
    void CMD_ManualMovableCanRotate(VMsgManualMovableCanRotate m) { }
    void CMD_ImmovableClientFree(VMsgImmovableClientFree m) => s_immovableCount -= m.FreeCount;

    // --- Movement: absolute positions, and compact steps relative to the last server position

    void CMD_UnitMove(VMsgUnitMove m) => ApplyFullMove(m.ObjId, m.Pos, m.Duration, false);
    void CMD_UnitMoveStart(VMsgUnitMoveStart m) => ApplyFullMove(m.ObjId, m.Pos, m.Duration, false);
    void CMD_MyUnitMove(VMsgMyUnitMove m) => ApplyFullMove(m.ObjId, m.Pos, m.Duration, true);
    void CMD_UnitMoveDebug(VMsgUnitMove_DEBUG m) { }

    void CMD_UnitMoveFirst_Simple_TICK(VMsgUnitMoveFirst_Simple_TICK m) => ApplyStep(m.ObjId, Tick, m.DX10, m.DY10);
    void CMD_UnitMove_Simple_TICK(VMsgUnitMove_Simple_TICK m) => ApplyStep(m.ObjId, Tick, m.DX10, m.DY10);

    void CMD_UnitMoveFirst_Simple_MOVE_TICK(VMsgUnitMoveFirst_Simple_MOVE_TICK m)
        => ApplyStep(m.ObjId, MoveTick, m.DX10, m.DY10);

    void CMD_UnitMove_Simple_MOVE_TICK(VMsgUnitMove_Simple_MOVE_TICK m) => ApplyStep(m.ObjId, MoveTick, m.DX10, m.DY10);

    void CMD_UnitMove_By10_TICK(VMsgUnitMove_By10_TICK m)
        => ApplyStep(m.ObjId, Tick, m.DX10, m.DY10, m.DZ10, m.DDAngle);

    void CMD_UnitMove_By10_MOVE_TICK(VMsgUnitMove_By10_MOVE_TICK m)
        => ApplyStep(m.ObjId, MoveTick, m.DX10, m.DY10, m.DZ10, m.DDAngle);

    void ApplyFullMove(uint id, PosInfo pos, ushort milliseconds, bool isMyUnitMove)
    {
        if (FindObject(id) is not { } o)
            return;
        o.UpdateServerPos(pos);
        var isEchoOfSteering = isMyUnitMove && o == getCurrentUnitObject();
        if (!isEchoOfSteering)
            CMD_UnitMove2(o, pos, milliseconds, isMyUnitMove);
    }

    // Moves the unit by an offset from the last position that the server has sent. The bytes are signed.
    void ApplyStep(uint id, ushort milliseconds, byte dx, byte dy, byte dz = 0, byte turn = 0)
    {
        if (FindObject(id) is not { } o)
            return;
        CMD_UnitMove2(o, o.ServerPosResolveDeltaFull((sbyte)dx, (sbyte)dy, (sbyte)dz, (sbyte)turn), milliseconds, false);
    }

    void CMD_UnitMove2(IDisplayObject o, PosInfo pos, ushort milliseconds, bool isMyUnitMove)
    {
        var seconds = milliseconds * 0.001f;
        o.SetRotation(VLUtil.FromDAngle(pos.DAngle), seconds);
        if (o is not ZUnitObject unit)
        {
            o.SetMove(pos.Point, seconds);
            return;
        }
        unit.isMyUnItMove = isMyUnitMove;
        unit.SetMove2(pos, seconds);
        if (unit == getCurrentUnitObject())
        {
            CancelIdleCamera();
            if (camCon is { moving: true })
                return;
        }
        bookRealize = true;
        unit.Pos = pos;
    }

    // --- Placing and turning units. This doesn't change the position to which the server's next movement step is
    // relative.

    void CMD_SetUnitPos(VMsgSetUnitPos m) => FindObject(m.ObjId)?.SetPosition(m.Point);
    void CMD_RotateTo(VMsgRotateTo m) => FindObject(m.ObjId)?.SetRotation(VLUtil.FromDAngle(m.DAngle), 0.01f);

    void CMD_SetUnitInstantPos(VMsgSetUnitPosRot m)
    {
        if (FindObject(m.ObjId) is not { } o)
            return;
        o.SetPosition(m.PosInfo.Point);
        o.SetRotation(VLUtil.FromDAngle(m.PosInfo.DAngle), 0);
        // The unit may have jumped to a place with other units nearby, so choose again which ones to show.
        bookRealize = true;
    }

    // --- Walks, dashes, pushes and lifts

    void CMD_WalkSpeed(VMsgWalkSpeed m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        if (m.Value == 0)
            unit.isMyUnItMove = false;
        unit.SetWalkSpeed(m.Value);
    }

    void CMD_UnitLongWalkTo(VMsgUnitLongWalk m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.UpdateServerPosPositionAngle(m.Target, m.DAngle);
        unit.SetLongWalkTo(m.Target.ToWorldPosition(), m.Speed, m.Ticks, m.DAngle);
    }

    void CMD_UnitLongWalkToEnd(VMsgUnitLongWalkEnd m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        unit.UpdateServerPosPosition(m.Target);
        unit.SetLongWalkEnd();
    }

    void CMD_UnitIdleTo(VMsgUnitIdleTo m) => FindUnit(m.ObjId)?.SetIdleTo(m.Target.ToWorldPosition(), m.Speed);

    void CMD_ShortMoveTo(VMsgUnitShortMove m) => FindUnit(m.ObjId)?.SetShortMoveTo(
        m.Target.ToWorldPosition(), m.DistancePerTick * GPoint.TICKS_PER_SECOND, m.DAngle);

    void CMD_KnockBack(VMsgUnitKnockBack m)
    {
        if (FindUnit(m.ObjId) is not { } unit)
            return;
        Log.Info($"KNOCK={m.Speed} {m.Acc} {m.DAngle}");
        unit.SetKnockBack(m.Target.ToWorldPosition(), m.Speed, m.Acc, m.DAngle);
    }

    void CMD_AirBoneStart(VMsgAirBoneStart m) => FindUnit(m.ObjId)?.AirBoneStart(m.Velocity);
    void CMD_AirBoneEnd(VMsgAirBoneEnd m) => FindUnit(m.ObjId)?.AirBoneEnd();

    // Ends a walk that the client has requested, and continues with the next part of the hero's route, if any.
    void CMD_DoneMoveTo(VMsgDoneMoveTo m)
    {
        getCurrentUnitObject()?.SetWalkSpeed(0);
        if (chase.WalkId == m.WALK_ID)
            chase = default;
        if (currentTracking is not { } tracking || tracking.trackId != m.WALK_ID)
            return;
        currentTracking = null;
        SetAutoAttack(PlayerAutoMode.MANUAL, stopTracking: true);
        pausedTracking = tracking;
        calls.Enqueue(() =>
        {
            var isStopped = pausedTracking != tracking;
            var next = tracking.OnDoneFromServer(!m.IS_CACNEL);
            if (!isStopped)
                currentTracking ??= next;   // Keep the new walk if a callback has already started one.
        });
    }
}
