namespace vw;

/// <summary>A message that the server sends unasked. The meaning of its values depends on `Type`.</summary>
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
