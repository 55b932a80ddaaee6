using Larkfield;

namespace vq;

// Messages from the client to the battle server. Places are millimetres with Z upwards, headings tenths of a degree
// from +x towards +z. An ObjId of 0 is the selected hero.

/// <summary>The first message of a connection; the keys are all 0.</summary>
[Code(4)] public class CConnAuth : IClientMessage { public ulong KeyA, KeyB, KeyC, KeyD; }

/// <summary>The level and its units are loaded.</summary>
[Code(7)] public class CLoadedLevel : IClientMessage { public long UserSeq; }

/// <summary>One step of the stick, 1/15 s long.</summary>
[Code(10)] public class CMsgWalkTo : IClientMessage
{
    public int X, Y, Z;
    public short DAngle;
    public int WalkSpeed;
    public short FrameCount;
}

// The stick was released; it turns a hero that can't move.
[Code(3)] public class CMsgStop : IClientMessage;
[Code(17)] public class CMsgRotateTo : IClientMessage { public short DAngle; }

/// <summary>A skill's button: SkillId is the slot, Angle the stick's heading or 10000 without one.</summary>
[Code(1)] public class CUnitMsgAttack : IClientMessage
{
    public uint ObjId;
    public byte SkillId;
    public short Angle;
    public bool Pressing;
}

/// <summary>A held skill that rooted the hero was released.</summary>
[Code(37)] public class CMsgImmovableClient : IClientMessage;

// The target (0 clears it), and the lock-on setting.
[Code(2)] public class CMsgSetTarget : IClientMessage { public uint ObjId, TargetId; }
[Code(25)] public class CMsgLockOnTarget : IClientMessage { public bool LockOn; }

/// <summary>Auto is a PlayerAutoMode.</summary>
[Code(8)] public class CMsgSetAutoMode : IClientMessage { public byte Auto; }

// Walks that the server steers: to a target and into the fight, to a place, along way points; and their cancellation.
// WALK_NOTIFY_ID comes back in VMsgDoneMoveTo.
[Code(30)] public class CMsgSetTrackTarget : IClientMessage
{
    public uint ObjId, TargetId;
    public int[]? MobIdx;
    public byte WALK_NOTIFY_ID;
}

[Code(32)] public class CMsgTrackTo : IClientMessage
{
    public int X, Y, Z, MIN_DIS;
    public byte WALK_NOTIFY_ID;
    public int NPC_IDX;
}

[Code(35)] public class CMsgTrackToSmooth : IClientMessage
{
    public GPoint[]? WAY_POINT;
    public int X, Y, Z, MIN_DIS;
    public byte WALK_NOTIFY_ID;
    public int NPC_IDX;
    public long TARGET_SEQ;
}

[Code(33)] public class CMsgStopTrackTo : IClientMessage;

/// <summary>An emote or idle motion.</summary>
[Code(12)] public class CMsgAnimState : IClientMessage { public uint ObjId; public byte State; public uint Duration; }

/// <summary>Mounts or dismounts.</summary>
[Code(23)] public class CMsgRideSet : IClientMessage;

// Moves to another zone, on foot or by a flight.
[Code(16)] public class CMsgMoveZone : IClientMessage { public int X, Y, Z; public string? LEVEL_NAME, SPOT_NAME; }
[Code(20)] public class CMsgFlyStart : IClientMessage { public string? PREFAB_NAME; }
[Code(19)] public class CMsgFlyDone : IClientMessage { public string? LEVEL_NAME, SPOT_NAME; }

// A wall of the level. Its size is in metres, and RotY is the engine's yaw in tenths of a degree.
[Code(21)] public class CMsgCreateWall : IClientMessage
{
    public string? Name;
    public GPoint Pos;
    public int SizeX, SizeY;
    public short RotY;
}

[Code(22)] public class CMsgRemoveWall : IClientMessage { public string? Name; }

// The hero is in a safe zone, or in a cut scene.
[Code(38)] public class CMsgPeace : IClientMessage { public bool IsPeace; }
[Code(39)] public class CMsgCutScene : IClientMessage { public bool IsScene; }

/// <summary>Draws all enemies onto the hero.</summary>
[Code(14)] public class CMsgTauntAll : IClientMessage { public uint ObjId; }

// The NPCs of a quest scene, each named by its key.
[Code(27)] public class CNewNpcMonster : IClientMessage
{
    public string? Msg;
    public GPoint Pos;
    public int NpcIdx;
    public string? NpcKey;
}

[Code(28)] public class CNpcMonsterMove : IClientMessage
{
    public GPoint[]? PosList;
    public int NpcIdx;
    public string? NpcKey;
}

[Code(29)] public class CNpcMonsterClear : IClientMessage { public string? NpcKey; }

// Never sent.
[Code(5)] public class CMsgSetUnit : IClientMessage { public uint UnitId; }
[Code(6)] public class CCheatMsg : IClientMessage { public string? Msg; }
[Code(9)] public class CMsgSetSingleMode : IClientMessage { public bool SingleTargetMode; }

[Code(13)] public class CMsgHintSplit : IClientMessage
{
    public uint Fixed, ToPush;
    public GPoint FixedPos, ToPushPos, TargetPos;
}

[Code(15)] public class CMsgMobIdle : IClientMessage { public uint ObjId; }
[Code(18)] public class CMsgRotateToDone : IClientMessage;
[Code(24)] public class CMsgUICustomSkill : IClientMessage { public int Unit, Skill; }
