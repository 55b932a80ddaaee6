namespace Larkfield.LocalWorld.Battle;

/// <summary>All that a field knows of a player's hero. `BattleOrders` makes a new one whenever any of it
/// changes.</summary>
public sealed record HeroSheet(long UserSeq, string Name, int HeroIdx, int Level, long[] Stats, IReadOnlyList<SheetSkill> Skills)
{
    public long HeroSeq { get; init; }
    public int[] Gear { get; init; } = [];

    /// <summary>The mount that the hero gets on when it asks to; 0 is none.</summary>
    public int Ride { get; init; }
    public int Pet { get; init; }
    public int Title { get; init; }

    /// <summary>The buff that the worn seal gives for good; 0 is none.</summary>
    public int Seal { get; init; }

    /// <summary>Buffs that last for a while wherever the hero is.</summary>
    public Boon[] Boons { get; init; } = [];
    public long GuildSeq { get; init; }
    public string GuildName { get; init; } = "";
    public int GuildEmblem { get; init; }
    public int PartyId { get; init; }

    /// <summary>The player's open quest steps. Some monsters are only in the field while a hero there has their
    /// step.</summary>
    public HashSet<(int Quest, int Order)> QuestSteps { get; init; } = [];

    /// <summary>The sheet of a hero of this class and level. `sums` may add the stats of gear and the like, `levelOf`
    /// gives the levels of its skills (1 without it), and `talents` are the chosen ones.</summary>
    public static HeroSheet Plain(BattleContent content, long userSeq, string name, int heroIdx, int level,
        StatSums? sums = null, Func<int, int>? levelOf = null, IReadOnlySet<int>? talents = null)
    {
        var rows = content.HeroSkills[heroIdx].Where(row => content.Skills.ContainsKey(row.SKILL_IDX)).ToList();
        var chosen = rows.Where(row => row.TALENT_IDX != 0 && talents?.Contains(row.TALENT_IDX) == true).ToList();
        var skills = rows.Select(row => new SheetSkill(row.SKILL_IDX, levelOf?.Invoke(row.SKILL_IDX) ?? 1,
            IsReached(row) && (row.TALENT_IDX != 0
                ? chosen.Contains(row) : !chosen.Exists(c => c.SKILL_GROUP == row.SKILL_GROUP))));
        return new(userSeq, name, heroIdx, level,
            content.HeroStats(heroIdx, level, sums ?? content.BaseSums(heroIdx)), [.. skills]);

        bool IsReached(rk.HeroSkill row) => new VLExpression(row.OPEN_CONDITION, 1)
            .EvalTrue(variable => variable == "LV" ? VLExpression.BindConstant(level) : null);
    }
}

/// <summary>A buff that ends at a moment of the world's clock, in Unix seconds.</summary>
public readonly record struct Boon(int BuffIdx, long Until);

/// <summary>Every skill of the class has a slot; one that is locked, or replaced by a talent, is closed.</summary>
public readonly record struct SheetSkill(int SkillIdx, int Level, bool IsOpen);

/// <summary>Where and how a hero comes into a field.</summary>
public sealed record Arrival(Spot Spot, uint Camp = 1)
{
    /// <summary>From 0 to 1. With 0 the hero arrives dead.</summary>
    public float Health { get; init; } = 1;

    /// <summary>Milliseconds that each slot still has to cool down.</summary>
    public long[] Cooldowns { get; init; } = [];

    /// <summary>The unit that the hero was in this field until its client connected anew.</summary>
    public HeroUnit? Before { get; init; }

    /// <summary>The world's clock at this moment, in Unix milliseconds.</summary>
    public long Clock { get; init; }

    /// <summary>Milliseconds of revival penalty that are left.</summary>
    public long Penalty { get; init; }
}
