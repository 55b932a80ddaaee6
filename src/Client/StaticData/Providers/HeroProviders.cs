namespace Larkfield;

/// <summary>The hero classes.</summary>
public class HeroProvider() : DataProviderDicInt<rk.Hero>(row => row.HERO_IDX)
{
    static readonly string[] s_drawingParts = ["WEAPON", "BODY", "HAND", "LEG"];

    public override string RESOURCE_NAME => "HERO";

    public override void ThreadInit()
    {
        base.ThreadInit();
        UnitAnimLoader.InitHeroHash(list);
    }

    /// <summary>Returns the visible parts of a hero's model. Don't change the array.</summary>
    public static string[] getDrawingParts() => s_drawingParts;

    /// <summary>Returns the default item for a part of the model, which a hero without equipment wears there.</summary>
    public int getDefaultItem(int hero_idx, string? part) => (part, getInfo(hero_idx)) switch
    {
        ("WEAPON", { } hero) => hero.DEFAULT_WEAPON_IDX,
        ("BODY", { } hero) => hero.DEFAULT_BODY_IDX,
        ("HAND", { } hero) => hero.DEFAULT_HAND_IDX,
        ("LEG", { } hero) => hero.DEFAULT_LEG_IDX,
        _ => 0,
    };
}

/// <summary>Stat formulas of heroes and monsters.</summary>
public class HeroStatProvider() : DataProviderDicIntPK<rk.HeroStat>("HERO_IDX")
{
    public override string RESOURCE_NAME => "HERO_STAT";
}

/// <summary>Hero skills. A skill group contains a skill and its variants.</summary>
public class HeroSkillProvider() : DataProviderDicIntPK<rk.HeroSkill>("SKILL_IDX")
{
    int last_hero_idx;
    List<rk.HeroSkill>? last_skill_list;

    public override string RESOURCE_NAME => "HERO_SKILL";

    /// <summary>Returns the skills of a hero. Don't change the list, because it is cached until another hero is
    /// requested.</summary>
    public List<rk.HeroSkill>? getListByHero(int hero_idx)
    {
        if (hero_idx != last_hero_idx)
            (last_hero_idx, last_skill_list) = (hero_idx, GetRows("HERO_IDX = ?", hero_idx));
        return last_skill_list;
    }

    public List<rk.HeroSkill> getNonTalentedSkillList(int hero_idx)
        => GetRows("HERO_IDX = ? AND TALENT_IDX = 0 ORDER BY SKILL_GROUP", hero_idx);
    public rk.HeroSkill? getNonTalentedSkill(int hero_idx, int skill_group)
        => GetOneRow("HERO_IDX = ? AND SKILL_GROUP = ? AND TALENT_IDX = 0", hero_idx, skill_group);
    public List<rk.HeroSkill> getTalentedListBySkillGroup(int hero_idx, int skill_group)
        => GetRows("HERO_IDX = ? AND SKILL_GROUP = ? AND TALENT_IDX > 0", hero_idx, skill_group);

    /// <summary>The skills that the hero learns at a level.</summary>
    public List<rk.HeroSkill> getNewSkillList(int hero_idx, int level)
        => GetRows("HERO_IDX = ? AND LOCKED_STRING = ? ORDER BY SKILL_GROUP", hero_idx, level);
}

/// <summary>The talents of all heroes.</summary>
public class TalentProvider() : DataProviderDicIntPK<rk.Talent>("TALENT_IDX")
{
    HashSet<int> talentIdxes = [];

    public override string RESOURCE_NAME => "TALENT";

    public override void ThreadInit() => talentIdxes = [.. FastQueryInts("SELECT TALENT_IDX FROM TALENT")];

    public static bool IsNullOrEmpty(rk.Talent? row) => row is null or { TALENT_IDX: 0 };
    public static rk.Talent GetEmptyIfNull(rk.Talent? row) => IsNullOrEmpty(row) ? EMPTY : row!;

    public bool IsExists(int talent_idx) => talentIdxes.Contains(talent_idx);
    public List<rk.Talent> getTalentList(IEnumerable<int>? talent_idx_list)
        => this.GetRowsIn("TALENT_IDX", talent_idx_list ?? []);

