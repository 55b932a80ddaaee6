namespace Larkfield;

// The timetable of sieges. All times are local ones, and judged by the game's clock, not the device's.
public partial class GuildDataManager
{
    const string BidKey = "GUILD_BID", SiegeKey = "GUILD_SIEGE", BidResultKey = "GUILD_BID_RESULT";

    /// <summary>The present bidding, or else the next one.</summary>
    public void GetBidTime(out DateTime from, out DateTime to) => TimerUtil.GetPeriodByKey(BidKey, out from, out to);
    public void GetLastBidTime(DateTime tenderFrom, out DateTime from, out DateTime to)
        => TimerUtil.GetPrevPeriodByKey(BidKey, out from, out to);
    public void GetNextBidTime(DateTime tenderTo, out DateTime from, out DateTime to)
        => TimerUtil.GetNextPeriodByKey(BidKey, out from, out to);

    /// <summary>The present siege, or else the next one, and when its doors open.</summary>
    public void GetSiegeTime(out DateTime siegeStart, out DateTime siegeEnd, out DateTime siegeEnter)
    {
        TimerUtil.GetPeriodByKey(SiegeKey, out siegeStart, out siegeEnd);
        siegeEnter = DoorsOf(siegeStart);
    }

    /// <summary>The siege that the last bidding was for. From its end until the next bidding, that is the siege just
    /// fought.</summary>
    public void GetTodaySiegeTime(out DateTime siegeStart, out DateTime siegeEnd, out DateTime siegeEnter)
    {
        GetBidTime(out var bidFrom, out _);
        TimerUtil.GetPeriodByKey(SiegeKey, out siegeStart, out siegeEnd);
        var now = TimerUtil.getServerDateTime();
        if (now < bidFrom && now < siegeStart && bidFrom < siegeStart)
            TimerUtil.GetPrevPeriodByKey(SiegeKey, out siegeStart, out siegeEnd);
        siegeEnter = DoorsOf(siegeStart);
    }

    static DateTime DoorsOf(DateTime siegeStart) => siegeStart == default
        ? default : siegeStart.AddSeconds(-SettingProvider.GlobalSetting.GUILD_SIEGE_ENTER_SEC);

    public DateTime GetBidResultTime() => TimerUtil.GetHHmmTimeByKey(BidResultKey, out _);

    public bool IsBidTime()
    {
        GetBidTime(out var from, out var to);
        return IsNow(from, to);
    }

    public bool IsNextBidTime()
    {
        GetNextBidTime(default, out var from, out var to);
        return IsNow(from, to);
    }

    /// <summary>Whether a siege is being fought, and not only open for entry.</summary>
    public bool IsSiegeTime()
    {
        GetSiegeTime(out var from, out var to, out _);
        return IsNow(from, to);
    }

    static bool IsNow(DateTime from, DateTime to) => TimerUtil.getServerDateTime() is var now && from <= now && now <= to;
}
