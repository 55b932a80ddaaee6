namespace vw;

/// <summary>What the server tells without being asked. What the values mean depends on `Type`.</summary>
public class SessionMessage
{
    public string? Type;
    public string? Msg;
    public int IntValue;
    public int IntValue2;
    public int IntValue3;
    public long LongValue;
    public long LongValue2;
    public string? StringValue;
    public string? StringValue2;
    public string? StringValue3;
}
