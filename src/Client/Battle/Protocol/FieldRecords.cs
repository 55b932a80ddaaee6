using System.Numerics;
using Larkfield;

namespace vq;

// Static data about fields, jobs, skills and effects. The members must stay in this order, in which they are
// transmitted. Assets and pivots are given by number, counted from 1; 0 means none. Hero sizes are in the order small,
// normal, big, bigger.

/// <summary>The settings of a field, without its name and its named positions.</summary>
public class FieldConfigToClientCompact : IBattleRecord
{
    public string? MainSceneName;
    public string[]? Scenes;
    public ushort CAMERA_CONFIG;
    public NPCCameraSet[]? NPC_CAMERA;
    public byte FieldType;   // the kind of field; 1 means a town
    public ushort GUIDE_ARROW_TO_NPC, MARK_AGGRO;
    public bool SELECT_HERO_FOCUS;
    public ushort[]? TARGETED_EFFECTS_f, SELECTED_EFFECTS_f, SUB_HERO_EFFECTS, ALLY_HERO_EFFECTS, ALLY_SUB_HERO_EFFECTS;
    public Dictionary<string, ushort>? QMark;   // the icons above NPCs' heads, by quest status
}

/// <summary>The settings of a field as a battle server sends them. `Spots` are the named positions in the
/// field.</summary>
[UnusedHere]
public class FieldConfigToClient : IBattleRecord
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

[UnusedHere]
public class FieldSpotPos : IBattleRecord
{
    public string? SpotName;
    public SpotPos? Pos;
}

/// <summary>The camera settings near certain NPCs, one for each size class of hero.</summary>
public class NPCCameraSet : IBattleRecord
{
    public int[]? NPC_NAMES_IDX;
    public int APPROACH_DISTANCE;
    public ushort CAMERA_FOR_SMALL, CAMERA_FOR_NORMAL, CAMERA_FOR_BIG, CAMERA_FOR_BIGGER;
}

/// <summary>A position in a field, in millimetres with Z upwards, and a heading in tenths of a degree.</summary>
public class SpotPos : IBattleRecord
{
    public const int RATIO = 1000;

    public int X, Y, Z;
    public short DAngle;

    public Vector3 ToWorldPosition() => new Vector3(X, Z, Y) / RATIO;
}

/// <summary>The battle settings of a hero class or a kind of monster. Lengths are in millimetres.</summary>
public class JobConfigSet : IBattleRecord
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

/// <summary>The ids of the camera settings for a hero's fights, by the size of his target.</summary>
public class CameraWalkForHeight : IBattleRecord
{
    public ushort SMALL_TARGET, NORMAL_TARGET, BIG_TARGET, BIGGER_TARGET;
}

/// <summary>The settings of a skill's button. Labels on the battle screen read these fields by name.</summary>
public class UnitSkillCInfo : IBattleRecord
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

/// <summary>Where an effect appears, and which players see it.</summary>
public class EffectTemplate : IBattleRecord
{
    public byte SHOW_OPTION, ROTATE_TYPE;
    public bool EFFECT_TO_CASTER;
    public ushort PREFAB;
    public float ROTATION_X, ROTATION_Y, ROTATION_Z;
    public bool AS_TARGET_CHILD;
    public ushort EFFECT_AT;
}

/// <summary>A step of a skill's camera sequence: a camera option for some seconds.</summary>
public class ZUnitSkillCameraItem : IBattleRecord, ICameraParamDuration
{
    public float DURATION;
    public ushort CAMERA;

    public float duration => DURATION;
}

/// <summary>The ids of the effects to preload.</summary>
[UnusedHere]
public class CacheList : IBattleRecord
{
    public uint[]? P;
}
