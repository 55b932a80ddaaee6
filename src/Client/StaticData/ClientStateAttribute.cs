namespace Larkfield;

/// <summary>Marks a public field of a record that is no column of its table but the client's own state.
/// (A reply that carries a key of its name still fills it, as it does any public field.)</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ClientStateAttribute : Attribute;
