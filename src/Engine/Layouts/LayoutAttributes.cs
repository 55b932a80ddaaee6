namespace Larkfield.Engine;

/// <summary>Marks a plain class whose public fields a layout can set inside a component; copies of the component get
/// copies of it.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = true)]
public sealed class LayoutDataAttribute : Attribute;

/// <summary>Marks a non-public field that copies take over: what stands behind a property that layouts set. Automatic
/// properties need none.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class KeptAttribute : Attribute;

/// <summary>Marks a public field that neither layouts set nor copies take over: the running state of one instance.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StateAttribute : Attribute;
