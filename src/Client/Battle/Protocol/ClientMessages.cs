namespace vq;

// Messages from the client to the battle server. Positions are in millimetres with Z upwards, headings in tenths of a
// degree from +X towards +Y. An ObjId of 0 means the selected hero.

/// <summary>The first message on every connection. Its four keys stay 0, because the server ignores them.</summary>
[Code(4)] public class CConnAuth : IClientMessage { public ulong KeyA, KeyB, KeyC, KeyD; }

/// <summary>Tells the server that the client has loaded the level and its units.</summary>
[Code(7)] public class CLoadedLevel : IClientMessage { public long UserSeq; }

/// <summary>One movement step while the player holds the stick. A step lasts 1/15 s.</summary>
[Code(10)]
public class CMsgWalkTo : IClientMessage
{
    public int X, Y, Z;
    public short DAngle;
    public int WalkSpeed;
    public short FrameCount;
}

// `CMsgStop`: the player released the stick. `CMsgRotateTo`: the stick turns a hero who can't move.
[Code(3)] public class CMsgStop : IClientMessage;
[Code(17)] public class CMsgRotateTo : IClientMessage { public short DAngle; }

/// <summary>The player pressed or released a skill button. SkillId is the skill slot. Angle is the heading of the
/// stick, or 10000 if the stick isn't used.</summary>
[Code(1)]
public class CUnitMsgAttack : IClientMessage
{
    public uint ObjId;
    public byte SkillId;
    public short Angle;
    public bool Pressing;
}

/// <summary>The player released a held skill that had kept the hero from moving.</summary>
[Code(37)] public class CMsgImmovableClient : IClientMessage;

// `CMsgSetTarget` sets the target (0 clears it), and `CMsgLockOnTarget` switches lock-on.
[Code(2)] public class CMsgSetTarget : IClientMessage { public uint ObjId, TargetId; }
[Code(25)] public class CMsgLockOnTarget : IClientMessage { public bool LockOn; }

/// <summary>Sets the auto-battle mode. Auto is a `PlayerAutoMode` value.</summary>
[Code(8)] public class CMsgSetAutoMode : IClientMessage { public byte Auto; }

// Walks that the server performs: to a target to fight it, to a position, or along way points. `CMsgStopTrackTo`
// cancels them. The server returns WALK_NOTIFY_ID in `VMsgDoneMoveTo`.
[Code(30)]
public class CMsgSetTrackTarget : IClientMessage
{
    public uint ObjId, TargetId;
    public int[]? MobIdx;
    public byte WALK_NOTIFY_ID;
}

[Code(32)]
public class CMsgTrackTo : IClientMessage
{
    public int X, Y, Z, MIN_DIS;
    public byte WALK_NOTIFY_ID;
    public int NPC_IDX;
}

[Code(35)]
public class CMsgTrackToSmooth : IClientMessage
{
    public GPoint[]? WAY_POINT;
    public int X, Y, Z, MIN_DIS;
    public byte WALK_NOTIFY_ID;
    public int NPC_IDX;
    public long TARGET_SEQ;
}

[Code(33)] public class CMsgStopTrackTo : IClientMessage;

/// <summary>Plays an emote or idle animation.</summary>
[Code(12)] public class CMsgAnimState : IClientMessage { public uint ObjId; public byte State; public uint Duration; }

/// <summary>Mounts or dismounts.</summary>
[Code(23)] public class CMsgRideSet : IClientMessage;

// Moves the hero to another zone: `CMsgMoveZone` on foot, `CMsgFlyStart` and `CMsgFlyDone` by flight.
[Code(16)] public class CMsgMoveZone : IClientMessage { public int X, Y, Z; public string? LEVEL_NAME, SPOT_NAME; }
[Code(20)] public class CMsgFlyStart : IClientMessage { public string? PREFAB_NAME; }
[Code(19)] public class CMsgFlyDone : IClientMessage { public string? LEVEL_NAME, SPOT_NAME; }

// Reports a wall in the client's level to the server, which then keeps the hero from walking through it. The size is in
// metres, and RotY is the engine's yaw in tenths of a degree.
[Code(21)]
public class CMsgCreateWall : IClientMessage
{
    public string? Name;
    public GPoint Pos;
    public int SizeX, SizeY;
    public short RotY;
}

[Code(22)] public class CMsgRemoveWall : IClientMessage { public string? Name; }

// Tell the server whether the hero is in a safe zone or in a cut scene.
[Code(38)] public class CMsgPeace : IClientMessage { public bool IsPeace; }
[Code(39)] public class CMsgCutScene : IClientMessage { public bool IsScene; }

/// <summary>Asks the server to make all monsters in the stage attack the hero with the id `ObjId`.</summary>
[Code(14)] public class CMsgTauntAll : IClientMessage { public uint ObjId; }

// Create, move and remove the NPCs of a quest scene. NpcKey identifies the NPC.
[Code(27)]
public class CNewNpcMonster : IClientMessage
{
    public string? Msg;
    public GPoint Pos;
    public int NpcIdx;
    public string? NpcKey;
}

[Code(28)]
public class CNpcMonsterMove : IClientMessage
{
    public GPoint[]? PosList;
    public int NpcIdx;
    public string? NpcKey;
}

[Code(29)] public class CNpcMonsterClear : IClientMessage { public string? NpcKey; }

// These messages belong to the protocol, but this client never sends them.
[Code(5)] public class CMsgSetUnit : IClientMessage { public uint UnitId; }
[Code(6)] public class CCheatMsg : IClientMessage { public string? Msg; }
[Code(9)] public class CMsgSetSingleMode : IClientMessage { public bool SingleTargetMode; }

[Code(13)]
public class CMsgHintSplit : IClientMessage
{
    public uint Fixed, ToPush;
    public GPoint FixedPos, ToPushPos, TargetPos;
}

[Code(15)] public class CMsgMobIdle : IClientMessage { public uint ObjId; }
[Code(18)] public class CMsgRotateToDone : IClientMessage;
[Code(24)] public class CMsgUICustomSkill : IClientMessage { public int Unit, Skill; }
