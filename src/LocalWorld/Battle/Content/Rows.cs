namespace Larkfield.LocalWorld.Battle;

// The rows of the server's own tables; content/tables/Battle/README.md tells their authors what the columns mean.
// Times are milliseconds and lengths millimetres.

/// <summary>The number of an asset of the field; 0 is none.</summary>
public readonly record struct AssetId(ushort No);

/// <summary>The number of a pivot name, sound group or other short text; 0 is the empty text.</summary>
public readonly record struct TextId(ushort No);

/// <summary>The number of an animator state.</summary>
public readonly record struct StateId(byte No);

/// <summary>The index of a stat in `Unit.Stats`, which is also its number in messages.</summary>
public sealed record StatId(ushort No);

public enum Side { Foe, Ally, Self }

public enum Shape { Target, Circle, Arc, Box, Chain }

public enum Anchor { Caster, Target }

public enum Flight { None, Bullet, Homing, Boomerang, Mortar, Pierce, TimedPierce, Tether }

public enum Outcome { Show, Damage, Heal, Buff, Push, Lift, Dash, Blink, Taunt, Summon, Trap }

public enum BuffKind { Mark, Add, Percent, Shield, Stun, Root, Silence }

public enum LookKind { Child, Standing, Ground, Template, Text }

/// <summary>Which automatic modes use a skill: `Basic` every mode, `Auto` only the full one, `Hand` none.</summary>
public enum SkillUse { Basic, Auto, Hand }

public sealed class SkillRow
{
    public int SKILL_IDX, COOLDOWN, RANGE, CAST, LOCK, BUSY, HELD;
    public Side AIM;
    public StateId[] ANIM = [];
    public AssetId CAMERA;
    public SkillUse AUTO;
    public Formula? WHEN;
    public string[] BLINKS = [];
    public TextId PHASE;

    public ActRow[] Acts { get; set; } = [];

    /// <summary>The row that the hero screens show; null for a monster's skill.</summary>
    public rk.HeroSkill? Shown { get; set; }

    public bool IsPassive => Shown?.SKILL_TYPE == "PASSIVE";

    /// <summary>Whether any of its acts harms foes, wherever the skill is aimed. A hero who uses such a skill is no
    /// longer left alone in safe zones.</summary>
    public bool FightsFoes { get; set; }

    /// <summary>Whether the skill can't be used without a target, as with a bullet or an area around the target. A
    /// plain blow may hit the air.</summary>
    public bool NeedsTarget { get; set; }
}

public sealed class ActRow
{
    public int SKILL_IDX, AT, TIMES, EVERY, WARN, SPEED, REF;
    public Shape SHAPE;
    public Anchor ON;
    public Side WHO;
    public int[] SIZE = [];
    public Flight FLIGHT;
    public AssetId MISSILE, IMPACT;
    public Outcome DO;
    public Formula? AMOUNT, TIME, MOST;
    public StatId? DEFENCE;
    public LookRow? LOOK, HIT;

    /// <summary>Metres: a radius, a box's length, or a chain's longest jump.</summary>
    public float Length => SIZE.Length > 0 ? SIZE[0] / 1000f : 0;

    /// <summary>A box's width, in metres.</summary>
    public float Width => SIZE.Length > 1 ? SIZE[1] / 1000f : 0;

    /// <summary>An arc's whole angle, in degrees.</summary>
    public int Degrees => SIZE.Length > 1 ? SIZE[1] : 0;
}

public sealed class BuffRow
{
    public int BUFF_IDX, STACKS, EVERY, SKILL;
    public StatId? TAG;
    public BuffKind KIND;
    public int[] OFFERS = [];
    public LookRow? LOOK;

    /// <summary>The row of BUFF: the stat, and the amount and duration when the act gives none.</summary>
    public rk.Buff Shown { get; set; } = new();
    public StatId? Stat { get; set; }
}

public sealed class LookRow
{
    public string NAME = "";
    public LookKind KIND;
    public AssetId ASSET;
    public int TEMPLATE, TIME;
    public TextId AT, SOUND, TEXT;
    public AssetId[] PRESETS = [];

    /// <summary>Whether the look has an effect to show, and not only a sound or presets.</summary>
    public bool HasObject => ASSET.No != 0 || KIND == LookKind.Template;
}

public sealed class UnitRow
{
    public int JOB_IDX, SIGHT, LEASH, ROAM, KEEP;

    /// <summary>1 for a monster that never fights and only runs away.</summary>
    public int FLEES;
    public int[] SKILLS = [];
    public TextId PHASE;

    /// <summary>The asset that shows a herb.</summary>
    public AssetId OBJECT;
}

public sealed class StageRow
{
    public int STAGE_IDX, TIME, NEXT, SCORE;
    public string RULES = "", WAYS = "";

    /// <summary>STARTS has "spot" or "camp:spot", GATES "step:spot:width:depth" with or without ":monster", and ROUTE
    /// spots.</summary>
    public string[] STARTS = [], GATES = [], ROUTE = [];

    /// <summary>Spots where the story's other heroes appear to help the player against a boss.</summary>
    public string[] ALLIES = [];
}

public sealed class RuleRow
{
    public string NAME = "";
    public Formula? FORMULA;
}

// The content builder makes the tables of these rows from the client's own battle tables.

public sealed class NameRow
{
    public string KIND = "", NAME = "";
    public int NO;
}

public sealed class SpotRow
{
    public string FIELD_NAME = "", SPOT_NAME = "";
    public int X, Y, Z, DAngle;
}

public sealed class LevelRow
{
    public string FIELD_NAME = "", MainSceneName = "";
}

public sealed class BodyRow
{
    public int JOB_IDX, BODY_RADIUS;
}
