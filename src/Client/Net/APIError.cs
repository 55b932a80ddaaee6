namespace Larkfield;

/// <summary>What went wrong with a server call; absent when nothing did.</summary>
public class APIError
{
    /// <summary>The `ErrorType` of failures that the client itself has found.</summary>
    public const int ClientFailure = 100;

    public int ErrorType;
    public int ErrorCode;
    public string? ErrorMsg;
}
