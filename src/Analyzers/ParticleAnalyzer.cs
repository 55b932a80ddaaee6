using System.Collections.Immutable;
using System.Linq;
using System.Text.RegularExpressions;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
namespace Larkfield.Analyzers;

/// <summary>Reports a fixed Korean particle after an interpolated value: "{name}을" is wrong for every name that ends in
/// a vowel. `LangUtil.Fill` and `Texts.Fill` choose the correct form at run time.</summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class ParticleAnalyzer : DiagnosticAnalyzer
{
    const string Particle = """[\])>'"]*([을를이가은는과와]|으?로)(?![가-힣])""";

    static readonly Regex Leading = new("^" + Particle), BehindPlaceholder = new(@"\{\d[^{}]*\}" + Particle);

    static readonly DiagnosticDescriptor Rule = new("LF0003", "Particle that may not fit",
        "A particle behind a value fits only some values: write this text with Texts.Fill or LangUtil.Fill", "Larkfield",
        DiagnosticSeverity.Warning, true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => [Rule];

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(CheckInterpolation, SyntaxKind.InterpolatedStringExpression);
        context.RegisterSyntaxNodeAction(CheckSum, SyntaxKind.AddExpression);
        context.RegisterSyntaxNodeAction(CheckFormat, SyntaxKind.InvocationExpression);
    }

    static void CheckInterpolation(SyntaxNodeAnalysisContext context)
    {
        var parts = ((InterpolatedStringExpressionSyntax)context.Node).Contents;
        foreach (var (before, part) in parts.Zip(parts.Skip(1), (a, b) => (a, b)))
            if (before is InterpolationSyntax && part is InterpolatedStringTextSyntax text)
                Report(context, text, Leading.IsMatch(text.TextToken.ValueText));
    }

    static void CheckSum(SyntaxNodeAnalysisContext context)
    {
        var sum = (BinaryExpressionSyntax)context.Node;
        if (TextOf(sum.Right) is { } text && TextOf((sum.Left as BinaryExpressionSyntax)?.Right ?? sum.Left) == null)
            Report(context, sum.Right, Leading.IsMatch(text));
    }

    static void CheckFormat(SyntaxNodeAnalysisContext context)
    {
        var call = (InvocationExpressionSyntax)context.Node;
        if (call.Expression is MemberAccessExpressionSyntax { Name.Identifier.ValueText: "Format" })
            foreach (var literal in call.ArgumentList.DescendantNodes().OfType<LiteralExpressionSyntax>())
                Report(context, literal, TextOf(literal) is { } text && BehindPlaceholder.IsMatch(text));
    }

    static string? TextOf(ExpressionSyntax node)
        => node.IsKind(SyntaxKind.StringLiteralExpression) ? ((LiteralExpressionSyntax)node).Token.ValueText : null;

    static void Report(SyntaxNodeAnalysisContext context, SyntaxNode node, bool isFault)
    {
        if (isFault)
            context.ReportDiagnostic(Diagnostic.Create(Rule, node.GetLocation()));
    }
}
