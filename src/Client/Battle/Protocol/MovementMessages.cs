namespace vq;

// Server messages that move units and projectiles. Lengths are millimetres, durations milliseconds, speeds millimetres
// a second and angles tenths of a degree.

// `VMsgManualImmovable` stops the player from steering the unit, and `VMsgManualMovable` allows it again.
[Code(2)] public class VMsgManualImmovable : IServerMessage { public uint ObjId; }
[Code(3)] public class VMsgManualMovable : IServerMessage { public uint ObjId; }

// Moves the unit to Pos within Duration. `VMsgUnitMoveStart` is the first move of a series, `VMsgUnitMove` any later
// one.
[Code(6)]
public class VMsgUnitMoveStart : IServerMessage
{
    public uint ObjId;
    public PosInfo Pos;
    public ushort Duration;
}

[Code(8)] public class VMsgUnitMove : IServerMessage { public uint ObjId; public PosInfo Pos; public ushort Duration; }

/// <summary>The server's new position of the player's own hero. Ignored while the player is steering him.</summary>
[Code(7)]
public class VMsgMyUnitMove : IServerMessage
{
    public uint ObjId;
    public PosInfo Pos;
    public ushort Duration;
}

// Short moves, relative to the last position from the server. `DX10` and the like are signed bytes in units of 10 mm,
// `DDAngle` is in tenths of a degree. A move takes 33 ms, or 50 ms if the message's name ends with MOVE_TICK.
[Code(9)] public class VMsgUnitMoveFirst_Simple_TICK : IServerMessage { public uint ObjId; public byte DX10, DY10; }

[Code(10)]
public class VMsgUnitMoveFirst_Simple_MOVE_TICK : IServerMessage
{
    public uint ObjId;
    public byte DX10, DY10;
}

[Code(13)] public class VMsgUnitMove_Simple_TICK : IServerMessage { public uint ObjId; public byte DX10, DY10; }
[Code(14)] public class VMsgUnitMove_Simple_MOVE_TICK : IServerMessage { public uint ObjId; public byte DX10, DY10; }

[Code(11)]
public class VMsgUnitMove_By10_MOVE_TICK : IServerMessage
{
    public uint ObjId;
    public byte DX10, DY10, DZ10, DDAngle;
}

[Code(12)]
public class VMsgUnitMove_By10_TICK : IServerMessage
{
    public uint ObjId;
    public byte DX10, DY10, DZ10, DDAngle;
}

// Sets the unit's position or heading immediately, without a transition.
[Code(43)] public class VMsgSetUnitPos : IServerMessage { public uint ObjId; public GPoint Point; }
[Code(76)] public class VMsgSetUnitPosRot : IServerMessage { public uint ObjId; public PosInfo PosInfo; }
[Code(52)] public class VMsgRotateTo : IServerMessage { public uint ObjId; public short DAngle; }

/// <summary>The walk that the client requested as `WALK_ID` has ended.</summary>
[Code(66)] public class VMsgDoneMoveTo : IServerMessage { public byte WALK_ID; public bool IS_CACNEL; }

/// <summary>The unit takes off on mount PegasusId, along the flight template PrefabName.</summary>
[Code(75)] public class VMsgFly : IServerMessage { public uint ObjId; public int PegasusId; public string? PrefabName; }

/// <summary>Sets the speed of the unit's walk animation, in millimetres per second. 0 stops it.</summary>
[Code(98)] public class VMsgWalkSpeed : IServerMessage { public uint ObjId; public int Value; }

// Messages that start and end a straight walk. The walk takes `Ticks` * 50 ms.
[Code(128)]
public class VMsgUnitLongWalk : IServerMessage
{
    public uint ObjId;
    public GPoint Target;
    public short DAngle;
    public ushort Speed;
    public byte Ticks;
}

[Code(129)] public class VMsgUnitLongWalkEnd : IServerMessage { public uint ObjId; public GPoint Target; }

/// <summary>Starts a dash. `DistancePerTick` is in millimetres per 33 ms.</summary>
[Code(130)]
public class VMsgUnitShortMove : IServerMessage
{
    public uint ObjId;
    public GPoint Target;
    public short DAngle;
    public ushort DistancePerTick;
}

/// <summary>Pushes the unit away to `Target`. `Acc` slows it down, in mm/s².</summary>
[Code(131)]
public class VMsgUnitKnockBack : IServerMessage
{
    public uint ObjId;
    public GPoint Target;
    public short DAngle;
    public ushort Speed, Acc;
}

// Messages that start and end a unit's flight after a hit has thrown it into the air.
[Code(132)] public class VMsgAirBoneStart : IServerMessage { public uint ObjId; public short Velocity; }
[Code(133)] public class VMsgAirBoneEnd : IServerMessage { public uint ObjId; }

/// <summary>Makes the unit stroll to `Target`.</summary>
[Code(134)]
public class VMsgUnitIdleTo : IServerMessage
{
    public uint ObjId;
    public GPoint Target;
    public ushort Speed;
}

/// <summary>Confirms that the server has received this many releases of held skills. The hero can't walk until all are
/// confirmed.</summary>
[Code(136)] public class VMsgImmovableClientFree : IServerMessage { public int FreeCount; }

// The client decodes the following messages but ignores them.
[Code(4)] public class VMsgManualImmovableCanRotate : IServerMessage { public uint ObjId; }
[Code(5)] public class VMsgManualMovableCanRotate : IServerMessage { public uint ObjId; }

[Code(15)]
public class VMsgUnitMove_DEBUG : IServerMessage
{
    public uint ObjId;
    public int X, Y;
    public short angle;
    public byte Code;
}

[Code(135)] public class VMsgUnitIdleEnd : IServerMessage { public uint ObjId; }
