namespace Larkfield.LocalWorld;

/// <summary>A message to a client that it hasn't asked for. The meaning of the values depends on the type.</summary>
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

    /// <summary>The target of the link with which `StringValue` begins, such as USER_10001 in
    /// "[url=USER_10001]name[/url]"; null without a link.</summary>
    internal string? Link => StringValue is { } text && text.StartsWith("[url=", StringComparison.Ordinal)
        && text.IndexOf(']') is > 0 and var end ? text[5..end] : null;
}
