using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// What makes a stage a mode: which monsters come when, and how it ends. S_STAGE names it in RULES.
public abstract class RuleSet(Field field)
{
    /// A new mode adds its line.
    public static readonly IReadOnlyDictionary<string, Func<Field, RuleSet>> All = new Dictionary<string, Func<Field, RuleSet>>
    {
        ["Open"] = field => new OpenRules(field),
        ["Steps"] = field => new StepRules(field),
    };

    protected Field Field { get; } = field;

    internal static RuleSet Make(Field field) => All.GetValueOrDefault(field.Stage.Own.RULES, All["Open"])(field);

    /// Lets a match begin, when all its players have said that they are ready.
    public virtual void Start() { }

    protected internal virtual void Step() { }

    /// A hero's client has loaded the level.
    protected internal virtual void OnLoaded(HeroUnit hero) { }

    protected internal virtual void OnDeath(Unit unit, Unit? killer) { }

    /// Where a hero that the server plays should go when it sees no foe. Null lets it stay with the others.
    protected internal virtual Vector3? GoalOf(HeroUnit hero)
        => Field.Units.FirstOrDefault(unit => unit is MonsterUnit && hero.CanAttack(unit))?.Position;
}
