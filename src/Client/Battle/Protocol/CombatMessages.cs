using Larkfield;

namespace vq;

// Server messages about skills, stats, casts and damage. Assets and names are sent as ids from tables.

/// <summary>One skill slot of a unit. `SkillIdx` is the slot's number, `SkillGIdx` the skill's key in the
/// tables.</summary>
[Code(44)]
public class VMsgSkillInfo : IServerMessage
{
    public uint ObjId;
    public byte SkillIdx, ActivateType;
    public int SkillGIdx;
    public string[]? Blinks;
    public MilliSeconds CoolDown, Remain;
    public bool Disabled, Opened;
    public uint SkillLevel;
}

// The cooldown of a skill slot: `VMsgSkillUsed` starts it, `VMsgSkillUpdate` sets the time left, and `VMsgSkillReady`
// ends it.
[Code(47)] public class VMsgSkillUsed : IServerMessage { public uint ObjId; public byte SkillIdx; }

[Code(45)]
public class VMsgSkillUpdate : IServerMessage
{
    public uint ObjId;
    public byte SkillIdx;
    public MilliSeconds Remain;
}

[Code(46)] public class VMsgSkillReady : IServerMessage { public uint ObjId; public byte SkillIdx; }

// The server enables or disables a skill, or opens or closes its slot.
[Code(48)] public class VMsgSkillEnabled : IServerMessage { public uint ObjId; public byte SkillIdx; }
[Code(49)] public class VMsgSkillDisabled : IServerMessage { public uint ObjId; public byte SkillIdx; }
[Code(50)] public class VMsgSkillOpened : IServerMessage { public uint ObjId; public byte SkillIdx; }
[Code(51)] public class VMsgSkillClosed : IServerMessage { public uint ObjId; public byte SkillIdx; }

[Code(114)]
public class VMsgSkillLevelUpdate : IServerMessage
{
    public uint ObjId;
    public int SkillGUID;
    public uint SkillLevel;
}

// The new value of a unit's stat, in thousandths.
[Code(29)] public class VMsgStatChanged : IServerMessage { public uint ObjId; public ushort StatId; public long Value; }

[Code(31)]
public class VMsgStatChangedU32 : IServerMessage
{
    public uint ObjId;
    public ushort StatId;
    public uint Value;
}

/// <summary>Sets a unit's stat to the whole number `Value`. The other messages about stats send thousandths.</summary>
[Code(30)]
public class VMsgStatChangedUInt8 : IServerMessage
{
    public uint ObjId;
    public ushort StatId;
    public byte Value;
}

/// <summary>Sets how long a unit keeps a temporary stat, such as a buff.</summary>
[Code(96)]
public class VMsgTagExpire : IServerMessage
{
    public uint ObjId;
    public ushort StatNo;
    public uint RemainMilliSeconds;
}

// Text that floats above a unit: damage (`VMsgDamaged`), a miss (`VMsgNoDamaged`) or another number (`VMsgTextUp`).
[Code(27)]
public class VMsgDamaged : IServerMessage
{
    public uint ObjId, CasterId;
    public ushort Prefab;
    public long Damage;
}

[Code(28)] public class VMsgNoDamaged : IServerMessage { public uint ObjId; public ushort Prefab; }

[Code(71)]
public class VMsgTextUp : IServerMessage
{
    public uint ObjId;
    public ushort Prefab, Format;
    public long Value;
    public float Delay;
}

// The unit's target (0 for none), and whether the unit is fighting.
[Code(61)] public class VMsgUnitTarget : IServerMessage { public uint ObjectId, TargetId; }
[Code(74)] public class VMsgBattleMode : IServerMessage { public uint ObjId; public bool BattleMode; }

// Three messages about a casting bar: its start, its cancellation and its completion. Each contains the text to show on
// the bar.
[Code(107)]
public class VMsgCastingStart : IServerMessage
{
    public uint EffId;
    public MilliSeconds Duration;
    public ushort CastingTemplate;
    public string? Text;
}

[Code(108)] public class VMsgCastingCanceled : IServerMessage { public uint EffId; public string? Text; }
[Code(109)] public class VMsgCastingDone : IServerMessage { public uint EffId; public string? Text; }

// Messages about the progress bar of an action at an NPC.
[Code(110)]
public class VMsgNpcCastingStart : IServerMessage
{
    public uint EffId;
    public MilliSeconds Duration;
    public ushort CastingTemplate;
    public int NpcIdx;
}

[Code(111)] public class VMsgNpcCastingCanceled : IServerMessage { public uint EffId; public int NpcIdx; }
[Code(112)] public class VMsgNpcCastingDone : IServerMessage { public uint EffId; public int NpcIdx; }

/// <summary>Reports that one player's hero has killed another's, with the killer's streaks.</summary>
[Code(89)]
public class VMsgKillingSpree : IServerMessage
{
    public int KillerCamp, KillerHero;
    public long KillerSeq;
    public string? KillerName, KillerGuild;
    public int VictimCamp, VictimHero;
    public long VictimSeq;
    public string? VictimName, VictimGuild;
    public int MultiKill, ChainKill;
    public bool Shutdown;
}

/// <summary>A debug command. The client supports only "DELAY", which sets how long received messages may be held
/// back.</summary>
[Code(139)] public class VMsgDebugMsg : IServerMessage { public string? Code; public byte[]? Msg; }

/// <summary>The damage and healing of a fight, which the client writes to CSV files for developers.</summary>
[Code(102)] public class VMsgDebugDPS : IServerMessage { public DpsItem[]? DPS; }

// The client decodes these messages but ignores them.
[Code(54)] public class VMsgSetAutoMode : IServerMessage { public bool Auto; }
[Code(55)] public class VMsgSetSingleTargetMode : IServerMessage { public bool SingleTarget; }
[Code(68)] public class VMsgDebugArea : IServerMessage { public GPoint[]? DebugPoints, DebugPoints2; }
[Code(127)] public class VMsgSkilled : IServerMessage { public uint CasterId, ObjId; public int SkillIdx; }
[Code(141)] public class VMsgNotUsed : IServerMessage { public FieldConfigToClientCompact? X; }

/// <summary>A line of the damage log. A negative Aggro marks healing.</summary>
public class DpsItem : IBattleRecord { public int Tick, SkillGUID; public long Dmg, Aggro; }
