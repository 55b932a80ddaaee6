namespace Larkfield;

/// <summary>The error of a server call. Callbacks get null instead if the call succeeded.</summary>
public class APIError
{
    /// <summary>The `ErrorType` of errors that the client itself detected.</summary>
    public const int ClientFailure = 100;

    public int ErrorType;
    public int ErrorCode;
    public string? ErrorMsg;
}
