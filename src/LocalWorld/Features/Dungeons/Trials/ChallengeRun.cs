using rk;

namespace Larkfield.LocalWorld;

/// <summary>The challenge in which a player is. A player who was cut off gets the entry back at the next sign-in, but
/// only once a day, or cutting the link would avoid every loss.</summary>
[Saved("challenge_runs")]
sealed class ChallengeRun : PlayerState
{
    public int StageIdx { get; set; }

    /// <summary>The counter of the entry that was used; 0 outside of a challenge.</summary>
    public int TryCntIdx { get; set; }

    /// <summary>When that counter begins anew, in Unix seconds.</summary>
    public long EndsAt { get; set; }
    public long GaveBackOn { get; set; }

    public void Begin(Challenge row)
        => (StageIdx, TryCntIdx, EndsAt) = (row.STAGE_IDX, row.TRY_CNT_IDX, Player.Entries(row.TRY_CNT_IDX).EndsAt);

    [OnDeed]
    static void End(Player player, StageEnded ended) => player.Get<ChallengeRun>().TryCntIdx = 0;

    [OnDeed]
    static void Leave(Player player, Admitted elsewhere)
    {
        if (player.Get<ChallengeRun>() is var run && run.StageIdx != elsewhere.StageIdx)
            run.TryCntIdx = 0;
    }

    [OnDeed]
    static void GiveBack(Player player, SignedIn deed)
    {
        var (run, today) = (player.Get<ChallengeRun>(), Morning.DayOf(player.Tx));
        if (run.TryCntIdx != 0 && run.GaveBackOn != today
            && player.Entries(run.TryCntIdx) is var entries && entries.EndsAt == run.EndsAt)
        {
            entries.GiveBack();
            run.GaveBackOn = today;
        }
        run.TryCntIdx = 0;
    }
}
