namespace Larkfield.LocalWorld;

/// <summary>What the server tells a client unasked. What the values mean depends on the type.</summary>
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

    /// <summary>Where the link leads that `StringValue` begins with: "[url=USER_10001]name[/url]". Null without one.</summary>
    internal string? Link => StringValue is { } text && text.StartsWith("[url=", StringComparison.Ordinal)
        && text.IndexOf(']') is > 0 and var end ? text[5..end] : null;
}
