using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>The values of a formula's variables during one evaluation. Each battle field reuses a single instance for
/// all its formulas.</summary>
public sealed class Scope
{
    internal readonly keyFinder_t Carrier;

    public Scope() => Carrier = FindNothing;

    public Unit Self { get; set; } = null!;
    public Unit? Target { get; set; }

    /// <summary>The skill's values at its current level. Formulas use them as V1, V2 and V3.</summary>
    public Vector3 Values { get; set; }
    public float Amount { get; set; }
    public float Defence { get; set; }

    IVLExpressionNode? FindNothing(string name) => null;
}

/// <summary>A formula of the battle tables. A stat's name refers to the acting unit, or with the prefix "t." to its
/// target. Names are resolved in the constructor, so evaluating doesn't allocate memory, and threads can share a
/// formula.</summary>
public sealed class Formula
{
    const string OfTarget = "t.";

    static readonly Dictionary<string, Func<Scope, float>> Variables = new()
    {
        ["V1"] = scope => scope.Values.X,
        ["V2"] = scope => scope.Values.Y,
        ["V3"] = scope => scope.Values.Z,
        ["LV"] = scope => scope.Self.Level,
        ["t.LV"] = scope => scope.Target?.Level ?? 0,
        ["AMOUNT"] = scope => scope.Amount,
        ["DEFENCE"] = scope => scope.Defence,
        ["LUCK"] = scope => scope.Self.Field.Chance.NextSingle(),
        ["DISTANCE"] = scope => scope.Target == null ? 0 : scope.Self.GapTo(scope.Target) * 1000,
        ["FOES"] = scope => scope.Self.CountFoesNear(),
        ["SUMMONS"] = scope => scope.Self.Summons,
        ["FIGHTING"] = scope => scope.Self.IsInBattle ? 1 : 0,
    };

    readonly VLExpression expression;

    /// <summary>Parses a formula. Throws a FormatException for a syntax error or an unknown name.</summary>
    public Formula(string text, BattleNames names)
    {
        try
        {
            expression = new(text, name => new Variable(Bind(name, names)));
        }
        catch (VLExParseError)
        {
            throw new FormatException("a formula");
        }
    }

    public float Eval(Scope scope)
    {
        var value = expression.Eval(scope.Carrier);
        return float.IsFinite(value) ? value : 0;
    }

    static Func<Scope, float> Bind(string name, BattleNames names)
    {
        if (Variables.TryGetValue(name, out var variable))
            return variable;
        var isOfTarget = name.StartsWith(OfTarget, StringComparison.Ordinal);
        var stat = names.Find(BattleNames.Stat, isOfTarget ? name[OfTarget.Length..] : name)
            ?? throw new FormatException($"a formula of known names ({name} is none)");
        return isOfTarget ? scope => scope.Target?.Stats[stat] ?? 0 : scope => scope.Self.Stats[stat];
    }

    // A variable in a formula, such as the level of the acting unit.
    sealed class Variable(Func<Scope, float> read) : IVLExpressionNode
    {
        public float Eval(keyFinder_t? finder) => read((Scope)finder!.Target!);
        public IVLExpressionNode Bind(keyFinder_t? finder) => this;
        public IEnumerable<IVLExpressionNode> getUnbound() => [];
    }
}