    /// <summary>Returns all talents that the tiers of the hero's talent tree offer.</summary>
    public List<rk.Talent> getTalentByHeroIdx(int hero_idx)
    {
        static string Choice(int n) => $"TALENT_IDX IN (SELECT TALENT{n}_IDX FROM TALENT_CONDITION WHERE HERO_IDX = ?)";
        return GetRows($"{Choice(1)} OR {Choice(2)} OR {Choice(3)}", hero_idx, hero_idx, hero_idx);
    }
}

/// <summary>Tiers of the heroes' talent trees, each with three talents to choose from.</summary>
public class TalentConditionProvider : DataProvider<rk.TalentCondition>
{
    readonly Dictionary<PairKey<int, int>, rk.TalentCondition> dic = [];   // The talent tiers by hero class and level.
    readonly Dictionary<int, List<rk.TalentCondition>> dicByHeroIdx = [];
    readonly Dictionary<int, int> dicByLevelIdx = [];
    readonly Dictionary<int, Dictionary<int, rk.TalentCondition>> dicTalent = [];

    public override string RESOURCE_NAME => "TALENT_CONDITION";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
        {
            dic[PairKey.N(row.HERO_IDX, row.LEVEL)] = row;
            dicByLevelIdx.TryAdd(row.LEVEL_IDX, row.LEVEL);
            VLUtil.AddDicList(dicByHeroIdx, row.HERO_IDX, row);
            foreach (var talent in (ReadOnlySpan<int>)[row.TALENT1_IDX, row.TALENT2_IDX, row.TALENT3_IDX])
                VLUtil.AddDicDic(dicTalent, row.HERO_IDX, talent, row);
        }
    }

    /// <summary>Finds a talent tier by the hero's index followed by the level. The key is ambiguous: "1230" can mean
    /// level 30 of hero 12 or level 230 of hero 1.</summary>
    public rk.TalentCondition? getInfo(string key) => list.FindLast(row => $"{row.HERO_IDX}{row.LEVEL}" == key);

    /// <summary>Returns the hero's talent tiers that screens may show (DP is "Y"), or null if the hero has no tiers at
    /// all.</summary>
    public List<rk.TalentCondition>? getListByHeroIdx(int hero_idx)
        => dicByHeroIdx.GetValueOrDefault(hero_idx)?.FindAll(row => row.DP == "Y");

    public rk.TalentCondition? getInfoByTalentIdx(int hero_idx, int talent_idx)
        => VLUtil.TryGetValueDicDic(dicTalent, hero_idx, talent_idx, out var row) ? row : null;

    /// <summary>Returns one of the hero's talent tiers. `level_idx` is the number of the tier, starting at 1, not the
    /// hero's level.</summary>
    public rk.TalentCondition? getInfoByHeroIdx_Level(int hero_idx, int level_idx)
    {
        if (hero_idx <= 0 || level_idx <= 0)
            return null;
        if (dicByLevelIdx.TryGetValue(level_idx, out var level) && dic.TryGetValue(PairKey.N(hero_idx, level), out var row))
            return row;
        Log.Error("getInfoByHeroIdx_Level has an error");
        return null;
    }
}

/// <summary>The game's buffs, from the table BUFF.</summary>
public class BuffProvider() : DataProviderDicIntPK<rk.Buff>("BUFF_IDX")
{
    Dictionary<int, int> dicBuffStat = [];

    public override string RESOURCE_NAME => "BUFF";

    public override void ThreadInit()
    {
        var stats = new Dictionary<int, int>();
        foreach (var row in Query("SELECT BUFF_IDX, STAT_IDX FROM BUFF"))
            stats[row.BUFF_IDX] = row.STAT_IDX;
        dicBuffStat = stats;
    }

    public bool IsExists(int buff_idx) => dicBuffStat.ContainsKey(buff_idx);

    /// <summary>Returns the id of the stat that the buff increases, or 0 if there is none.</summary>
    public int GetStatIdx(int buff_idx) => dicBuffStat.GetValueOrDefault(buff_idx);
}

/// <summary>Provides the names and icons of buffs for the battle screen.</summary>
public class BuffDescProvider() : DataProviderDicInt<rk.BuffDesc>(row => row.BUFF_IDX)
{
    Dictionary<int, rk.BuffDesc> dicByStatIdx = [];

    public override string RESOURCE_NAME => "BUFF_DESC";

    public override void ThreadInit()
    {
        base.ThreadInit();
        dicByStatIdx = list.IndexBy(row => row.STAT_IDX);
    }

    public rk.BuffDesc? getByStatIdx(int stat_idx) => dicByStatIdx.GetValueOrDefault(stat_idx);
}
