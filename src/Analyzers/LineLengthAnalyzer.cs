using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Text;
namespace Larkfield.Analyzers;

/// <summary>Refuses lines longer than `larkfield_longest_line` of .editorconfig. A line that is mostly one string is
/// exempt: a text that is cut in two can't be searched for.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class LineLengthAnalyzer : DiagnosticAnalyzer
{
    static readonly DiagnosticDescriptor Rule = new("LF0002", "Line too long",
        "This line has {0} characters: break it near 120", "Larkfield", DiagnosticSeverity.Warning, true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [Rule];

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxTreeAction(Check);
    }

    static void Check(SyntaxTreeAnalysisContext context)
    {
        var options = context.Options.AnalyzerConfigOptionsProvider.GetOptions(context.Tree);
        if (!options.TryGetValue("larkfield_longest_line", out var text) || !int.TryParse(text, out var limit))
            return;
        foreach (var line in context.Tree.GetText().Lines)
            if (line.Span.Length > limit && !IsMostlyString(context.Tree.GetRoot(), line.Span))
                context.ReportDiagnostic(Diagnostic.Create(Rule, Location.Create(context.Tree, line.Span), line.Span.Length));
    }

    static bool IsMostlyString(SyntaxNode root, TextSpan line) => root.DescendantNodes(line).Any(node
        => (node is InterpolatedStringExpressionSyntax || node.IsKind(SyntaxKind.StringLiteralExpression))
            && node.Span.Overlap(line)?.Length > line.Length / 2);
}
