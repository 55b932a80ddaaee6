using System.Numerics;
using System.Text.Json;
using SQLitePCL;

namespace Larkfield.LocalWorld.Battle;

/// <summary>A type of monster, herb or structure, with the stats for its level.</summary>
public sealed record MonsterKind(rk.Monster Row, UnitRow Brain, long[] Stats, float Radius)
{
    public bool IsBoss => Row.MOB_TYPE is "BOSS" or "FIELDBOSS";
    public bool IsElite => Row.MOB_TYPE == "NAMED";
    public bool IsHerb => Row.MOB_TYPE == "COLLECT";

    /// <summary>Whether this is a capture pole, which scores points for the team that holds it.</summary>
    public bool IsPole => Row.MOB_TYPE == "POLE";

    /// <summary>Whether this "monster" is a gate, which players can destroy.</summary>
    public bool IsWall => Row.MOB_TYPE == "WALL";

    /// <summary>Whether it is a door, which only displays a closed gate and can't be damaged. Monster lists exclude
    /// this type.</summary>
    public bool IsDoor => Row.MOB_TYPE == "EXCEPTION";
    public int JobIdx => Row.BASE_MOB_IDX != 0 ? Row.BASE_MOB_IDX : Row.MOB_IDX;
}

/// <summary>The game's data tables as used by battles. It is immutable after loading, so all fields and threads share
/// one instance.</summary>
public sealed class BattleContent
{
    /// <summary>The formulas in the table S_RULE and the effects in the table S_LOOK that the code refers to by name.
    /// The content builder checks that they exist.</summary>
    public static readonly string[] RuleNames = ["hit", "critical", "damage", "threat", "regeneration", "ride", "duel"];
    public static readonly string[] LookNames =
    [
        "Damage", "Critical", "Hurt", "Miss", "Healed", "Cast", "WarnCircle", "WarnArc", "WarnBox", "LevelUp", "Revive",
        "Warp", "Phase", "Vanish", "HeroFalls", "BossFalls", "Collapse", "Victory", "Rests",
    ];

    static readonly string[] GestureStates = ["Idle_", "Emotion_"], EmoteStates = [.. GestureStates, "Sit_"];

    readonly Dictionary<string, int> guids;
    readonly Dictionary<int, float> radii;
    readonly Dictionary<int, rk.HeroStat> heroStats;
    readonly Dictionary<int, ushort> statNumbers;
    readonly List<rk.FormulaDef> derivedStats;
    readonly List<rk.StatDef> statDefs;

    public static BattleContent Read(string databaseFile, Func<string, NavMesh?> meshOf)
    {
        Batteries_V2.Init();
        var result = raw.sqlite3_open_v2(databaseFile, out var db, raw.SQLITE_OPEN_READONLY, null);
        using (db)
            return result == raw.SQLITE_OK ? new(db, meshOf)
                : throw new InvalidDataException($"{databaseFile} can't be read ({result}).");
    }

    /// <summary>Loads the tables. `meshOf` returns a level's navigation mesh, or null to treat the level's ground as
    /// flat and endless.</summary>
    public BattleContent(sqlite3 db, Func<string, NavMesh?> meshOf)
    {
        var source = new RowSource(db);
        var numbers = new Dictionary<(string Kind, string Name), int?>();
        Names = new((kind, name) => numbers.GetValueOrDefault((kind, name)));
        List<T> Rows<T>(string table) => source.Rows<T>(table, Names);

        foreach (var row in Rows<NameRow>("S_NAME"))
            numbers[(row.KIND, row.NAME)] = row.NO;
        Emotes = StatesNamed(EmoteStates).ToHashSet();
        Gestures = [.. StatesNamed(GestureStates)];
        IEnumerable<byte> StatesNamed(string[] prefixes) => numbers
            .Where(name => name.Key.Kind == BattleNames.State && prefixes.Any(name.Key.Name.StartsWith)).Select(name => (byte)name.Value!);
        guids = ByKey(Rows<rk.GUID>("GUID"), row => row.GUKEY!, row => row.GUIDX);
        radii = ByKey(Rows<BodyRow>("S_BODY"), row => row.JOB_IDX, row => row.BODY_RADIUS / 1000f);
        statDefs = Rows<rk.StatDef>("STAT_DEF");
        statNumbers = ByKey(statDefs.Index(), stat => stat.Item.STAT_IDX, stat => (ushort)stat.Index);
        derivedStats = Rows<rk.FormulaDef>("FORMULA_DEF");
        heroStats = ByKey(source.Cells("HERO_STAT").Select(ReadHeroStat), row => row.HERO_IDX, row => row);
        Stat = new(Names);
        // Load these rows first, because the tables below refer to them.
        Rows<LookRow>("S_LOOK");
        Rules = ByKey(Rows<RuleRow>("S_RULE"), row => row.NAME, row => row.FORMULA!);
        Settings = ByKey(source.Cells("SETTING"), row => row["SETTING_KEY"], row => row["SETTING_VALUE"]);
        HeroSkills = Rows<rk.HeroSkill>("HERO_SKILL").ToLookup(row => row.HERO_IDX);
        BorrowedGear = Rows<rk.PvpEquip>("PVP_EQUIP").Where(row => row.PVP_TYPE == "TUTO").ToLookup(row => row.HERO_IDX,
            row => row.ITEM_IDX);
        HeroNames = ByKey(source.Cells("HERO"), row => int.Parse(row["HERO_IDX"]), row => row["HERO_NAME_S"]);
        Skills = JoinSkills(Rows<SkillRow>("S_SKILL"), Rows<ActRow>("S_ACT"));
        Buffs = JoinBuffs(Rows<BuffRow>("S_BUFF"), Rows<rk.Buff>("BUFF"));
        Monsters = JoinMonsters(Rows<rk.Monster>("MONSTER"), Rows<UnitRow>("S_UNIT"));
        Stages = StagePlan.Join(Rows<rk.Stage>("STAGE"), Rows<StageRow>("S_STAGE"), Rows<LevelRow>("S_LEVEL"),
            Rows<SpotRow>("S_SPOT"), Rows<rk.StageMonster>("STAGE_MONSTER"), Rows<rk.Npc>("NPC"),
            Rows<rk.NpcCondition>("NPC_CONDITION"), meshOf);
    }

