namespace Larkfield;

/// <summary>Conversions between Unix time, the server's time zone and local time.</summary>
public static partial class VLUtil
{
    public static DateTime FromUnixTime(long unixTime) => DateTime.UnixEpoch.AddSeconds(unixTime);

    /// <summary>Converts to Unix time in seconds. Ignores `DateTime.Kind`, so callers must convert to UTC first. Rounds
    /// half seconds to the even second.</summary>
    public static long ToUnixTime(DateTime date)
        => (long)Math.Round((decimal)(date.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerSecond);

    public static DateTime ToServerZone(DateTime date) => date.AddSeconds(ServerZone);
    public static DateTime ToLocalZone(DateTime date) => date.AddSeconds(-ServerZone).ToLocalTime();

    // Offset of the server's time zone from UTC, in seconds; positive to the east.
    static int ServerZone => SettingProvider.GlobalSetting.SERVER_TIME_ZONE;
}
