namespace Larkfield;

/// <summary>Returns the node for a variable name, or null for an unknown name.</summary>
public delegate IVLExpressionNode? keyFinder_t(string name);

/// <summary>A part of a formula. Nodes never change, so formulas and threads may share them.</summary>
public interface IVLExpressionNode
{
    float Eval(keyFinder_t? finder);

    /// <summary>Replaces the variables that `finder` knows and folds constant parts. Returns the same node when nothing
    /// changed.</summary>
    IVLExpressionNode Bind(keyFinder_t? finder);

    /// <summary>Returns the variables of the formula that have no value yet, from left to right.</summary>
    IEnumerable<IVLExpressionNode> getUnbound();
}

/// <summary>A table whose entries a formula reads by their index, with the function LOOKUP.</summary>
public interface ILookupTable
{
    IVLExpressionNode Lookup(int index);
}

/// <summary>A formula text that can't be read.</summary>
public class VLExParseError(string message) : Exception(message);

/// <summary>Thrown when a formula can't be evaluated: it has an unknown variable or table.</summary>
public class EvalException(string message) : Exception(message);

/// <summary>
/// A formula of the game's rules, such as `IF(TIER>2, LEVEL*1.5, LEVEL)`, evaluated to a float.
///
/// Stored formulas rely on these rules: comparisons, IF and the prefix "!" use only the integer part of a value;
/// "!" returns whether a value is not 0; "^" is left-associative. A formula with an unknown variable returns 0.
/// </summary>
public partial class VLExpression
{
    [ThreadStatic] static OriFinder? oriFinder;

    public readonly IVLExpressionNode node;

    public VLExpression(IVLExpressionNode node) => this.node = node;
    public VLExpression(float value) => node = new CValue(value);
    public VLExpression(string text) => node = Parse(text);
    public VLExpression(string text, keyFinder_t binder) => node = Parse(text).Bind(binder);

    /// <summary>Parses a formula. Uses the constant `def` when the text is missing or blank.</summary>
    public VLExpression(string? text, float def)
        => node = string.IsNullOrWhiteSpace(text) ? new CValue(def) : Parse(text.Trim());

    public static VLExpression? MakeNullable(string? text) => string.IsNullOrWhiteSpace(text) ? null : new(text);

    public static IVLExpressionNode BindConstant(float value) => new CValue(value);
    public static IVLExpressionNode BindVariable(Func<float> value) => new NodeBoundVariable(value);

    public VLExpression Bind(keyFinder_t finder) => new(node.Bind(finder));
    public VLExpression BindSingle(string key, VLExpression other) => Bind(name => name == key ? other.node : null);
    public IEnumerable<IVLExpressionNode> getUnbound() => node.getUnbound();

    public void PrintExpression() { }

    public float Eval(keyFinder_t? finder = null)
    {
        try
        {
            return node.Eval(finder);
        }
        catch (EvalException)
        {
            return 0;
        }
    }

    public float EvalToFloat(keyFinder_t? finder = null) => Eval(finder);
    public int EvalToInt(keyFinder_t? finder = null) => Floor(Eval(finder));
    public bool EvalTrue(keyFinder_t? finder = null) => EvalToInt(finder) != 0;
    public int EvalToMiliInt() => EvalToMiliInt(null);
    public int EvalToMiliInt(keyFinder_t? finder) => Floor(Eval(finder) * 1000f);
    public int EvalToIntWithOri(int v) => Floor(EvalWithOri(v));

    /// <summary>Evaluates the formula with the variable "ori" set to `v`. No other variable is known.</summary>
    public float EvalWithOri(float v)
    {
        var ori = oriFinder ??= new();
        // This formula may run inside another one that also uses "ori", so restore the other's value at the end.
        var outer = ori.value.value;
        ori.value.value = v;
        try
        {
            return Eval(ori.finder);
        }
        finally
        {
            ori.value.value = outer;
        }
    }

    // Rounds down. A value outside the range of int is clamped, and NaN becomes 0.
    static int Floor(float value) => (int)MathF.Floor(value);

    // Provides the value of "ori", the only variable in formulas that `EvalWithOri` evaluates. Each thread reuses one
    // instance.
    sealed class OriFinder
    {
        public readonly CValue value = new(0);
        public readonly keyFinder_t finder;

        public OriFinder() => finder = name => name == "ori" ? value : null;
    }
}
