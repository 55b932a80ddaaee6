namespace HalvernS;

/// <summary>The outcome of a request to the publisher's SDK.</summary>
public sealed class Result(string? domain, int code, int detailCode, string? message)
{
    public const string HALVERNS_DOMAIN = "HALVERNS_DOMAIN", KAKAO_DOMAIN = "KAKAO_DOMAIN",
        GOOGLEPLUS_DOMAIN = "GOOGLEPLUS_DOMAIN",
        FACEBOOK_DOMAIN = "FACEBOOK_DOMAIN", NAVER_DOMAIN = "NAVER_DOMAIN", MSDK_DOMAIN = "MSDK_DOMAIN";

    // Result codes. The upper 16 bits are the category: 1 network, 2 user, 3 request, 5 linking an external account, 6
    // one-time passwords.
    public const int SUCCESS = 0;
    public const int UNKNOWN = 0x10001, SERVICE = 0x10002, NETWORK_UNAVAILABLE = 0x10003, TIMEOUT = 0x10004;
    public const int USER_CANCELED = 0x20001, INVALID_TOKEN = 0x20002;
    public const int NOT_AUTHENTICATED = 0x30001, INVALID_PARAM = 0x30002, NOT_SUPPORTED = 0x30003, PERMISSION = 0x30004,
        JSON_PARSING_FAIL = 0x30005, IN_PROGRESS = 0x30006;
    public const int CONNECT_CHANNEL_OPTION_CHANNEL_CONNECTION_MODIFIED = 0x50001,
        CONNECT_CHANNEL_OPTION_USED_CHANNELID = 0x50002,
        CONNECT_CHANNEL_OPTION_NEW_CHANNELID = 0x50003;
    public const int OTP_IS_NOT_VALID = 0x60001, OTP_WAS_EXPIRED = 0x60002, OTP_INPUT_RESTRICT = 0x60003;

    public const int PLAYERID_MOVED = -101104, DETAIL_PLAYERID_MOVED = -101104, DETAIL_USED_CHANNELID = -102101,
        DETAIL_NEW_CHANNELID = -102102,
        DETAIL_OTP_WAS_EXPIREXD = -105100, DETAIL_OTP_INPUT_RESTRICTED = -105101, DETAIL_OTP_INVALID = -105102;

    public Result() : this(null, 0, 0, null) { }
    public Result(string? domain, int code, string? message) : this(domain, code, code == SUCCESS ? 0 : -1, message) { }

    public string? Domain => domain;
    public int Code => code;
    public int DetailCode => detailCode;
    public string? Message => message;

    public bool IsSuccess() => code == SUCCESS;

    public override string ToString()
        => $"[Result] Domain({domain}), Code(0x{code:X8}),, DetailCode({detailCode}) Message({message})";
}
