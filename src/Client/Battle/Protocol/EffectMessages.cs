using Larkfield;

namespace vq;

// Server messages about effects, projectiles, sounds and the camera. Prefabs are asset ids, and At fields are ids of
// pivot names; 0 means none. Lengths are in millimetres, angles in tenths of a degree. Object and effect ids below 100
// belong to skill previews.

/// <summary>Creates an effect at a pivot of a unit. The effect moves with the unit unless Independent is set.</summary>
[Code(22)]
public class VMsgOpenEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort At;
    public ZVector3 Rotation;
    public ushort Prefab;
    public short DAngle;
    public byte ShowOption;
    public bool Independent;
}

/// <summary>Creates an effect whose prefab and position come from row TemplateId of the effect table, B_ET.</summary>
[Code(23)]
public class VMsgOpenEffectTemplate : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort TemplateId;
    public short DAngle;
}

// Plays one to four effect presets in order. They share one effect id.
[Code(35)]
public class VMsgOpenClientEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab;
}

[Code(36)]
public class VMsgOpenClientEffect2 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2;
}

[Code(37)]
public class VMsgOpenClientEffect3 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2, Prefab3;
}

[Code(38)]
public class VMsgOpenClientEffect4 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2, Prefab3, Prefab4;
}

/// <summary>Creates an effect at a fixed point on the ground.</summary>
[Code(80)]
public class VMsgOpenStaticEffect : IServerMessage
{
    public uint ObjId, EffectId;
    public GPoint Point;
    public ZVector3 Rotation;
    public ushort Prefab;
}

/// <summary>Shows the ground marker of a skill, which fills up over Duration. AreaType 0 is a circle, 1 an arc, 2 a
/// box. The marker follows the object ObjId, if there is one.</summary>
[Code(67)]
public class VMsgOpenAreaClientEffect : IServerMessage
{
    public uint EffectId, ObjId, CasterId;
    public byte AreaType;
    public GPoint Point;
    public short DAngle;
    public int Radius;
    public short Interior;
    public int Width, Height;
    public MilliSeconds Duration;
    public ushort Prefab;
}

/// <summary>Reports that a unit has activated a skill, so that the skill's HUD elements can react. `SkillIdx` is the
/// skill's id in the game's tables.</summary>
[Code(88)]
public class VMsgOpenClientSkillEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public int SkillIdx;
}

/// <summary>Ends the effect with this id, whichever message created it.</summary>
[Code(24)] public class VMsgCloseEffect : IServerMessage { public uint EffectId; }

/// <summary>Launches a projectile from one object's pivot to another's. The server then moves it with ordinary move
/// messages.</summary>
[Code(25)]
public class VMsgBullet : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId, TargetObjId;
    public ushort SourceAt, TargetAt;
    public int Speed;
}

/// <summary>Launches a projectile that first flies freely and later homes in on its target.</summary>
[Code(91)]
public class VMsgHomingBullet : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId, TargetObjId;
    public ushort SourceAt, TargetAt;
    public short Angle1, Angle2;
    public int StartSpeed;
    public MilliSeconds Duration;
    public GPoint PinPoint;
}

/// <summary>Launches a projectile that flies out and back. The server sends its positions during the flight.</summary>
[Code(90)]
public class VMsgBoomerang : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
}

/// <summary>Launches a shell that the client moves along an arc.</summary>
[Code(83)]
public class VMsgMortar : IServerMessage
{
    public uint ObjId;
    public ushort Prefab, DestroyPrefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint Dest;
    public MilliSeconds ElapsedTime;
    public short Angle;
}

// A piercing projectile. The server moves a `VMsgPierceBullet`; the client moves a `VMsgPierceBullet2` over Duration
// milliseconds. `VMsgPierceBulletDestroy` shows the impact.
[Code(79)]
public class VMsgPierceBullet : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint TargetPos;
    public uint TargetId;
    public ushort TargetAt;
}

[Code(138)]
public class VMsgPierceBullet2 : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint TargetPos;
    public uint TargetId;
    public ushort TargetAt, Duration;
}

[Code(81)]
public class VMsgPierceBulletDestroy : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public MilliSeconds Duration;
}

// A tether between two objects. HeadRatio and TailRatio place its ends, from 0 at the source to 255 at the target.
[Code(56)]
public class VMsgThreadEffect : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint Source, Target;
    public ushort SourceAt, TargetAt;
    public byte HeadRatio, TailRatio;
}

[Code(57)] public class VMsgThreadEffectUpdate : IServerMessage { public uint ObjId; public byte HeadRatio, TailRatio; }

/// <summary>Plays a sound at a unit. `Name` is the id of the sound's name, which is stored in the table of pivot
/// names.</summary>
[Code(116)] public class VMsgPlaySound : IServerMessage { public uint ObjId; public ushort Name; }

/// <summary>Plays the camera moves of a skill until the server ends the effect with the id `EffId`.</summary>
[Code(60)]
public class VMsgSetCameraOption : IServerMessage
{
    public uint EffId, ObjId;
    public ZUnitSkillCameraItem[]? Items;
}

// Messages that turn or move the camera.
[Code(72)] public class VMsgCameraRotFix : IServerMessage { public short DAnglePerSec, ToDAngle; }
[Code(121)] public class VMsgCameraFix : IServerMessage { public uint EffId; public int NpcIdx; }

/// <summary>Reports that the teleport effect has ended.</summary>
[Code(125)] public class VMsgTeleportEffDone : IServerMessage;

// The client decodes these messages but ignores them.
[Code(62)]
public class VMsgProgressiveEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort At;
    public ZVector3 Rotation;
    public ushort Prefab;
    public short DAngle;
    public byte ShowOption;
    public bool Independent;
    public MilliSeconds Duration;
}

[Code(63)]
public class VMsgProgressiveAreaEffect : IServerMessage
{
    public short Angle;
    public int Distance, Radius;
    public short InteriorAngle;
    public int Height;
    public MilliSeconds Duration;
}

[Code(100)] public class VMsgSimulateUnit : IServerMessage { public uint ObjId; }
[Code(101)] public class VMsgSimulateEffect : IServerMessage { public uint EffectId; }
