namespace Larkfield.Engine;

/// <summary>Marks a public member that scripts can't use, though they see its class: what reaches files or the
/// program's settings.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class HiddenFromScriptsAttribute : Attribute;
