using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>Evaluates formulas from the settings and tables. Each formula is parsed only once.</summary>
public static class Formulas
{
    static readonly ConcurrentDictionary<string, VLExpression> parsed = new();

    /// <summary>Returns the formula's value as an integer. Returns 0 if the formula is missing or uses an unknown
    /// variable.</summary>
    public static int Value(string? formula, params (string Name, float Value)[] variables)
        => string.IsNullOrEmpty(formula) ? 0 : parsed.GetOrAdd(formula, static text => new(text)).EvalToInt(name =>
        {
            foreach (var (known, value) in variables)
                if (known == name)
                    return VLExpression.BindConstant(value);
            return null;
        });
}
