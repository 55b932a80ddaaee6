using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>How long each kind of monster stood once the hero had turned to it, and before whom he fell: for tuning.</summary>
sealed class FightNotes
{
    readonly Dictionary<MonsterUnit, double> begun = [];
    readonly Dictionary<(int Mob, string Name), List<double>> lasted = [];
    readonly List<string> deaths = [];
    bool wasAlive = true;

    /// <summary>To be called after each step of the world.</summary>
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
            else if (foe.Hp > 0 && foe.Hp < foe.HpMax && hero.Target == foe)   // neighbours hunt, too
                begun.TryAdd(foe, hero.Field.Now);
    }

    /// <summary>What has happened since the last call.</summary>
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
