using System.Numerics;
using Larkfield;

namespace vq;

// Records of the static data about fields, jobs, skills and effects. The order of the fields is that of the bytes.
// Assets and pivots are numbers, counted from 1; 0 is none. Sizes run small, normal, big, bigger.

/// <summary>The settings of a field.</summary>
public partial class FieldConfigToClientCompact : IBattleRecord
{
    public string? MainSceneName;
    public string[]? Scenes;
    public ushort CAMERA_CONFIG;
    public NPCCameraSet[]? NPC_CAMERA;
    public byte FieldType;   // 1 is a town
    public ushort GUIDE_ARROW_TO_NPC, MARK_AGGRO;
    public bool SELECT_HERO_FOCUS;
    public ushort[]? TARGETED_EFFECTS_f, SELECTED_EFFECTS_f, SUB_HERO_EFFECTS, ALLY_HERO_EFFECTS, ALLY_SUB_HERO_EFFECTS;
    public Dictionary<string, ushort>? QMark;   // the marks over NPCs' heads
}

/// <summary>The settings of a field as a battle server sends them: with the field's name and its spots.</summary>
public partial class FieldConfigToClient : IBattleRecord
{
    public string? FieldName, MainSceneName;
    public string[]? Scenes;
    public ushort CAMERA_CONFIG;
    public NPCCameraSet[]? NPC_CAMERA;
    public byte FieldType;
    public ushort GUIDE_ARROW_TO_NPC, MARK_AGGRO;
    public bool SELECT_HERO_FOCUS;
    public ushort[]? TARGETED_EFFECTS_f, SELECTED_EFFECTS_f, SUB_HERO_EFFECTS, ALLY_HERO_EFFECTS, ALLY_SUB_HERO_EFFECTS;
    public Dictionary<string, ushort>? QMark;
    public FieldSpotPos[]? Spots;
}

public partial class FieldSpotPos : IBattleRecord
{
    public string? SpotName;
    public SpotPos? Pos;
}

/// <summary>The camera near some NPCs, by the size of the hero.</summary>
public partial class NPCCameraSet : IBattleRecord
{
    public int[]? NPC_NAMES_IDX;
    public int APPROACH_DISTANCE;
    public ushort CAMERA_FOR_SMALL, CAMERA_FOR_NORMAL, CAMERA_FOR_BIG, CAMERA_FOR_BIGGER;
}

/// <summary>A named place of a field, in millimetres with Z upwards, and a direction in tenths of a degree.</summary>
public partial class SpotPos : IBattleRecord
{
    public const int RATIO = 1000;

    public int X, Y, Z;
    public short DAngle;

    public Vector3 ToWorldPosition() => new Vector3(X, Z, Y) / RATIO;
}

/// <summary>A hero class or kind of monster in battle. Lengths are in millimetres.</summary>
public partial class JobConfigSet : IBattleRecord
{
    public int JOB_IDX, JOB_IDX_NAME, MODEL_IDX_NAME, BODY_RADIUS;
    public string? SPRITE_NAME, TEMPLATE_NAME;
    public bool HIDE_NAME_TAG, CLEAR_TARGETING_EFFECT_ON_ATTACK;
    public ushort[]? TARGETING_EFFECTS, LOCK_ON_TARGETING_EFFECTS, AGGRO_EFFECTS;
    public byte HEIGHT_TYPE;
    public CameraWalkForHeight? CAMERA_WALK_BACK_VIEW, CAMERA_WALK_QUARTER_VIEW;
    public int TRACK_RADIUS, DETECT_RADIUS, DETECT_RADIUS_ON_AUTO_MODE;
    public bool GUARD;
    public ushort MINI_MAP_MARKER_ALLY, MINI_MAP_MARKER_ENEMY;
    public bool NO_MARKER;
}

/// <summary>The walking camera, by the size of its target.</summary>
public partial class CameraWalkForHeight : IBattleRecord
{
    public ushort SMALL_TARGET, NORMAL_TARGET, BIG_TARGET, BIGGER_TARGET;
}

/// <summary>The behaviour of a skill's button. Labels of the battle screen show these fields by name.</summary>
public partial class UnitSkillCInfo : IBattleRecord
{
    public int SKILL_NAME_IDX;
    public bool KEEP_ON_PRESSING, LOOP_ON_PRESSING;
    public string? LOCKED_STRING;
    public int SKILL_KEEP_TYPE;
    public string? TEMPLATE_NAME;
    public ushort SHORTCUT_AT;
    public bool ULTIMATE;
    public ushort SKILL_MSG;
    public bool MSG_EXCLUDE_SELF_TARGET, MSG_EXCLUDE_NO_TARGET;
    public byte ON_OUT_RANGE_TARGET;
}

/// <summary>The position of an effect, and the players who see it.</summary>
public partial class EffectTemplate : IBattleRecord
{
    public byte SHOW_OPTION, ROTATE_TYPE;
    public bool EFFECT_TO_CASTER;
    public ushort PREFAB;
    public float ROTATION_X, ROTATION_Y, ROTATION_Z;
    public bool AS_TARGET_CHILD;
    public ushort EFFECT_AT;
}

/// <summary>A step of a skill's camera sequence: a camera option for some seconds.</summary>
public partial class ZUnitSkillCameraItem : IBattleRecord, ICameraParamDuration
{
    public float DURATION;
    public ushort CAMERA;

    public float duration => DURATION;
}

/// <summary>The effects to preload.</summary>
public partial class CacheList : IBattleRecord
{
    public uint[]? P;
}
