using System.Collections;
using System.Linq.Expressions;
using System.Reflection;
using System.Text.Json;

namespace Larkfield.LocalWorld;

/// <summary>The condition of a query as SQL. Values are always parameters, never part of the text.</summary>
sealed class SqlCondition
{
    static readonly Dictionary<ExpressionType, string> Comparisons = new()
    {
        [ExpressionType.Equal] = "IS",
        [ExpressionType.NotEqual] = "IS NOT",
        [ExpressionType.LessThan] = "<",
        [ExpressionType.LessThanOrEqual] = "<=",
        [ExpressionType.GreaterThan] = ">",
        [ExpressionType.GreaterThanOrEqual] = ">=",
    };

    readonly DocumentKind kind;

    public SqlCondition(DocumentKind kind, LambdaExpression condition)
    {
        this.kind = kind;
        Text = Translate(condition.Body);
    }

    public string Text { get; }
    public List<object?> Values { get; } = [];

    public static string Column(DocumentKind kind, LambdaExpression member)
        => kind.Column((MemberIn(member.Body) ?? throw Unsupported(member)).Member.Name);

    string Translate(Expression node) => node switch
    {
        BinaryExpression { NodeType: ExpressionType.AndAlso } and => $"({Translate(and.Left)} AND {Translate(and.Right)})",
        BinaryExpression { NodeType: ExpressionType.OrElse } or => $"({Translate(or.Left)} OR {Translate(or.Right)})",
        BinaryExpression pair when Comparisons.TryGetValue(pair.NodeType, out var comparison)
            => $"{Operand(pair.Left, pair.Right)} {comparison} {Operand(pair.Right, pair.Left)}",
        UnaryExpression { NodeType: ExpressionType.Not } not
            => MemberIn(not.Operand) is { } flag ? $"{Column(flag)} IS 0" : $"NOT ({Translate(not.Operand)})",
        MethodCallExpression { Method.Name: nameof(string.Contains) } call => Contains(call),
        _ => MemberIn(node) is { } flag ? $"{Column(flag)} IS 1" : throw Unsupported(node),
    };

    string Operand(Expression node, Expression other)
    {
        if (MemberIn(node) is { } member)
            return Column(member);
        Values.Add(AsStored(Evaluate(node), MemberIn(other)?.Type));
        return "?";
    }

    string Contains(MethodCallExpression call)
    {
        var (whole, part) = call.Object == null ? (call.Arguments[0], call.Arguments[1]) : (call.Object, call.Arguments[0]);
        if (whole.Type == typeof(string))
            return $"instr({Operand(whole, part)}, {Operand(part, whole)}) > 0";
        // For an array, the compiler adds a conversion to a span. Take the array out of it.
        if (whole is MethodCallExpression { Method.Name: "op_Implicit" } toSpan)
            whole = toSpan.Arguments[0];
        var member = MemberIn(part) ?? throw Unsupported(call);
        var values = ((IEnumerable)Evaluate(whole)!).Cast<object>().Select(value => AsStored(value, member.Type));
        Values.Add(JsonSerializer.Serialize(values));
        return $"{Column(member)} IN (SELECT value FROM json_each(?))";
    }

    string Column(MemberExpression member) => kind.Column(member.Member.Name);

    // Returns the entity's member that an expression reads, or null for any other expression.
    static MemberExpression? MemberIn(Expression node) => node switch
    {
        UnaryExpression { NodeType: ExpressionType.Convert } widened => MemberIn(widened.Operand),
        MemberExpression { Expression: ParameterExpression } member => member,
        _ => null,
    };

    // Converts a value to the form in which it is saved. Enums are saved by name, but expressions contain their
    // numbers.
    static object? AsStored(object? value, Type? type)
        => value != null && type != null && (Nullable.GetUnderlyingType(type) ?? type) is { IsEnum: true } names
            ? Enum.ToObject(names, value).ToString()
            : value;

    // Evaluates an expression. Constants and captured variables, which are the usual cases, don't need to be compiled.
    static object? Evaluate(Expression? node)
    {
        switch (node)
        {
            case null:
                return null;
            case ConstantExpression constant:
                return constant.Value;
            case MemberExpression { Member: FieldInfo field } member:
                return field.GetValue(Evaluate(member.Expression));
            case MemberExpression { Member: PropertyInfo property } member:
                return property.GetValue(Evaluate(member.Expression));
            case ParameterExpression:
                throw Unsupported(node);
            default:
                var boxed = Expression.Convert(node, typeof(object));
                return Expression.Lambda<Func<object?>>(boxed).Compile(preferInterpretation: true)();
        }
    }

    static NotSupportedException Unsupported(Expression node)
        => new($"A query can't use {node}: it compares saved members of the entity itself with values.");
}
