using System.Collections.Concurrent;

namespace Larkfield;

/// <summary>The formulas of the settings and tables. Each text is parsed once.</summary>
public static class Formulas
{
    static readonly ConcurrentDictionary<string, VLExpression> parsed = new();

    /// <summary>The whole part of a formula's value; 0 for a missing formula and for one that names another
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
