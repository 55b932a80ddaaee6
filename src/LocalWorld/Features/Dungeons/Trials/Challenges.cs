using rk;

namespace Larkfield.LocalWorld;

/// <summary>The single-player challenges of the table CHALLENGE: the conditions for entering them, and their
/// rewards.</summary>
static class Challenges
{
    const string Week = "WEEK_DUNGEON", Tower = "INFINITE";

    // Returns the CHALLENGE rows of a stage. The weekday dungeon has one row per weekday, other stages have a single
    // one.
    static IEnumerable<Challenge> In(Tables tables, int stageIdx) => tables.Where((Challenge row) => row.STAGE_IDX, stageIdx);

    /// <summary>Returns the stage's challenge, which for the weekday dungeon is today's. Null if the stage has
    /// none.</summary>
    public static Challenge? At(Player player, int stageIdx)
    {
        var rows = In(player.Tx.Tables, stageIdx).ToList();
        return rows.Find(row => row.CHALLENGE_TYPE != Week || WeekHours.IsOpen(player.Tx, row, 0)) ?? rows.FirstOrDefault();
    }

    /// <summary>Whether a challenge is open to the player, by the main hero's level and the conditions in
    /// DISPLAY_CONDITION.</summary>
    public static bool IsOpenTo(Player player, Challenge row) => player.HasOpened("MAIN_CHALLENGE")
        && player.HasOpened(row.DISPLAY_CONDITION_KEY ?? "") && player.MainHero?.Level >= row.OPEN_LV;

    static void MustBeOpen(Player player, Challenge row)
    {
        if (!IsOpenTo(player, row))
            throw new CallError(ERR_CODE_COMMON_ENTER_LEVEL_ERROR);
        if (row.CHALLENGE_TYPE == Week && !WeekHours.IsOpen(player.Tx, row, 0))
            throw new CallError(ERR_CODE_WEEK_DUNGEON_TIME_OVER);
        if (row.CHALLENGE_TYPE != Tower)
            return;
        var floor = player.TowerFloor();
        if (row.DP_ORDER != floor)
            throw new CallError(row.DP_ORDER > floor
                ? ERR_CODE_INFINITE_TOWER_FLOOR_UPPER_ERR : ERR_CODE_INFINITE_TOWER_FLOOR_LOWER_ERR);
    }

    // Admits a player to a challenge. This uses up one of the player's limited entries, unless a quest requires the
    // player to win this stage.
    [Answers]
    static void LetIn(Player player, EntryWanted request)
    {
        if (At(player, request.Stage.STAGE_IDX) is not { } row)
            return;
        MustBeOpen(player, row);
        var stageIdx = request.Stage.STAGE_IDX;
        if (!player.IsSentTo(stageIdx) && !player.Get<PaidEntry>().IsWaitingFor(row.TRY_CNT_IDX, stageIdx))
            PaidEntry.Take(player, row.TRY_CNT_IDX, stageIdx);
        player.Get<PaidEntry>().ChallengeSeq = row.CHALLENGE_SEQ;
        request.IsGranted = true;
    }

    // Grants the player the rewards of the challenge that he has just won.
    [OnDeed]
    static void Reward(Player player, StageSettled settled)
    {
        var (stageIdx, entered) = (settled.Stage.STAGE_IDX, player.Get<PaidEntry>().ChallengeSeq);
        var challenge = In(player.Tx.Tables, stageIdx).FirstOrDefault(one => one.CHALLENGE_SEQ == entered) ?? At(player, stageIdx);
        if (!settled.IsWon || challenge is not { } row)
            return;
        var isTower = row.CHALLENGE_TYPE == Tower;
        if (isTower)
        {
            var isNewFloor = player.Climb(row.DP_ORDER);
            if (!isNewFloor)
                return;
        }
        var rewards = player.Tx.Tables.Where((Reward reward) => (reward.SYSTEM_TYPE, reward.SUB_SYSTEM_TYPE),
            (isTower ? Tower : "STAGE", row.STAGE_IDX.ToString()));
        foreach (var reward in rewards.Where(reward => reward.SYSTEM_KEY == 0 || !isTower && reward.SYSTEM_KEY == row.DP_ORDER))
            if (isTower)
                Give(player, reward, new("CHALLENGE", row.CHALLENGE_SEQ), exceeds: true);
            else
                settled.Goods.Add(player.RewardIn(row.STAGE_IDX, reward));
    }

    /// <summary>Grants the reward of a REWARD row. Items are mailed if the inventory is full. With `exceeds`, resources
    /// may exceed their caps.</summary>
    public static void Give(Player player, Reward reward, Origin origin, bool exceeds)
    {
        var goods = Goods.From(reward, player.MainHero?.Level ?? 1);
        player.Grant(goods, origin, goods.Idx != 0 ? WhenFull.Mail : exceeds ? WhenFull.Exceed : WhenFull.Drop);
    }
}
