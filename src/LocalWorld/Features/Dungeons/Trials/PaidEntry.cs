using rk;

namespace Larkfield.LocalWorld;

/// <summary>The entry that the player has used up for the dungeon, raid, challenge or match that he is in. If he loses
/// his connection and can't continue there, `Settle` decides whether he gets it back.</summary>
[Saved("challenge_runs")]   // an older name, which must stay: worlds are saved with it
sealed class PaidEntry : PlayerState
{
    public int StageIdx { get; set; }

    /// <summary>The `CHALLENGE_SEQ` of the challenge that the player has entered last. The weekday dungeon has one for each
    /// day, and a fight may last beyond 05:00.</summary>
    public int ChallengeSeq { get; set; }

    /// <summary>The `TRY_CNT_IDX` of the limit on how often the player may enter the stage. 0 if he is in no such
    /// stage.</summary>
    public int TryCntIdx { get; set; }

    /// <summary>Whether the player's client has loaded the stage, so that he could take part.</summary>
    public bool HasLoaded { get; set; }

    /// <summary>Whether the player can't get the entry back any more, because the stage has already rewarded him, or has
    /// ended without him.</summary>
    public bool IsSpent { get; set; }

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
        (paid.StageIdx, paid.TryCntIdx, paid.EndsAt) = (stageIdx, tryCntIdx, player.Entries(tryCntIdx).EndsAt);
        (paid.HasLoaded, paid.IsSpent) = (false, false);
    }

    /// <summary>Whether the player has used up an entry for this stage, but his client hasn't loaded it yet. Another request to
    /// enter it then comes from the second half of a double click, and mustn't cost another entry.</summary>
    public bool IsWaitingFor(int tryCntIdx, int stageIdx) => (TryCntIdx, StageIdx) == (tryCntIdx, stageIdx)
        && !HasLoaded && !IsSpent && Player.Entries(tryCntIdx).EndsAt == EndsAt;

    /// <summary>Called when the player has lost his connection and can't continue in the stage. Gives back the entry if
    /// the stage hadn't even loaded. With `mayForgive`, also gives it back after a fight, but only once a day, because
    /// otherwise he could avoid every defeat by disconnecting. Returns whether he has it back, or null if he had used
    /// none.</summary>
    public bool? Settle(bool mayForgive)
    {
        if (Tx.Tables.Find<TryCnt>(TryCntIdx) == null)
        {
            TryCntIdx = 0;   // New content may have removed the limit.
            return null;
        }
        var (today, entries) = (Morning.DayOf(Tx), Player.Entries(TryCntIdx));
        var isGivenBack = !IsSpent && entries.EndsAt == EndsAt && (!HasLoaded || mayForgive && GaveBackOn != today);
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

    // Otherwise he could take the treasure, close the program before the result arrives, and do it all again.
    [OnDeed]
    static void TakeTreasure(Player player, Killed deed)
    {
        var paid = player.Get<PaidEntry>();
        if (paid.TryCntIdx != 0 && paid.StageIdx == deed.StageIdx)
            paid.IsSpent |= HasTreasure(player.Tx.Tables, deed.MobIdx, deed.StageIdx);
    }

    /// <summary>Whether the monster is one of those for whose loot players visit the stage: a boss, or a strong monster that
    /// drops something there.</summary>
    internal static bool HasTreasure(Tables tables, int mobIdx, int stageIdx) => tables.Find<Monster>(mobIdx) switch
    {
        { IS_BOSS: true } => true,
        { IS_NAMED: true } => tables.Where((StageMonster row) => row.STAGE_IDX, stageIdx)
            .Any(row => row.MOB_IDX == mobIdx && row.DROP_REWARD_IDX != 0),
        _ => false,
    };

    // Members of the group who have lost their connection get no result. One who never got in keeps his claim to the
    // entry, unless he has let an opponent down or can still win a prize by dice.
    [OnDeed]
    static void End(Player player, StageEnded ended)
    {
        player.Get<PaidEntry>().TryCntIdx = 0;
        if (player.Match() is not { HasBegun: true } match || match.Plan.StageIdx != ended.StageIdx)
            return;
        var hasDice = player.Tx.Tables
            .Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), ("DICE", $"{ended.StageIdx}")).Any();
        foreach (var companion in match.Players.Select(player.Tx.GetPlayer))
        {
            var paid = companion.Get<PaidEntry>();
            paid.IsSpent |= paid.HasLoaded || paid.IsAgainstPlayers || hasDice;
        }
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
        var (paid, battles) = (player.Get<PaidEntry>(), player.Tx.World.Battles);
        if (paid.TryCntIdx == 0)
            return;
        if (player.Match() is { IsOver: true })
            player.LeaveMatch();   // Otherwise he could still enter the stage and get its rewards.
        else if (player.HasRunningFight() || battles.IsDecided(battles.ServerOf(player.UserSeq)))
            return;   // He can continue, or his result follows in a moment.
        // Without a match, he was alone in a challenge, or the server was restarted and has ended the match for all. Who plays in
        // a world of his own could avoid a defeat by that.
        var isGivenBack = paid.Settle(mayForgive: player.Match() == null && (player.Tx.World.IsShared || !paid.IsAgainstPlayers));
        MissedEnds.TellInterrupted(player, paid.StageIdx, isGivenBack);
    }
}
