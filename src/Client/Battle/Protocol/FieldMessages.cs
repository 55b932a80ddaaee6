using Larkfield;

namespace vq;

// Server messages that set a field up, mark time, and tell what happens in the stage.

// Load this level; set up HUD and camera; take the loading screen away.
[Code(39)] public class VMsgLoadLevel : IServerMessage { public string? FieldName; }
[Code(1)] public class VMsgSetupUI : IServerMessage;
[Code(118)] public class VMsgCloseLoading : IServerMessage;

/// <summary>A time mark: the milliseconds since the last one. The connection releases messages by it; the scene doesn't
/// get it.</summary>
[Code(19)] public class VMsgTimeElapsed : IServerMessage { public ushort Elapsed; }

/// <summary>The time mark of skill previews.</summary>
[Code(126)] public class VMsgTimeElapsed2 : IServerMessage { public ushort Elapsed; }

/// <summary>Runs the HUD timers of this tag for Until seconds.</summary>
[Code(82)] public class VMsgTimer : IServerMessage { public string? Tag; public float Until; }

/// <summary>The game's speed; 0 leaves it as it is.</summary>
[Code(58)] public class VMsgTimeScaleCheat : IServerMessage { public float TimeScale; }

// A capture pole and its slots.
[Code(92)] public class VMsgPoleCreated : IServerMessage
{
    public uint ObjId;
    public PosInfo Pos;
    public ushort Prefab;
    public Dictionary<byte, string>? Texts;
    public Dictionary<byte, int>? Numbers;
}

[Code(93)] public class VMsgPoleText : IServerMessage { public uint ObjId; public byte Key; public string? Value; }
[Code(94)] public class VMsgPoleNumber : IServerMessage { public uint ObjId; public byte Key; public int Value; }

/// <summary>A gathering point.</summary>
[Code(106)] public class VMsgHerbalInfo : IServerMessage
{
    public uint ObjId, HerbalIdx;
    public int MOB_IDX;
    public PosInfo Pos;
    public ushort Prefab;
}

/// <summary>Key and Value are ids of pivot names.</summary>
[Code(70)] public class VMsgSetText : IServerMessage { public uint ObjId; public ushort Key, Value; }

// The stage's step, its goals, and whether a boss is being fought.
[Code(77)] public class VMsgSetStepCount : IServerMessage { public byte WaveCount; }
[Code(103)] public class VMsgStageGoals : IServerMessage { public Dictionary<byte, GoalInfo[]>? GoalList; }
[Code(140)] public class VMsgBossBattle : IServerMessage { public bool Flag; }

/// <summary>Until is in Unix seconds.</summary>
[Code(69)] public class VMsgFieldBoss : IServerMessage
{
    public int StageIdx, BossIdx;
    public bool Alive, IsKilled;
    public long Until;
}

// Points for a camp, its team level, and the level of the guild's tree.
[Code(95)] public class VMsgCampPointUp : IServerMessage { public uint Camp; public int Value; }
[Code(117)] public class VMsgPvpFieldExpUp : IServerMessage { public uint Camp; public int Level, Exp; }
[Code(113)] public class VMsgGuildTreeLevelUp : IServerMessage { public int Level; public string? Status; }

/// <summary>The code picks a text, and the values fill it.</summary>
[Code(99)] public class VMsgBroadcastMessage : IServerMessage { public int code; public string[]? values; }

/// <summary>The zone move was refused.</summary>
[Code(137)] public class VMsgMoveZoneCanceled : IServerMessage;

// Decoded, but at most logged.
[Code(21)] public class VMsgStartupTables : IServerMessage
{
    public ulong KeyA, KeyB, KeyC, KeyD;
    public AnimKeyInfos? AnimTables;
    public string[]? PivotKeys, GameObjectKeys;
    public JobConfigSet[]? Jobs;
    public UnitSkillCInfo[]? SkillConfigs;
    public int[]? StatNo2StatIdx;
    public FieldConfigToClient[]? FieldConfigs;
    public CacheList[]? EffectCaches;
    public EffectTemplate[]? EffectTemplates;
    public byte[]? SQLiteDB;
}

[Code(33)] public class VMsgFieldDefault : IServerMessage
{
    public ushort CAMERA_CONFIG;
    public NPCCameraSet[]? NPC_CAMERA;
    public byte FieldType;
    public ushort GUIDE_ARROW_TO_NPC, MARK_AGGRO;
    public bool SELECT_HERO_FOCUS;
    public ushort[]? TARGETED_EFFECTS_f, SELECTED_EFFECTS_f, SUB_HERO_EFFECTS, ALLY_HERO_EFFECTS, ALLY_SUB_HERO_EFFECTS;
    public Dictionary<string, ushort>? QMark;
    public Dictionary<string, SpotPos>? SpotPos;
}

[Code(59)] public class VMsgTimeScale : IServerMessage { public float TimeScale; }
[Code(86)] public class VMsgTempFBResult : IServerMessage { public Dictionary<string, DropReward[]>? Result; }
[Code(119)] public class VMsgHerbalTargetNull : IServerMessage { public uint FromId; }
[Code(120)] public class VMsgHerbalStart : IServerMessage;

/// <summary>A goal is done, too, once its object is gone. RefId is the monster that a tap on the goal leads
/// to.</summary>
public class GoalInfo : IBattleRecord { public byte Step; public uint ObjId; public int RefId; public bool Done; }

public class DropReward : IBattleRecord
{
    public int REWARD_SEQ, DROP_REWARD_IDX;
    public string? DROP_REWARD_NAME, DROP_TYPE;
    public int CONTRIBUTION;
    public string? REWARD_TYPE;
    public int REWARD_VALUE, REWARD_CNT, REWARD_GROUP, WEIGHT, START_PT;
}
