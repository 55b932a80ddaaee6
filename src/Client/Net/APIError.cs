namespace Larkfield;

/// What went wrong with a server call; absent when nothing did.
public class APIError
{
    /// The `ErrorType` of failures that the client itself has found.
    public const int ClientFailure = 100;

    public int ErrorType;
    public int ErrorCode;
    public string? ErrorMsg;
}
