namespace Larkfield.Engine;

/// <summary>Marks a plain class whose public fields can be set in a layout, as part of a component. Copying the
/// component also copies this object.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = true)]
public sealed class LayoutDataAttribute : Attribute;

/// <summary>Marks a private field that must be copied together with its component, because it stores a property that
/// layouts set. Auto-properties don't need this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class KeptAttribute : Attribute;

/// <summary>Marks a public field that contains only run-time state. Layouts can't set it, and copies of the component
/// don't get its value.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StateAttribute : Attribute;
