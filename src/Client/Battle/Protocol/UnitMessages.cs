namespace vq;

// Server messages about the state of units and objects. The fields are declared in the order in which they are sent.

/// <summary>The full state of a unit that comes into view. The scene keeps it as the unit's state, and HUD labels
/// show its fields by name. PlayerId is 0 for the server's own units; Stats are thousandths, by stat number.</summary>
[Code(16)]
public class VMsgUnitInfo : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public PosInfo PosL;
    public byte State;
    public Dictionary<byte, float>? Floats;
    public Dictionary<byte, int>? Ints;
    public Dictionary<byte, bool>? Booleans;
    public int WalkSpeed;
    public Dictionary<uint, uint>? Effects;
    public PosInfo LastPos;
    public long LastTick;
    public string? Name;
    public long GuildSeq;
    public string? GuildName;
    public int GuildEmblem;
    public bool BattleMode, Selected, Untargetable;
    public int DETECT_RADIUS, DETECT_RADIUS_ON_AUTOMODE;
    public uint CampIndex, PlayerId;
    public int PET_IDX;
    public long USER_SEQ, SEQ;
    public int HERO_IDX, TITLE_IDX, MOB_IDX;
    public int[]? ITEM_IDX;
    public bool IS_FLYING;
    public int RIDING, PARTY_ID;
    public bool SHOW_ALWAYS;
    public int STEP;
    public uint Target;
    public Dictionary<ushort, long>? Stats;
    public uint EffectCacheId;
    public int HUNT_RANK;
}

/// <summary>A plain object, such as a trap. The client reads only `ObjId`, `Prefab` and `PosL`, and ignores the other
/// fields.</summary>
[Code(26)]
public class VMsgObjectInfo : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public PosInfo PosL;
    public byte State;
    public Dictionary<byte, float>? Floats;
    public Dictionary<byte, int>? Ints;
    public Dictionary<byte, bool>? Booleans;
    public int WalkSpeed;
    public Dictionary<uint, uint>? Effects;
    public PosInfo LastPos;
    public long LastTick;
}

/// <summary>A unit or object has left the view, or the field.</summary>
[Code(17)] public class VMsgObjectDestroyed : IServerMessage { public uint ObjectId; }

/// <summary>Identifies the local player in this battle.</summary>
[Code(34)]
public class VMsgPlayerId : IServerMessage
{
    public uint PlayerId, CampIndex;
    public long GuildSeq;
    public int PartyId;
}

/// <summary>Changes a unit's animation state. `State` is an id in `AnimKeyInfos.States`.</summary>
[Code(65)] public class VMsgAnimState : IServerMessage { public uint ObjId; public byte PreState, State; }

// Set an animator parameter of a unit. `Id` is the parameter's id in `AnimKeyInfos`.
[Code(18)] public class VMsgAnimFloat : IServerMessage { public uint ObjId; public byte Id; public float Value; }
[Code(20)] public class VMsgAnimTrigger : IServerMessage { public uint ObjId; public byte Id; }
[Code(41)] public class VMsgAnimBooleanTrue : IServerMessage { public uint ObjId; public byte Id; }
[Code(42)] public class VMsgAnimBooleanFalse : IServerMessage { public uint ObjId; public byte Id; }

/// <summary>A skill's button starts or stops blinking.</summary>
[Code(32)]
public class VMsgBlinkChanged : IServerMessage
{
    public uint ObjId;
    public byte SkillId;
    public bool Enable;
}

/// <summary>Replaces the list of the unit's visible equipment.</summary>
[Code(64)] public class VMsgPartChanged : IServerMessage { public uint ObjId; public int[]? ITEM_IDX; }

// Change a unit's party, mount, pet, guild or title. 0 means none.
[Code(78)] public class VMsgPartyIdChanged : IServerMessage { public uint ObjId; public int PartyId; }
[Code(97)] public class VMsgRide : IServerMessage { public uint ObjId; public int RideId; }
[Code(105)] public class VMsgPetUpdate : IServerMessage { public uint ObjId; public int PetIdx; }

[Code(122)]
public class VMsgGuildChanged : IServerMessage
{
    public uint ObjId;
    public long GuildSeq;
    public string? GuildName;
    public int GuildEmblem;
}

[Code(123)] public class VMsgTitleChanged : IServerMessage { public uint ObjId; public int TITLE_IDX; }

// The death and the revival of the player's hero.
[Code(73)] public class VMsgDead : IServerMessage { public string? KillerName; }
[Code(124)] public class VMsgRebirth : IServerMessage { public bool ClearBonus; }

/// <summary>Starts or ends the revival penalty. `Until` is the remaining time in seconds. A message with a negative
/// value is ignored.</summary>
[Code(87)] public class VMsgRebirthDebuff : IServerMessage { public bool DebuffOn; public float Until; }

// The client decodes the following messages but ignores them.
[Code(40)] public class VMsgSetUnit : IServerMessage { public uint ObjectId; }
[Code(53)] public class VMsgSelectUnit : IServerMessage { public uint ObjId; }
[Code(84)] public class VMsgTargetable : IServerMessage { public uint ObjId; }
[Code(85)] public class VMsgUntargetable : IServerMessage { public uint ObjId; }