    /// <summary>The equipment that heroes wear in the prologue, by HERO_IDX.</summary>
    public ILookup<int, int> BorrowedGear { get; }

    public IReadOnlyDictionary<int, string> HeroNames { get; }

    public BattleNames Names { get; }
    public KnownStats Stat { get; }
    public int StatCount => statDefs.Count;
    public IReadOnlyDictionary<string, Formula> Rules { get; }
    public IReadOnlyDictionary<string, string> Settings { get; }
    public IReadOnlyDictionary<int, SkillRow> Skills { get; }
    public IReadOnlyDictionary<int, BuffRow> Buffs { get; }
    public IReadOnlyDictionary<int, MonsterKind> Monsters { get; }
    public IReadOnlyDictionary<int, StagePlan> Stages { get; }
    public ILookup<int, rk.HeroSkill> HeroSkills { get; }

    /// <summary>The ids of the animator states that clients are allowed to request.</summary>
    public IReadOnlySet<byte> Emotes { get; }

    /// <summary>The ids of the animator states for gestures. Unlike sitting, a gesture ends by itself.</summary>
    public IReadOnlyList<byte> Gestures { get; }

    public LookRow Look(string name) => Names.Looks[name];
    public StateId State(string name) => new((byte)(Names.Find(BattleNames.State, name) ?? 0));
    public float RadiusOf(int jobIdx) => radii.GetValueOrDefault(jobIdx, 0.4f);

    /// <summary>Returns the number that the table GUID assigns to this name, or 0 if it doesn't contain the
    /// name.</summary>
    public int IdOf(string name) => guids.GetValueOrDefault(name);

    /// <summary>Returns the base stats of a hero or monster as formulas. The caller can add those of equipment and
    /// other sources.</summary>
    public StatSums BaseSums(int jobIdx)
    {
        var sums = new StatSums();
        sums.AddBase(heroStats.GetValueOrDefault(jobIdx));
        return sums;
    }

    /// <summary>Returns a hero's stats, indexed by stat number. They match the values on the hero screen.</summary>
    public long[] HeroStats(int heroIdx, int level, StatSums sums)
    {
        var byId = StatArithmetic.Compute(sums, level, IdOf, derivedStats, statDefs);
        var stats = ByNumber(byId);
        stats[Stat.HpMax] = StatArithmetic.HpMax(heroStats.GetValueOrDefault(heroIdx), byId, IdOf);
        stats[Stat.Level] = level;
        return stats;
    }

    /// <summary>Returns the values V1 to V3 of a hero's skill at a level. Formulas and the skill's description use
    /// them.</summary>
    public static Vector3 ValuesOf(SkillRow skill, int level)
    {
        var values = Vector3.Zero;
        var texts = (skill.Shown?.VALUE ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);
        for (var i = 0; i < Math.Min(texts.Length, 3); i++)
            values[i] = new VLExpression(texts[i]).Eval(name => name == "SLV" ? VLExpression.BindConstant(level) : null);
        return values;
    }

    long[] ByNumber(Dictionary<int, int> byId) => [.. statDefs.Select(stat => (long)byId.GetValueOrDefault(stat.STAT_IDX))];

