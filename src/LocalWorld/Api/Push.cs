namespace Larkfield.LocalWorld;

/// <summary>A message that the server sends to a client without a request. The meaning of its values depends on the
/// type.</summary>
public sealed record Push(string Type, string? Msg = null)
{
    public int IntValue { get; init; }
    public int IntValue2 { get; init; }
    public int IntValue3 { get; init; }
    public long LongValue { get; init; }
    public long LongValue2 { get; init; }
    public string? StringValue { get; init; }
    public string? StringValue2 { get; init; }
    public string? StringValue3 { get; init; }

    /// <summary>The link target at the start of `StringValue`, such as USER_10001 in "[url=USER_10001]name[/url]", or
    /// null if there is no link.</summary>
    internal string? Link => StringValue is { } text && text.StartsWith("[url=", StringComparison.Ordinal)
        && text.IndexOf(']') is > 0 and var end ? text[5..end] : null;
}
