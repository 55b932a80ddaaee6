namespace Larkfield.Engine;

/// <summary>Hides a public member from scripts that can use its class. For members that access files or the program's
/// settings.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class HiddenFromScriptsAttribute : Attribute;
