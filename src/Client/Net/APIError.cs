namespace Larkfield;

/// <summary>The error of a server call; null when it succeeded.</summary>
public class APIError
{
    /// <summary>The `ErrorType` of failures that the client itself has found.</summary>
    public const int ClientFailure = 100;

    public int ErrorType;
    public int ErrorCode;
    public string? ErrorMsg;
}
