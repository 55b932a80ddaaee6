namespace Larkfield;

/// What went wrong with a server call; absent when nothing did.
public class APIError
{
    public int ErrorType;
    public int ErrorCode;
    public string? ErrorMsg;
}
