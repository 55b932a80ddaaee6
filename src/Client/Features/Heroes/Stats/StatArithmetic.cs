namespace Larkfield;

/// <summary>
/// Calculates a hero's stats from formulas such as "LV*2+10". It has no state and reads no provider, so that the hero
/// screens and the server get the same numbers. `idOf` returns the id of the stat with a name, or 0 if there is none.
///
/// If a formula can't be parsed, names an unknown stat or depends on itself, its result is 0.
/// </summary>
public static class StatArithmetic
{
    const string Level = "LV";

    /// <summary>Calculates all stats of a hero and returns them by id. Stats without a value are 0.</summary>
    public static Dictionary<int, int> Compute(StatSums sums, int level, Func<string, int> idOf,
        IEnumerable<rk.FormulaDef> derived, IEnumerable<rk.StatDef> defined)
    {
        var stats = new Dictionary<int, int>();
        foreach (var stat in sums.Stats)
            stats[stat] = EvaluateSum(stat, sums, level, idOf, [], []) ?? 0;
        foreach (var row in derived.OrderBy(row => row.PRIORITY))
            Derive(row.STAT ?? "", stats, level, idOf);
        foreach (var row in defined)
            stats.TryAdd(row.STAT_IDX, 0);
        return stats;
    }

    /// <summary>Returns the maximum health of a hero: the result of his class's formula, plus the health in `stats`.
    /// `stats` must also contain the values that the formula uses, such as "LV".</summary>
    public static int HpMax(rk.HeroStat? row, IReadOnlyDictionary<int, int> stats, Func<string, int> idOf)
    {
        if (row is null or { HERO_IDX: 0 } || idOf("HP_MAX") is not (var hpMax and not 0))
            return 0;
        var formula = row.StatInfo?.GetValueOrDefault(hpMax);
        var own = formula == null
            ? 0 : Evaluate(formula, name => idOf(name) is var id and not 0 ? stats.GetValueOrDefault(id) : 0);
        return own + stats.GetValueOrDefault(hpMax);
    }

    /// <summary>Evaluates a formula, rounded down. A name for which `valueOf` has no value makes the result
    /// 0.</summary>
    public static int Evaluate(string formula, Func<string, float?> valueOf)
    {
        try
        {
            return new VLExpression(formula, name => valueOf(name) is { } value ? VLExpression.BindConstant(value) : null)
                .EvalToInt();
        }
        catch (VLExParseError error)
        {
            Log.Error($"The stat formula \"{formula}\" can't be read: {error.Message}");
            return 0;
        }
    }

    // Evaluates the sum collected for a stat, such as "LV*2+10". Returns null if there is none, or if the stat is
    // already being evaluated (`open`). In the second case, the stat depends on itself and is added to `circular`.
    static int? EvaluateSum(int stat, StatSums sums, int level, Func<string, int> idOf, HashSet<int> open, HashSet<int> circular)
    {
        if (sums.TextOf(stat) is not { } text)
            return null;
        if (!open.Add(stat))
        {
            if (circular.Add(stat))
                Log.Error($"The formula of stat {stat} depends on itself: {text}");
            return null;
        }
        var value = Evaluate(text, name => name == Level ? level
            : idOf(name) is var other and not 0 ? EvaluateSum(other, sums, level, idOf, open, circular) : null);
        open.Remove(stat);
        return circular.Contains(stat) ? 0 : value;
    }

    // Calculates one stat from the others, by a rule of the form "NAME=EXPRESSION".
    static void Derive(string rule, Dictionary<int, int> stats, int level, Func<string, int> idOf)
    {
        var equals = rule.IndexOf('=');
        if (equals < 0)
        {
            Log.Error($"The derived stat \"{rule}\" has no \"=\".");
            return;
        }
        if (idOf(rule[..equals].Replace(" ", "")) is var target and not 0)
            stats[target] = Evaluate(rule[(equals + 1)..], name => name == Level ? level
                : idOf(name) is var id and not 0 ? stats.GetValueOrDefault(id) : null);
    }
}
