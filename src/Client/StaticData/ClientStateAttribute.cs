namespace Larkfield;

/// <summary>Marks a record's public field as client state: it isn't a column of the record's table. (If a server reply
/// contains a key of the same name, the field is still filled.)</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ClientStateAttribute : Attribute;
