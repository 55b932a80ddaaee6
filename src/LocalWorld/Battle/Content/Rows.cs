namespace Larkfield.LocalWorld.Battle;

// The types for the rows of the battle server's tables. content/tables/Battle/README.md describes their columns. Times
// are in milliseconds and lengths in millimetres.

/// <summary>Identifies an asset, such as a visual effect, in messages to the client. 0 means no asset.</summary>
public readonly record struct AssetId(ushort No);

/// <summary>Identifies a short text, such as the name of a sound group, in messages to the client. 0 is the empty
/// text.</summary>
public readonly record struct TextId(ushort No);

/// <summary>The number that stands for an animator state in messages to the client.</summary>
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

/// <summary>Which battle modes use a skill automatically: all of them (`Basic`), only the fully automatic mode (`Auto`)
/// or none (`Hand`).</summary>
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

    /// <summary>The hero skill with the name and description that the player sees. Null for a monster's
    /// skill.</summary>
    public rk.HeroSkill? Shown { get; set; }

    public bool IsPassive => Shown?.SKILL_TYPE == "PASSIVE";

    /// <summary>Whether any part of the skill harms enemies, regardless of its target. A hero who uses such a skill
    /// loses the protection of safe zones.</summary>
    public bool FightsFoes { get; set; }

    /// <summary>Whether the skill can only be used on a target. A normal attack needs none.</summary>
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

    /// <summary>In metres: the radius of a circle, the length of a box, or the maximum jump of a chain.</summary>
    public float Length => SIZE.Length > 0 ? SIZE[0] / 1000f : 0;

    /// <summary>The width in metres, if the skill hits an area in the shape of a box.</summary>
    public float Width => SIZE.Length > 1 ? SIZE[1] / 1000f : 0;

    /// <summary>The angle between the two sides of an area in the shape of an arc, in degrees.</summary>
    public int Degrees => SIZE.Length > 1 ? SIZE[1] : 0;
}

public sealed class BuffRow
{
    public int BUFF_IDX, STACKS, EVERY, SKILL;
    public StatId? TAG;
    public BuffKind KIND;
    public int[] OFFERS = [];
    public LookRow? LOOK;

    /// <summary>The buff's row in the table BUFF. A skill that gives no amount or duration uses those in this
    /// row.</summary>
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

    /// <summary>Whether this effect places an object in the field, such as a sunbeam. Other effects only play a sound,
    /// shake the camera or the like.</summary>
    public bool HasObject => ASSET.No != 0 || KIND == LookKind.Template;
}

public sealed class UnitRow
{
    public int JOB_IDX, SIGHT, LEASH, ROAM, KEEP;

    /// <summary>1 for a monster that always runs away instead of fighting.</summary>
    public int FLEES;
    public int[] SKILLS = [];
    public TextId PHASE;

    /// <summary>The asset that displays a herb.</summary>
    public AssetId OBJECT;
}

public sealed class StageRow
{
    public int STAGE_IDX, TIME, NEXT, SCORE;
    public string RULES = "", WAYS = "";

    /// <summary>Places in the level, by the names of their spots. STARTS: where a team (camp) starts, as "camp:spot" or
    /// "spot". GATES: "step:spot:width:depth" in millimetres, and ":monster" if a door closes the gate. ROUTE: the
    /// spots along a path.</summary>
    public string[] STARTS = [], GATES = [], ROUTE = [];

    /// <summary>The spots where other heroes of the story appear to help the player against a boss.</summary>
    public string[] ALLIES = [];
}

public sealed class RuleRow
{
    public string NAME = "";
    public Formula? FORMULA;
}

// Row types of tables that the content builder generates from the client's battle tables.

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
