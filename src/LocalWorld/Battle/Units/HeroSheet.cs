namespace Larkfield.LocalWorld.Battle;

/// <summary>All data of a player's hero that a field needs. `BattleOrders` creates a new sheet whenever something
/// changes.</summary>
public sealed record HeroSheet(long UserSeq, string Name, int HeroIdx, int Level, long[] Stats, IReadOnlyList<SheetSkill> Skills)
{
    public long HeroSeq { get; init; }
    public int[] Gear { get; init; } = [];

    /// <summary>The mount that the hero uses when the player mounts, or 0 for none.</summary>
    public int Ride { get; init; }
    public int Pet { get; init; }
    public int Title { get; init; }

    /// <summary>The index of the permanent buff that the equipped seal gives, or 0 for none.</summary>
    public int Seal { get; init; }

    /// <summary>Temporary buffs that apply in every field.</summary>
    public Boon[] Boons { get; init; } = [];
    public long GuildSeq { get; init; }
    public string GuildName { get; init; } = "";
    public int GuildEmblem { get; init; }
    public int PartyId { get; init; }

    /// <summary>The player's open quest steps. Some monsters appear only while a hero with a certain quest step is in
    /// the field.</summary>
    public HashSet<(int Quest, int Order)> QuestSteps { get; init; } = [];

    /// <summary>The kinds of monsters (MOB_IDX) that the player must still defeat for his quests.</summary>
    public HashSet<int> Prey { get; init; } = [];

    /// <summary>Creates the data that a battle needs about a hero. Without `sums`, the hero has only the base stats of
    /// the class. Without `levelOf`, all skills have level 1.</summary>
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

/// <summary>A temporary buff. `Until` is in Unix seconds.</summary>
public readonly record struct Boon(int BuffIdx, long Until);

/// <summary>A skill of the hero's class. `IsOpen` is false if the skill is locked or replaced by a talent.</summary>
public readonly record struct SheetSkill(int SkillIdx, int Level, bool IsOpen);

/// <summary>Where a hero enters a field, and with which health, cooldowns and debuff.</summary>
public sealed record Arrival(Spot Spot, uint Camp = 1)
{
    /// <summary>The hero's health as a fraction from 0 to 1. With 0, the hero arrives dead.</summary>
    public float Health { get; init; } = 1;

    /// <summary>The remaining cooldown of each skill slot, in milliseconds.</summary>
    public long[] Cooldowns { get; init; } = [];

    /// <summary>The hero's previous unit in this field, if the client has reconnected.</summary>
    public HeroUnit? Before { get; init; }

    /// <summary>The current time of the world's clock, in Unix milliseconds.</summary>
    public long Clock { get; init; }

    /// <summary>The remaining time of the debuff that a hero has after a revival, in milliseconds.</summary>
    public long Penalty { get; init; }
}
