using System.Globalization;

namespace Larkfield;

/// <summary>The URLs of the content server, which provides files, and of the info server, which answers form
/// posts.</summary>
public static class UrlManager
{
    public const string URL_FORMAT_SERVER_INFO_CONF = "{0}/conf/{1}/{2}/{3}/server_info.conf?{4}",
        URL_FORMAT_CLIENT_INFO = "{0}/info/getclientinfo",
        URL_FORMAT_LAST_LOGIN_USER = "{0}/info/getlastloginuser",
        URL_FORMAT_PRE_LOGIN = "{0}/info/prelogin",
        URL_FORMAT_GET_USER_SEQ = "{0}/info/getuserseq",
        URL_FORMAT_GET_PROXY_SERVER = "{0}/info/getproxyserver",
        URL_FORMAT_CHECK_USER_NAME = "{0}/info/checkusername",
        URL_FORMAT_RESOURCE_SQLITE = "{0}/{1}/{2}";

    /// <summary>The URLs of the known content servers. The game uses only the release server. Set when the program
    /// starts.</summary>
    public static string URL_DEV_SERVER { get; set; } = "http://127.0.0.1/content";
    public static string URL_RELEASE_SERVER => VLAssetBundleManager.DefaultBaseURL;
    public static string URL_QA_SERVER => URL_RELEASE_SERVER;

    internal static bool IsServerOnThisMachine
        => Uri.TryCreate(URL_RELEASE_SERVER, UriKind.Absolute, out var address) && address.IsLoopback;

    /// <summary>Names the address at which no world has answered, because the player may have mistyped it.</summary>
    internal static string NoWorldFound => rk.Texts.Fill("{0}에서 월드를 찾지 못했습니다.",
        Uri.TryCreate(URL_RELEASE_SERVER, UriKind.Absolute, out var address) ? address.Authority : URL_RELEASE_SERVER);

    /// <summary>Returns the URL of the server-information file. The time stamp at its end prevents cached
    /// replies.</summary>
    public static string GetURLServiceInfoConf(string buildType, string market, string version)
        => Make(URL_FORMAT_SERVER_INFO_CONF, URL_RELEASE_SERVER, market, buildType, version,
            Math.Round((Clock.Now.DateTime - DateTime.UnixEpoch).TotalSeconds).ToString("0", CultureInfo.InvariantCulture));

    static string Make(string format, params ReadOnlySpan<object?> parts)
        => string.Format(CultureInfo.InvariantCulture, format, parts);

    /// <summary>Adds "http://" to a server's address if it has no scheme.</summary>
    public static string checkPre(string addr) => addr.StartsWith("http", StringComparison.Ordinal) ? addr : "http://" + addr;

    public static string GetURLClientInfo(string addr) => Make(URL_FORMAT_CLIENT_INFO, checkPre(addr));
    public static string GetURLLastLoginUser(string addr) => Make(URL_FORMAT_LAST_LOGIN_USER, checkPre(addr));
    public static string GetURLPreLogin(string addr) => Make(URL_FORMAT_PRE_LOGIN, checkPre(addr));
    public static string GetURLGetUserSeq(string addr) => Make(URL_FORMAT_GET_USER_SEQ, checkPre(addr));
    public static string GetURLGetProxyServer(string addr) => Make(URL_FORMAT_GET_PROXY_SERVER, checkPre(addr));
    public static string GetURLCheckUserName(string addr) => Make(URL_FORMAT_CHECK_USER_NAME, checkPre(addr));

    public static string GetURLResourceSQLite(string fileName, bool isRelease)
    {
        var url = Make(URL_FORMAT_RESOURCE_SQLITE, URL_RELEASE_SERVER, "resource", fileName);
        Log.Info("GetURLResourceSQLite: " + url);
        return url;
    }
}
