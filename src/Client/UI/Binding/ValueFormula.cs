namespace Larkfield;

/// <summary>A formula with the variable VAL. It is parsed once and can be evaluated many times. All other variables are
/// 0. Use on the main thread only.</summary>
sealed class ValueFormula
{
    static readonly Dictionary<(string, StringComparison), ValueFormula> known = [];

    readonly VLExpression formula;
    float value;

    ValueFormula(string text, StringComparison names)
    {
        var variable = VLExpression.BindVariable(() => value);
        var nothing = VLExpression.BindConstant(0);
        formula = new VLExpression(text, name => name.Equals("VAL", names) ? variable : nothing);
    }

    public static ValueFormula Of(string text, StringComparison names)
    {
        if (!known.TryGetValue((text, names), out var formula))
            known[(text, names)] = formula = new(text, names);
        return formula;
    }

    public float Eval(float v)
    {
        value = v;
        return formula.Eval();
    }

    public int EvalToInt(float v)
    {
        value = v;
        return formula.EvalToInt();
    }
}
