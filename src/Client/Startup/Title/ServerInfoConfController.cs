using System.Globalization;

namespace Larkfield;

/// <summary>Fetches the file that says who may play: versions, maintenance, switches, and where everything else
/// is.</summary>
public class ServerInfoConfController
{
    public enum CheckServerInfoResultCode { OK, ERR_CONF, ERR_SERVER, CHECK, BUILD_UPDATE_FORCE, BUILD_UPDATE_RECOMMEND }

    static string? clientVersion;

    public static string ClientVersion => clientVersion ??= ProgramVersion.Load().model.bundleVersion;

    [ResetAt(Moment.Exit)]
    internal static void Forget() => clientVersion = null;

    /// <summary>Fetches the file. Calls back once, with null when there is no such file or it can't be read.
    /// `isSetServerAddr` also stores the info server's address.</summary>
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

    /// <summary>A server's answer as a record; null when it is none.</summary>
    internal static T? Read<T>(string? json) where T : class
    {
        T? record = null;
        if (!string.IsNullOrWhiteSpace(json))
            Guard.Run(() => record = VLJson.ToObject<T>(json));
        return record;
    }

    /// <summary>Compares versions: the first difference from the left decides. A version that isn't "1.2.3", or is
    /// shorter than the client's own, says nothing about who may play.</summary>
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
