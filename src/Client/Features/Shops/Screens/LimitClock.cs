namespace Larkfield;

/// <summary>Displays the time until a sold-out product is available again.</summary>
static class LimitClock
{
    /// <summary>Shows the time until the purchase limit resets, if the limit is reached. Does nothing if the limit or
    /// the player's count is missing.</summary>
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
