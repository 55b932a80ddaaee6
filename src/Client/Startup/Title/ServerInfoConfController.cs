using System.Globalization;

namespace Larkfield;

/// <summary>Downloads the server information file: the allowed client versions, maintenance, feature switches and
/// server addresses.</summary>
public class ServerInfoConfController
{
    public enum CheckServerInfoResultCode { OK, ERR_CONF, ERR_SERVER, CHECK, BUILD_UPDATE_FORCE, BUILD_UPDATE_RECOMMEND }

    static string? clientVersion;

    public static string ClientVersion => clientVersion ??= ProgramVersion.Load().model.bundleVersion;

    [ResetAt(Moment.Exit)]
    internal static void Forget() => clientVersion = null;

    /// <summary>Downloads the server information file and runs `callback` once, with null if the file is missing or
    /// unreadable. `isSetServerAddr` also stores the info server's address.</summary>
    public void GetServerInfo(Component mb, string curVersion, bool isSetServerAddr, Action<rk.ServerInfo?> callback)
    {
        var url = UrlManager.GetURLServiceInfoConf("release", "android", curVersion);
        Log.Info("[server_info.conf url] " + url);
        mb.StartRoutine(VLUtil.RequestWWW2IE(url, null, (text, error) =>
        {
            var info = string.IsNullOrEmpty(error) ? Read<rk.ServerInfo>(text) : null;
            if (isSetServerAddr && info != null)
                KeyValueStore.Set("SERVER_ADDR", info.SERVER_ADDR ?? "");
            callback(info);
        }));
    }

    /// <summary>Parses a server's JSON reply. Returns null if it can't be read as a `T`.</summary>
    internal static T? Read<T>(string? json) where T : class
    {
        T? record = null;
        if (!string.IsNullOrWhiteSpace(json))
            Guard.Run(() => record = VLJson.ToObject<T>(json));
        return record;
    }

    /// <summary>Returns whether the client must be updated, should be updated, or is new enough. Returns `ERR_CONF` if
    /// a version number is invalid.</summary>
    public static CheckServerInfoResultCode Compare(string curVersion, string? minVersion, string? maxVersion)
    {
        if (Parts(curVersion) is not { } client || Parts(minVersion) is not { } min || Parts(maxVersion) is not { } max
            || min.Length < client.Length || max.Length < client.Length)
            return CheckServerInfoResultCode.ERR_CONF;
        return IsBelow(client, min) ? CheckServerInfoResultCode.BUILD_UPDATE_FORCE
            : IsBelow(client, max) ? CheckServerInfoResultCode.BUILD_UPDATE_RECOMMEND
            : CheckServerInfoResultCode.OK;
    }

    static bool IsBelow(int[] version, int[] other) => version.AsSpan().SequenceCompareTo(other.AsSpan(0, version.Length)) < 0;

    static int[]? Parts(string? version)
    {
        var parts = (version ?? "").Split('.');
        var numbers = new int[parts.Length];
        for (var i = 0; i < parts.Length; i++)
            if (!int.TryParse(parts[i], NumberStyles.None, CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        return numbers;
    }
}
