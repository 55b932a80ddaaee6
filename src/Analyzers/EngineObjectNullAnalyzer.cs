using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;
namespace Larkfield.Analyzers;

/// <summary>Reports `?.`, `??`, `??=` and `is null` on engine objects: these treat a destroyed object as still
/// present.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class EngineObjectNullAnalyzer : DiagnosticAnalyzer
{
    static readonly DiagnosticDescriptor Rule = new("LF0001", "Null test on an engine object",
        "A destroyed {0} is not null: use Alive(), or OrNull() before it", "Larkfield", DiagnosticSeverity.Warning, true);
    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [Rule];

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterOperationAction(Check, OperationKind.ConditionalAccess, OperationKind.Coalesce,
            OperationKind.CoalesceAssignment, OperationKind.IsPattern);
    }

    static void Check(OperationAnalysisContext context)
    {
        var tested = context.Operation switch
        {
            IConditionalAccessOperation o => o.Operation,
            ICoalesceOperation o => o.Value,
            ICoalesceAssignmentOperation o => o.Target,
            IIsPatternOperation o when IsNull(o.Pattern) => o.Value,
            _ => null,
        };
        var type = tested?.Type;
        if (IsEngineObject(type) && !IsMadeSafe(tested!))
            context.ReportDiagnostic(Diagnostic.Create(Rule, context.Operation.Syntax.GetLocation(), type!.Name));
    }

    // Whether the value comes from OrNull(), which returns null for a destroyed object.
    static bool IsMadeSafe(IOperation operation) => operation is IInvocationOperation { TargetMethod.Name: "OrNull" }
        || operation is IConversionOperation c && IsMadeSafe(c.Operand);

    static bool IsNull(IPatternOperation p) => p is INegatedPatternOperation not ? IsNull(not.Pattern)
        : p is IConstantPatternOperation { Value.ConstantValue: { HasValue: true, Value: null } };

    static bool IsEngineObject(ITypeSymbol? t) => t is { Name: "EngineObject", ContainingNamespace.Name: "Engine" }
        || t?.BaseType is { } b && IsEngineObject(b)
        || t is ITypeParameterSymbol p && p.ConstraintTypes.Any(IsEngineObject);
}