    static rk.HeroStat ReadHeroStat(Dictionary<string, string> cells)
    {
        using var arrays = JsonDocument.Parse(cells["EXTRA_S"]);
        var pairs = arrays.RootElement.GetProperty(nameof(rk.HeroStat.StatInfoKV)).EnumerateArray();
        return new()
        {
            HERO_IDX = int.Parse(cells["HERO_IDX"]),
            StatInfo = ByKey(pairs, pair => pair.GetProperty("K").GetInt32(), pair => pair.GetProperty("V").GetString()!),
        };
    }

    Dictionary<int, SkillRow> JoinSkills(List<SkillRow> skills, List<ActRow> acts)
    {
        var shown = ByKey(HeroSkills.SelectMany(rows => rows), row => row.SKILL_IDX, row => row);
        var actsBySkill = acts.ToLookup(act => act.SKILL_IDX);
        foreach (var skill in skills)
        {
            skill.Shown = shown.GetValueOrDefault(skill.SKILL_IDX);
            skill.Acts = [.. actsBySkill[skill.SKILL_IDX]];
            skill.FightsFoes = skill.AIM == Side.Foe || skill.Acts.Any(act => act.DO is Outcome.Summon or Outcome.Trap
                || act.WHO == Side.Foe && act.DO is Outcome.Damage or Outcome.Buff or Outcome.Push or Outcome.Lift or Outcome.Taunt);
            skill.NeedsTarget = skill.Acts.Any(act
                => act.ON == Anchor.Target || act.SHAPE == Shape.Chain || act.FLIGHT is Flight.Bullet or Flight.Homing);
        }
        return ByKey(skills, skill => skill.SKILL_IDX, skill => skill);
    }

    // Combines each buff's rules for the server (table S_BUFF) with its row in the client's table BUFF. A buff without
    // a row in S_BUFF simply adds its value to its stat.
    Dictionary<int, BuffRow> JoinBuffs(List<BuffRow> own, List<rk.Buff> shown)
    {
        var buffs = ByKey(own, buff => buff.BUFF_IDX, buff => buff);
        foreach (var row in shown)
        {
            buffs.TryAdd(row.BUFF_IDX, new() { BUFF_IDX = row.BUFF_IDX, KIND = BuffKind.Add });
            buffs[row.BUFF_IDX].Shown = row;
            buffs[row.BUFF_IDX].Stat = statNumbers.TryGetValue(row.STAT_IDX, out var no) ? new(no) : null;
        }
        return buffs;
    }

    // Creates the monster types. A monster without its own row in HERO_STAT or S_UNIT uses the row of the monster that
    // its BASE_MOB_IDX names.
    Dictionary<int, MonsterKind> JoinMonsters(List<rk.Monster> monsters, List<UnitRow> units)
    {
        var brains = ByKey(units, unit => unit.JOB_IDX, unit => unit);
        return ByKey(monsters, row => row.MOB_IDX, row =>
        {
            var sums = BaseSums(heroStats.ContainsKey(row.MOB_IDX) ? row.MOB_IDX : row.BASE_MOB_IDX);
            var stats = ByNumber(StatArithmetic.Compute(sums, row.LEVEL, IdOf, derivedStats, statDefs));
            var brain = brains.GetValueOrDefault(row.MOB_IDX) ?? brains.GetValueOrDefault(row.BASE_MOB_IDX) ?? new();
            var kind = new MonsterKind(row, brain, stats, RadiusOf(row.BASE_MOB_IDX != 0 ? row.BASE_MOB_IDX : row.MOB_IDX));
            stats[Stat.HpMax] = Math.Max(1, stats[Stat.HpMax]);
            stats[Stat.Level] = row.LEVEL;
            stats[Stat.Boss] = kind.IsBoss ? 1 : 0;
            stats[Stat.Elite] = kind.IsElite ? 1 : 0;
            return kind;
        });
    }

    /// <summary>Creates a dictionary of the rows. If several rows have the same key, the last one is used.</summary>
    internal static Dictionary<K, V> ByKey<T, K, V>(IEnumerable<T> rows, Func<T, K> key, Func<T, V> value) where K : notnull
    {
        var byKey = new Dictionary<K, V>();
        foreach (var row in rows)
            byKey[key(row)] = value(row);
        return byKey;
    }
}

/// <summary>The numeric ids of the stats that the code refers to, such as "HP".</summary>
public sealed class KnownStats(BattleNames names)
{
    public readonly int Hp = names.Number(BattleNames.Stat, "HP");
    public readonly int HpMax = names.Number(BattleNames.Stat, "HP_MAX");
    public readonly int Level = names.Number(BattleNames.Stat, "LV");
    public readonly int Speed = names.Number(BattleNames.Stat, "F_MOVE_SPEED");
    public readonly int AttackSpeed = names.Number(BattleNames.Stat, "ATT_SPEED");
    public readonly int CriticalDamage = names.Number(BattleNames.Stat, "CRI_DMG");
    public readonly int Boss = names.Number(BattleNames.Stat, "B_MON");
    public readonly int Elite = names.Number(BattleNames.Stat, "E_MON");
}
