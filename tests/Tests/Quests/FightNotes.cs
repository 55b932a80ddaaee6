using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// How long each kind of monster stood against the hero and his company, and how often he fell: for tuning.
sealed class FightNotes
{
    readonly Dictionary<MonsterUnit, double> begun = [];
    readonly Dictionary<(int Mob, string Name), List<double>> lasted = [];
    int deaths;
    bool wasAlive = true;

    /// To be called after each step of the world.
    public void Watch(HeroUnit? hero)
    {
        if (hero is not { IsInField: true })
            return;
        if (wasAlive && hero.Hp == 0)
            deaths++;
        wasAlive = hero.Hp > 0;
        foreach (var foe in hero.Field.Units.OfType<MonsterUnit>())
            if (foe.Hp == 0 && begun.Remove(foe, out var since))
            {
                var kind = (foe.Kind.Row.MOB_IDX, foe.Kind.Row.MOB_NAME ?? "");
                lasted.TryAdd(kind, []);
                lasted[kind].Add((hero.Field.Now - since) / 1000);
            }
            else if (foe.Hp > 0 && foe.Hp < foe.HpMax)
                begun.TryAdd(foe, hero.Field.Now);
    }

    /// What has happened since the last call.
    public string Tell()
    {
        var fights = lasted.Select(kind => $"{kind.Key.Name} {kind.Key.Mob}: {string.Join(' ', kind.Value.Select(s => $"{s:0}"))}");
        var told = $"deaths {deaths}; {string.Join(", ", fights)}";
        lasted.Clear();
        begun.Clear();
        deaths = 0;
        return told;
    }
}
