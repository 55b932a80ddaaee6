using Larkfield;

namespace vq;

// The server's messages that set up a field, tell how much time has passed, and report what happens in the stage.

// The steps of entering a field: `VMsgLoadLevel` loads the level, `VMsgSetupUI` sets up the HUD and the camera, and
// `VMsgCloseLoading` hides the loading screen.
[Code(39)] public class VMsgLoadLevel : IServerMessage { public string? FieldName; }
[Code(1)] public class VMsgSetupUI : IServerMessage;
[Code(118)] public class VMsgCloseLoading : IServerMessage;

/// <summary>Tells how many milliseconds have passed on the server since the previous message of this kind.
/// `KBattleNetConnect` uses it to release the other messages at the right time.</summary>
[Code(19)] public class VMsgTimeElapsed : IServerMessage { public ushort Elapsed; }

/// <summary>In the recording of a skill preview: how many milliseconds to wait before the next message.</summary>
[Code(126)] public class VMsgTimeElapsed2 : IServerMessage { public ushort Elapsed; }

/// <summary>Starts the HUD timers with this tag. `Until` is their duration in seconds.</summary>
[Code(82)] public class VMsgTimer : IServerMessage { public string? Tag; public float Until; }

/// <summary>Sets the game speed; 0 leaves it unchanged.</summary>
[Code(58)] public class VMsgTimeScaleCheat : IServerMessage { public float TimeScale; }

// These messages create a pole, which the teams in a match can capture, and set the texts and numbers that it displays.
[Code(92)]
public class VMsgPoleCreated : IServerMessage
{
    public uint ObjId;
    public PosInfo Pos;
    public ushort Prefab;
    public Dictionary<byte, string>? Texts;
    public Dictionary<byte, int>? Numbers;
}

[Code(93)] public class VMsgPoleText : IServerMessage { public uint ObjId; public byte Key; public string? Value; }
[Code(94)] public class VMsgPoleNumber : IServerMessage { public uint ObjId; public byte Key; public int Value; }

/// <summary>Creates a gathering point for herbs.</summary>
[Code(106)]
public class VMsgHerbalInfo : IServerMessage
{
    public uint ObjId, HerbalIdx;
    public int MOB_IDX;
    public PosInfo Pos;
    public ushort Prefab;
}

/// <summary>Sets the text for a placeholder in a unit's labels. `Key` and `Value` are numbers that stand for the
/// placeholder's name and for the text.</summary>
[Code(70)] public class VMsgSetText : IServerMessage { public uint ObjId; public ushort Key, Value; }

// Messages about the stage: its current step, its goals, and whether a boss fight is on.
[Code(77)] public class VMsgSetStepCount : IServerMessage { public byte WaveCount; }
[Code(103)] public class VMsgStageGoals : IServerMessage { public Dictionary<byte, GoalInfo[]>? GoalList; }
[Code(140)] public class VMsgBossBattle : IServerMessage { public bool Flag; }

/// <summary>The state of a field boss. `Until` is when this state ends, in Unix seconds.</summary>
[Code(69)]
public class VMsgFieldBoss : IServerMessage
{
    public int StageIdx, BossIdx;
    public bool Alive, IsKilled;
    public long Until;
}

// Messages about the progress of camps and guilds.
[Code(95)] public class VMsgCampPointUp : IServerMessage { public uint Camp; public int Value; }
[Code(117)] public class VMsgPvpFieldExpUp : IServerMessage { public uint Camp; public int Level, Exp; }
[Code(113)] public class VMsgGuildTreeLevelUp : IServerMessage { public int Level; public string? Status; }

/// <summary>Shows a message to the player. `code` selects its text, and `values` fill the placeholders.</summary>
[Code(99)] public class VMsgBroadcastMessage : IServerMessage { public int code; public string[]? values; }

/// <summary>The server refused to move the hero to another zone.</summary>
[Code(137)] public class VMsgMoveZoneCanceled : IServerMessage;

// The client ignores these messages, or only logs them.
[Code(21)]
public class VMsgStartupTables : IServerMessage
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

[Code(33)]
public class VMsgFieldDefault : IServerMessage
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

/// <summary>A goal of the stage. It is reached when `Done` is set, or when the object `ObjId` is gone. `RefId` is the
/// kind of monster that the hero goes to when the player taps the goal.</summary>
public class GoalInfo : IBattleRecord { public byte Step; public uint ObjId; public int RefId; public bool Done; }

public class DropReward : IBattleRecord
{
    public int REWARD_SEQ, DROP_REWARD_IDX;
    public string? DROP_REWARD_NAME, DROP_TYPE;
    public int CONTRIBUTION;
    public string? REWARD_TYPE;
    public int REWARD_VALUE, REWARD_CNT, REWARD_GROUP, WEIGHT, START_PT;
}
