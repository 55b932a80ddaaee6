namespace Larkfield;

/// <summary>Unix seconds, the server's time zone and the device's local time.</summary>
public static partial class VLUtil
{
    public static DateTime FromUnixTime(long unixTime) => DateTime.UnixEpoch.AddSeconds(unixTime);

    /// <summary>Seconds since 1970, whatever the date's kind: callers convert to UTC first. Half a second goes to the
    /// even neighbour.</summary>
    public static long ToUnixTime(DateTime date)
        => (long)Math.Round((decimal)(date.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerSecond);

    public static DateTime ToServerZone(DateTime date) => date.AddSeconds(ServerZone);
    public static DateTime ToLocalZone(DateTime date) => date.AddSeconds(-ServerZone).ToLocalTime();

    // Seconds east of UTC.
    static int ServerZone => SettingProvider.GlobalSetting.SERVER_TIME_ZONE;
}
