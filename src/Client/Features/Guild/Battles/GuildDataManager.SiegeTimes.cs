namespace Larkfield;

// The schedule of sieges, in the player's local time.
public partial class GuildDataManager
{
    const string BidKey = "GUILD_BID", SiegeKey = "GUILD_SIEGE", BidResultKey = "GUILD_BID_RESULT";

    /// <summary>Returns the period of the current bidding or, if there is none, of the next.</summary>
    public void GetBidTime(out DateTime from, out DateTime to) => TimerUtil.GetPeriodByKey(BidKey, out from, out to);
    public void GetLastBidTime(DateTime tenderFrom, out DateTime from, out DateTime to)
        => TimerUtil.GetPrevPeriodByKey(BidKey, out from, out to);
    public void GetNextBidTime(DateTime tenderTo, out DateTime from, out DateTime to)
        => TimerUtil.GetNextPeriodByKey(BidKey, out from, out to);

    /// <summary>Returns the period of the current siege or, if there is none, of the next. `siegeEnter` is when players
    /// can start to enter.</summary>
    public void GetSiegeTime(out DateTime siegeStart, out DateTime siegeEnd, out DateTime siegeEnter)
    {
        TimerUtil.GetPeriodByKey(SiegeKey, out siegeStart, out siegeEnd);
        siegeEnter = DoorsOf(siegeStart);
    }

    /// <summary>Returns the period of the next siege, also while one is running.</summary>
    internal void GetNextSiegeTime(out DateTime from, out DateTime to)
        => TimerUtil.GetNextPeriodByKey(SiegeKey, out from, out to);

    /// <summary>Returns the times of the siege after the latest bidding, which may be over already. `siegeEnter` is
    /// when players can start to enter.</summary>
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

    /// <summary>Whether the castle siege is being fought. False in the time before, when players can only
    /// enter.</summary>
    public bool IsSiegeTime()
    {
        GetSiegeTime(out var from, out var to, out _);
        return IsNow(from, to);
    }

    static bool IsNow(DateTime from, DateTime to) => TimerUtil.getServerDateTime() is var now && from <= now && now <= to;
}
