using Larkfield;

namespace vq;

// Server messages about effects, projectiles, sounds and the camera. Prefabs are asset ids and the At fields ids of
// pivot names; 0 is none. Lengths are millimetres and angles tenths of a degree. Ids below 100 belong to the skill
// preview.

/// <summary>An effect object at a pivot of a unit: its child, or left standing there if Independent.</summary>
[Code(22)] public class VMsgOpenEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort At;
    public ZVector3 Rotation;
    public ushort Prefab;
    public short DAngle;
    public byte ShowOption;
    public bool Independent;
}

/// <summary>An effect object whose prefab and position come from the row TemplateId of the table B_ET.</summary>
[Code(23)] public class VMsgOpenEffectTemplate : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort TemplateId;
    public short DAngle;
}

// One to four effect presets, invoked in order under one effect id.
[Code(35)] public class VMsgOpenClientEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab;
}

[Code(36)] public class VMsgOpenClientEffect2 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2;
}

[Code(37)] public class VMsgOpenClientEffect3 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2, Prefab3;
}

[Code(38)] public class VMsgOpenClientEffect4 : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public ushort Prefab1, Prefab2, Prefab3, Prefab4;
}

/// <summary>An effect object on the ground.</summary>
[Code(80)] public class VMsgOpenStaticEffect : IServerMessage
{
    public uint ObjId, EffectId;
    public GPoint Point;
    public ZVector3 Rotation;
    public ushort Prefab;
}

/// <summary>The ground marker of a skill, which fills over Duration. AreaType 0 is a circle, 1 an arc, 2 a box. It
/// follows the object ObjId, if there is one.</summary>
[Code(67)] public class VMsgOpenAreaClientEffect : IServerMessage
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

/// <summary>Runs the activation handlers of the caster's skill; SkillIdx is its key in the tables.</summary>
[Code(88)] public class VMsgOpenClientSkillEffect : IServerMessage
{
    public uint EffectId, CasterId, ObjId;
    public int SkillIdx;
}

/// <summary>Ends any of the effects above.</summary>
[Code(24)] public class VMsgCloseEffect : IServerMessage { public uint EffectId; }

/// <summary>A projectile from pivot to pivot, which the server moves with ordinary move messages.</summary>
[Code(25)] public class VMsgBullet : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId, TargetObjId;
    public ushort SourceAt, TargetAt;
    public int Speed;
}

/// <summary>A projectile that flies freely until the server's first move, then homes.</summary>
[Code(91)] public class VMsgHomingBullet : IServerMessage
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

/// <summary>A projectile that the server moves and turns.</summary>
[Code(90)] public class VMsgBoomerang : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
}

/// <summary>A shell that the client flies along an arc.</summary>
[Code(83)] public class VMsgMortar : IServerMessage
{
    public uint ObjId;
    public ushort Prefab, DestroyPrefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint Dest;
    public MilliSeconds ElapsedTime;
    public short Angle;
}

// A piercing projectile: moved by the server, or flown by the client over Duration milliseconds; and its impact.
[Code(79)] public class VMsgPierceBullet : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint TargetPos;
    public uint TargetId;
    public ushort TargetAt;
}

[Code(138)] public class VMsgPierceBullet2 : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint SourceObjId;
    public ushort SourceAt;
    public GPoint TargetPos;
    public uint TargetId;
    public ushort TargetAt, Duration;
}

[Code(81)] public class VMsgPierceBulletDestroy : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public MilliSeconds Duration;
}

// A tether. The ratios run from 0 at the source to 255 at the target.
[Code(56)] public class VMsgThreadEffect : IServerMessage
{
    public uint ObjId;
    public ushort Prefab;
    public uint Source, Target;
    public ushort SourceAt, TargetAt;
    public byte HeadRatio, TailRatio;
}

[Code(57)] public class VMsgThreadEffectUpdate : IServerMessage { public uint ObjId; public byte HeadRatio, TailRatio; }

/// <summary>Name is an id of a pivot name.</summary>
[Code(116)] public class VMsgPlaySound : IServerMessage { public uint ObjId; public ushort Name; }

/// <summary>A skill's camera sequence, which lasts as long as the effect EffId.</summary>
[Code(60)] public class VMsgSetCameraOption : IServerMessage
{
    public uint EffId, ObjId;
    public ZUnitSkillCameraItem[]? Items;
}

// The camera turns to a heading, or jumps to its place.
[Code(72)] public class VMsgCameraRotFix : IServerMessage { public short DAnglePerSec, ToDAngle; }
[Code(121)] public class VMsgCameraFix : IServerMessage { public uint EffId; public int NpcIdx; }

/// <summary>The warp is over.</summary>
[Code(125)] public class VMsgTeleportEffDone : IServerMessage;

// Decoded, but without any effect.
[Code(62)] public class VMsgProgressiveEffect : IServerMessage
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

[Code(63)] public class VMsgProgressiveAreaEffect : IServerMessage
{
    public short Angle;
    public int Distance, Radius;
    public short InteriorAngle;
    public int Height;
    public MilliSeconds Duration;
}

[Code(100)] public class VMsgSimulateUnit : IServerMessage { public uint ObjId; }
[Code(101)] public class VMsgSimulateEffect : IServerMessage { public uint EffectId; }
