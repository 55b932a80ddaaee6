namespace Larkfield;

/// <summary>Marks a type that neither the program nor `content/` uses. Layouts and scripts can name it, so it
/// stays.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Enum | AttributeTargets.Interface)]
sealed class UnusedHereAttribute : Attribute;
