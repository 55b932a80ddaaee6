using System.Text.Json.Serialization;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>What a hero has learned: talents, skill levels and variants, the awakening stone, and seals.</summary>
[Saved("growth")]
public sealed class Growth : HeroState
{
    // The battle power that one skill level adds.
    const int PowerOfSkillLevel = 12;

    /// <summary>The active talent page, starting at 1.</summary>
    public int TalentPage { get; set; } = 1;
    public List<TakenTalent> Talents { get; } = [];

    /// <summary>The levels of the hero's skills, by SKILL_GROUP.</summary>
    public Dictionary<int, int> SkillLevels { get; set; } = [];

    /// <summary>The talents whose skill variants are selected.</summary>
    public HashSet<int> Variants { get; set; } = [];

    public int StoneLevel { get; set; }
    public int StoneExp { get; set; }

    /// <summary>How many points the player has put into each stat of the awakening stone, by the stat's
    /// AWAKENING_IDX.</summary>
    public Dictionary<int, int> Stones { get; set; } = [];

    /// <summary>The level of each of the hero's seals, which are passive skills, by UNIQ_PASSIVE_IDX.</summary>
    public Dictionary<int, int> Seals { get; set; } = [];
    public int WornSeal { get; set; }

    [JsonIgnore] public IEnumerable<TakenTalent> ActiveTalents => Talents.Where(talent => talent.Page == TalentPage);

    Tables Tables => Tx.Tables;

    /// <summary>How many stat points the player can spend at the awakening stone's current level, including those
    /// already spent.</summary>
    public int StonePoints => Tables.Number("AW_STONE_FIRST_OPEN_STAT_COUNT")
        + StoneLevel * Tables.Number("AW_STONE_LEVEL_UP_STAT_COUNT");

    public bool IsStoneFull => StepOfStone() == null;

    /// <summary>Adds experience to the awakening stone, which gets the hero's experience once the hero has reached the
    /// maximum level.</summary>
    public void FeedStone(long exp)
    {
        var total = StoneExp + exp;
        for (; StepOfStone() is { } step && total >= step; StoneLevel++)
            total -= step;
        StoneExp = StepOfStone() == null ? 0 : (int)total;
    }

    // Returns the experience needed for the awakening stone's next level, or null at the last level.
    int? StepOfStone() => Tables.Where((LevelExp row) => row.LVEXP_KEY, "AW_STONE")
        .FirstOrDefault(row => row.LEVEL == StoneLevel)?.EXP;

    public UniquePassive? RowOfSeal(int seal, int level) => Tables.Where((UniquePassive row) => row.UNIQ_PASSIVE_IDX, seal)
        .FirstOrDefault(row => row.LEVEL == level);

    int WornBuff => RowOfSeal(WornSeal, Seals.GetValueOrDefault(WornSeal))?.BUFF_IDX ?? 0;

    // --- The battle power that a hero gains from skill levels, the awakening stone and talents

    public int SkillPower => SkillLevels.Values.Sum() * PowerOfSkillLevel;
    public int StonePower => Stones.Sum(stone => (Tables.Find<AwStone>(stone.Key)?.POWER ?? 0) * stone.Value);

    public int TalentPower(Hero hero)
        => ActiveTalents.Sum(talent => TalentCalls.TierOf(Tables, hero, talent.Idx)?.POWER * talent.Level ?? 0);

    public static int Power(Player player, Hero hero)
    {
        var growth = player.Read<Growth>(hero);
        return growth.SkillPower + growth.StonePower + growth.TalentPower(hero);
    }

    // --- Effects of skill levels, talents and stones on the hero in battle

    [Answers]
    static void AddToSheet(Player player, SheetWanted wanted)
    {
        var (hero, tables) = (wanted.Hero, player.Tx.Tables);
        var growth = player.Read<Growth>(hero);
        foreach (var talent in growth.ActiveTalents)
            if (tables.Find<Talent>(talent.Idx) is { } row)
                wanted.Sums.Add(row.TALENT_STAT_IDX, talent.Level);
        foreach (var (idx, points) in growth.Stones)
            if (tables.Find<AwStone>(idx) is { } stone)
                wanted.Sums.Add(stone.STAT_IDX, points * stone.VALUE);
        foreach (var skill in tables.Where((HeroSkill row) => row.HERO_IDX, hero.HeroIdx))
            wanted.SkillLevels[skill.SKILL_IDX] = growth.SkillLevels.GetValueOrDefault(skill.SKILL_GROUP);
        wanted.Talents.UnionWith(growth.Variants);
        var seal = growth.WornBuff;
        wanted.Changes.Add(sheet => sheet with { Seal = seal });
    }
}

public readonly record struct TakenTalent(int Page, int Idx, int Level);
