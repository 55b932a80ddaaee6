namespace Larkfield;

/// <summary>The time until a sold-out product is available again.</summary>
static class LimitClock
{
    /// <summary>Shows the time until the counter begins anew, if all its tries are used. The clock stays as it is while
    /// the counter or its row isn't there.</summary>
    public static void Show(TimerController? clock, int tryCntIdx, rk.TryCnt? limit, rk.UserTryCnt? used)
    {
        if (!clock.Alive() || tryCntIdx > 0 && (limit == null || used == null))
            return;
        var isUsedUp = tryCntIdx > 0 && used!.CNT >= limit!.CNT;
        if (isUsedUp)
            clock.duration = (float)TimerUtil.getLeftToResetTime(used!.RESET_AT_UNIX).TotalSeconds;
        clock.Object.SetActive(isUsedUp);
    }
}
