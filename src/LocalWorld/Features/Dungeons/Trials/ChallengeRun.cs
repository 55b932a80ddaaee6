using rk;

namespace Larkfield.LocalWorld;

/// <summary>The challenge that a player is currently in. If he loses his connection and returns too late to continue,
/// this entry doesn't count towards his limit. He gets only one such entry back per day, because otherwise he could
/// avoid every defeat by disconnecting.</summary>
[Saved("challenge_runs")]
sealed class ChallengeRun : PlayerState
{
    public int StageIdx { get; set; }

    /// <summary>The `TRY_CNT_IDX` of the limit on how often the player may enter the challenge that is running. 0 if
    /// none is running.</summary>
    public int TryCntIdx { get; set; }

    /// <summary>When the number of used entries to the challenge is next reset, in Unix seconds. After that, an entry
    /// lost by a broken connection isn't given back any more.</summary>
    public long EndsAt { get; set; }

    /// <summary>The last day on which the player got back a try, because his connection broke during a challenge. This
    /// is possible only once a day.</summary>
    public long GaveBackOn { get; set; }

    public void Begin(Challenge row)
        => (StageIdx, TryCntIdx, EndsAt) = (row.STAGE_IDX, row.TRY_CNT_IDX, Player.Entries(row.TRY_CNT_IDX).EndsAt);

    [OnDeed]
    static void End(Player player, StageEnded ended) => player.Get<ChallengeRun>().TryCntIdx = 0;

    [OnDeed]
    static void Leave(Player player, Admitted elsewhere)
    {
        var run = player.Get<ChallengeRun>();
        if (run.StageIdx != elsewhere.StageIdx)
            run.TryCntIdx = 0;
    }

    [OnDeed]
    static void GiveBack(Player player, SignedIn deed)
    {
        var (run, today) = (player.Get<ChallengeRun>(), Morning.DayOf(player.Tx));
        // If the challenge is already won or lost, its end follows in a moment.
        var battles = player.Tx.World.Battles;
        if (run.TryCntIdx == 0 || player.HasRunningFight() || battles.IsDecided(battles.ServerOf(player.UserSeq)))
            return;
        var entries = player.Entries(run.TryCntIdx);
        if (run.GaveBackOn != today && entries.EndsAt == run.EndsAt)
        {
            entries.GiveBack();
            run.GaveBackOn = today;
        }
        run.TryCntIdx = 0;
    }
}
