using rk;

namespace Larkfield.LocalWorld;

/// <summary>The entry that the player has used up for the dungeon, raid, challenge or match that he is in. If he loses
/// his connection and can't continue there, `Settle` decides whether he gets it back.</summary>
[Saved("challenge_runs")]
sealed class PaidEntry : PlayerState
{
    public int StageIdx { get; set; }

    /// <summary>The `TRY_CNT_IDX` of the limit on how often the player may enter the stage. 0 if he is in no such
    /// stage.</summary>
    public int TryCntIdx { get; set; }

    /// <summary>Whether the player's client has loaded the stage, so that he could take part.</summary>
    public bool HasLoaded { get; set; }

    /// <summary>When the number of used entries is next reset, in Unix seconds. After that, an entry lost by a broken
    /// connection isn't given back any more.</summary>
    public long EndsAt { get; set; }

    /// <summary>The last day on which the player got back an entry, because his connection broke during a fight. This
    /// is possible only once a day.</summary>
    public long GaveBackOn { get; set; }

    /// <summary>Uses up an entry for a stage that the player is about to enter. Refuses the call if none is
    /// left.</summary>
    public static void Take(Player player, int tryCntIdx, int stageIdx)
    {
        player.Entries(tryCntIdx).Use();
        var paid = player.Get<PaidEntry>();
        (paid.StageIdx, paid.TryCntIdx, paid.HasLoaded) = (stageIdx, tryCntIdx, false);
        paid.EndsAt = player.Entries(tryCntIdx).EndsAt;
    }

    /// <summary>Called when the player has lost his connection and can't continue in the stage. Gives back the entry if
    /// the stage hadn't even loaded. With `mayForgive`, also gives it back after a fight, but only once a day, because
    /// otherwise he could avoid every defeat by disconnecting. Returns whether he has it back, or null if he had used
    /// none.</summary>
    public bool? Settle(bool mayForgive)
    {
        if (TryCntIdx == 0)
            return null;
        var (today, entries) = (Morning.DayOf(Tx), Player.Entries(TryCntIdx));
        var isGivenBack = entries.EndsAt == EndsAt && (!HasLoaded || mayForgive && GaveBackOn != today);
        if (isGivenBack)
            entries.GiveBack();
        if (isGivenBack && HasLoaded)
            GaveBackOn = today;
        TryCntIdx = 0;
        return isGivenBack;
    }

    bool IsAgainstPlayers => Tx.Tables.Where((Pvp row) => row.STAGE_IDX, StageIdx).Any();

    [OnDeed]
    static void Arrive(Player player, StageLoaded deed)
    {
        var paid = player.Get<PaidEntry>();
        paid.HasLoaded |= paid.StageIdx == deed.StageIdx;
    }

    // Also ends the stage for members of the group who have lost their connection, because they share in its prizes.
    [OnDeed]
    static void End(Player player, StageEnded ended)
    {
        player.Get<PaidEntry>().TryCntIdx = 0;
        if (player.Match() is { HasBegun: true } match && match.Plan.StageIdx == ended.StageIdx)
            foreach (var companion in match.Players.Select(player.Tx.GetPlayer))
                companion.Get<PaidEntry>().TryCntIdx = 0;
    }

    [OnDeed]
    static void Leave(Player player, Admitted elsewhere)
    {
        var paid = player.Get<PaidEntry>();
        if (paid.StageIdx != elsewhere.StageIdx)
            paid.TryCntIdx = 0;
    }

    [OnDeed]
    static void ComeBack(Player player, SignedIn deed)
    {
        // If the stage is already won or lost, its end follows in a moment.
        var battles = player.Tx.World.Battles;
        if (player.HasRunningFight() || battles.IsDecided(battles.ServerOf(player.UserSeq)))
            return;
        var paid = player.Get<PaidEntry>();
        // Without a match, he was alone in a challenge, or the server was restarted and has ended the match for all.
        var isGivenBack = paid.Settle(mayForgive: player.Match() == null && !paid.IsAgainstPlayers);
        if (isGivenBack != null)
            MissedEnds.TellInterrupted(player, paid.StageIdx, isGivenBack);
    }
}
