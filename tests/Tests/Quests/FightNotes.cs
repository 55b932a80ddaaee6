using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Records how long the hero needs for each kind of monster, and which monsters defeat the hero. Used for
/// balancing.</summary>
sealed class FightNotes
{
    readonly Dictionary<MonsterUnit, double> begun = [];
    readonly Dictionary<(int Mob, string Name), List<double>> lasted = [];
    readonly List<string> deaths = [];
    bool wasAlive = true;

    /// <summary>Records the hero's deaths and the lengths of fights. Call it after each step of the world.</summary>
    public void Watch(HeroUnit? hero)
    {
        if (hero is not { IsInField: true })
            return;
        if (wasAlive && hero.Hp == 0)
            deaths.Add(string.Join('+', hero.Field.Units.OfType<MonsterUnit>()
                .Where(foe => foe.Hp > 0 && foe.Target == hero).Select(foe => foe.Kind.Row.MOB_NAME).Distinct()));
        wasAlive = hero.Hp > 0;
        foreach (var foe in hero.Field.Units.OfType<MonsterUnit>())
            if (foe.Hp == 0 && begun.Remove(foe, out var since))
            {
                var kind = (foe.Kind.Row.MOB_IDX, foe.Kind.Row.MOB_NAME ?? "");
                lasted.TryAdd(kind, []);
                lasted[kind].Add((hero.Field.Now - since) / 1000);
            }
            // Count only monsters that the hero is attacking, because other players hunt here, too.
            else if (foe.Hp > 0 && foe.Hp < foe.HpMax && hero.Target == foe)
                begun.TryAdd(foe, hero.Field.Now);
    }

    /// <summary>Returns how long the hero's fights since the last call took, and who killed him.</summary>
    public string Tell()
    {
        var fights = lasted.Select(kind => $"{kind.Key.Name} {kind.Key.Mob}: {string.Join(' ', kind.Value.Select(s => $"{s:0}"))}");
        var told = $"deaths {deaths.Count}{string.Concat(deaths.Select(foes => $" ({foes})"))}; {string.Join(", ", fights)}";
        lasted.Clear();
        begun.Clear();
        deaths.Clear();
        return told;
    }
}
