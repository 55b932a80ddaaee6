namespace Larkfield.Engine;

/// <summary>Marks a plain class whose public fields a layout can set inside a component; copies of the component get
/// copies of it.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = true)]
public sealed class LayoutDataAttribute : Attribute;

/// <summary>Marks a private field that copies of a component take over, because a property that layouts set rests on
/// it. Automatic properties need no mark.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class KeptAttribute : Attribute;

/// <summary>Marks a public field that neither layouts set nor copies take over: the running state of one
/// instance.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StateAttribute : Attribute;
