namespace Larkfield;

/// <summary>Marks a type that this program never uses, neither in its code nor in its content. Layouts, scripts and
/// programs written for other servers may name it, so it stays.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface)]
sealed class UnusedHereAttribute : Attribute;
