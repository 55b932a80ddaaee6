namespace Larkfield;

/// <summary>Gives the node for a variable name, or null when it does not know the name.</summary>
public delegate IVLExpressionNode? keyFinder_t(string name);

/// <summary>A part of a formula. Nodes never change, so formulas and threads may share them.</summary>
public interface IVLExpressionNode
{
    float Eval(keyFinder_t? finder);

    /// <summary>The node with the variables that the finder knows replaced and constant parts folded; itself when
    /// nothing changed.</summary>
    IVLExpressionNode Bind(keyFinder_t? finder);

    /// <summary>The variables that are still unbound, from left to right, each as often as it occurs.</summary>
    IEnumerable<IVLExpressionNode> getUnbound();
}

/// <summary>A node that stands for a table of entries, for LOOKUP.</summary>
public interface ILookupTable
{
    IVLExpressionNode Lookup(int index);
}

/// <summary>A formula text that can't be read.</summary>
public class VLExParseError(string message) : Exception(message);

/// <summary>Thrown when a formula can't be evaluated: it has an unknown variable or table.</summary>
public class EvalException(string message) : Exception(message);

/// <summary>
/// A formula of the game's rules: `IF(TIER>2, LEVEL*1.5, LEVEL)`, evaluated to a float.
///
/// Formulas in stored data rely on some traits that differ from other languages: comparisons, IF and the prefix "!"
/// look at the whole part of a value only; "!" tells whether a value is set; "^" groups from the left.
/// A formula with an unknown variable has the value 0.
/// </summary>
public partial class VLExpression
{
    [ThreadStatic] static OriFinder? oriFinder;

    public readonly IVLExpressionNode node;

    public VLExpression(IVLExpressionNode node) => this.node = node;
    public VLExpression(float value) => node = new CValue(value);
    public VLExpression(string text) => node = Parse(text);
    public VLExpression(string text, keyFinder_t binder) => node = Parse(text).Bind(binder);

    /// <summary>Reads a formula. `def` stands in for a missing or blank text.</summary>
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

    /// <summary>Evaluates the formula with `v` for the variable "ori", the only one known.</summary>
    public float EvalWithOri(float v)
    {
        var ori = oriFinder ??= new();
        var outer = ori.value.value;   // a live value in this formula may evaluate another one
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

    // The largest whole number not above the value; what lies outside the range gives its limit, NaN gives 0.
    static int Floor(float value) => (int)MathF.Floor(value);

    // Knows the variable "ori". There is one for each thread, so that an evaluation allocates nothing.
    sealed class OriFinder
    {
        public readonly CValue value = new(0);
        public readonly keyFinder_t finder;

        public OriFinder() => finder = name => name == "ori" ? value : null;
    }
}
