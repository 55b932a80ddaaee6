namespace Larkfield;

/// Marks a public field of a record that is the client's own state: no table column and no reply key fills it.
[AttributeUsage(AttributeTargets.Field)]
public sealed class ClientStateAttribute : Attribute;
