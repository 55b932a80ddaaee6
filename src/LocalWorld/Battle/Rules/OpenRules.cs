namespace Larkfield.LocalWorld.Battle;

/// Towns and open fields: all monsters are there from the start and come back by their rows, and nothing ends.
sealed class OpenRules : RuleSet
{
    public OpenRules(Field field) : base(field)
    {
        foreach (var spawn in field.Spawns.All.Where(spawn => !spawn.IsFieldBoss))
            field.Spawns.Call(spawn);
    }
}
