using rk;

namespace Larkfield.LocalWorld;

/// <summary>A player's progress in achievements, missions and collection goals. A goal consists of several steps; its
/// counter isn't reset between them. Missions reset at 05:00, even if the player is offline.</summary>
[Saved("achievements")]
public sealed class AchievementLog : PlayerState
{
    const string Doing = "DOING", Done = "DONE", Rewarded = "REWARD_DONE", Track = "ACHIEVEMENT";

    /// <summary>The player's progress in achievements, missions and collection goals, by ACHIEVEMENT_IDX. Those without
    /// any progress are missing.</summary>
    public SortedDictionary<int, GoalProgress> Goals { get; } = [];

    /// <summary>Increases with every change of a goal. The client sends the last value that it knows, and receives only
    /// the goals that have changed since.</summary>
    public long Stamp { get; set; } = 1;

    /// <summary>The day on which the client last loaded its goals, as numbered by `Morning.DayOf`.</summary>
    public long ToldDay { get; set; }

    bool isQuiet;

    static IEnumerable<Achievement> FirstSteps(Tables tables)
        => tables.Where((Achievement row) => (row.TARGET, row.ORDER), ("USER", 1));

    Achievement? StepOf(int idx, int order)
        => Tx.Tables.Where((Achievement row) => (row.ACHIEVEMENT_IDX, row.ORDER), (idx, order)).FirstOrDefault();

    // --- Counting progress

    [OnDeed]
    static void Count(Player player, Deed deed)
    {
        foreach (var tally in Tally.Of(player.Tx.Tables, deed))
            player.Get<AchievementLog>().Count(tally);
    }

    // New content may have lowered a goal to what the player has already done, or added a step to one that was finished.
    [OnDeed]
    static void CatchUp(Player player, SignedIn deed)
    {
        var log = player.Get<AchievementLog>();
        foreach (var (idx, goal) in log.Goals)
        {
            if (goal.Status == Rewarded && log.StepOf(idx, goal.Order + 1) != null)
                (goal.Order, goal.Status, goal.Stamp) = (goal.Order + 1, Doing, ++log.Stamp);
            if (goal.Status == Doing && goal.Value >= log.StepOf(idx, goal.Order)?.GOAL)
                (goal.Status, goal.Stamp) = (Done, ++log.Stamp);
        }
    }

    /// <summary>Counts an event towards the player's achievements during the login. The client isn't notified, because
    /// it loads all achievements afterwards.</summary>
    public void CountQuietly(Deed deed)
    {
        isQuiet = true;
        Player.Did(deed);
        isQuiet = false;
    }

    void Count(Tally tally)
    {
        foreach (var row in Tx.Tables.Where((Achievement row) => (Tally.KeyOf(row), row.ORDER), (tally.Key, 1)))
            if (row.TARGET == "USER")
                Count(row, tally);
    }

    void Count(Achievement first, Tally tally)
    {
        var goal = Current(first);
        if (goal.Status == Rewarded)
            return;
        var value = tally.IsBest ? Math.Max(goal.Value, tally.Amount)
            : (long)Int128.Min(long.MaxValue, (Int128)goal.Value + tally.Amount);
        if (value == goal.Value)
            return;
        (goal.Value, goal.Stamp) = (value, ++Stamp);
        Goals[first.ACHIEVEMENT_IDX] = goal;
        var isReached = goal.Status == Doing && value >= StepOf(first.ACHIEVEMENT_IDX, goal.Order)?.GOAL;
        if (isReached)
            goal.Status = Done;
        if (isQuiet)
            return;
        Player.Push(new(isReached ? "ACHIEVEMENT_DONE" : "ACHIEVEMENT_UPDATE")
        {
            IntValue = first.ACHIEVEMENT_IDX, LongValue = value,
        }, topic: isReached ? null : $"ACHIEVEMENT_{first.ACHIEVEMENT_IDX}");
    }

    // Returns the player's progress in an achievement, whose first step is the row `first`. Daily, weekly and monthly
    // achievements begin anew when their time is over.
    GoalProgress Current(Achievement first)
    {
        var goal = Goals.GetValueOrDefault(first.ACHIEVEMENT_IDX) ?? new();
        if (string.IsNullOrEmpty(first.RESET_TYPE)
            || goal.EndsAt > Tx.Now && goal.EndsAt <= Morning.EndOf(first.RESET_TYPE, Tx))
            return goal;
        if (goal.Value > 0)
            (goal.Value, goal.Order, goal.Status, goal.Stamp) = (0, 1, Doing, ++Stamp);
        goal.EndsAt = Morning.EndOf(first.RESET_TYPE, Tx);
        return goal;
    }

    // --- Rewards

    /// <summary>Grants the reward for a completed step of an achievement or mission, and moves on to its next step.
    /// Refuses the call if the step isn't complete.</summary>
    public GoalProgress TakeReward(int idx)
    {
        if (StepOf(idx, 1) is not { TARGET: "USER" } first || Current(first) is not { Status: Done } goal
            || StepOf(idx, goal.Order) is not { } step)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "아직 받을 수 있는 보상이 없습니다.");
        var origin = new Origin(Track, idx);
        foreach (var reward in Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE, row.SYSTEM_KEY),
            (Track, $"{idx}", goal.Order)))
            Player.Grant(Goods.From(reward, Player.MainHero?.Level ?? 1), origin, WhenFull.Mail);
        Player.Grant(new("ACP", step.ACHIEVE_POINT), origin);
        if (Tx.Tables.Where((Title row) => (row.CONDITION_TYPE, row.CONDITION_IDX, row.CONDITION_ORDER),
            (Track, idx, goal.Order)).FirstOrDefault() is { } title)
            Player.Push(new("ACHV_TITLE_REWARD") { IntValue = title.TITLE_IDX });
        if (StepOf(idx, goal.Order + 1) is { } next)
            (goal.Order, goal.Status) = (next.ORDER, goal.Value >= next.GOAL ? Done : Doing);
        else if (step.REPEAT_YN == "Y")
            (goal.Value, goal.Status) = (goal.Value - step.GOAL, goal.Value >= 2 * step.GOAL ? Done : Doing);
        else
            goal.Status = Rewarded;
        goal.Stamp = ++Stamp;
        if (SummaryOf(step) is { } summary)
            Count(new Tally(Tally.KeyOf(summary), 1));
        if (step.SORT_IDX < 0)
            Player.RefreshSheet();
        if (step.TYPE == "COLLECTION_F")
            Player.Did(new FilledCodexPage(idx));
        return goal;
    }

    // Returns the achievement that counts the claimed rewards of all achievements of the same category, such as the
    // daily ones. Null if there is none.
    Achievement? SummaryOf(Achievement step)
    {
        var key = step.TYPE switch
        {
            _ when step.SORT_IDX < 0 => null,
            "DAILY" => "D_CLEAR_DAILY",
            "WEEKLY" => "W_CLEAR_WEEKLY",
            "MONTHLY" => "M_CLEAR_MONTHLY",
            _ => step.TOTAL_CLEAR_KEY,
        };
        return string.IsNullOrEmpty(key) ? null : Tx.Tables.Where((Achievement row) => row.SUMMARY_KEY, key).FirstOrDefault();
    }

    /// <summary>Whether the player has claimed the reward for step `order` of the achievement `idx`.</summary>
    public bool HasTaken(int idx, int order) => Goals.GetValueOrDefault(idx) is { } goal
        && (goal.Order > order || goal.Order == order && goal.Status == Rewarded);

    /// <summary>Returns how many rewards the player has claimed in the category of this goal.</summary>
    public int CountInCategory(int idx) => StepOf(idx, 1) is { } step && (step.SORT_IDX < 0 ? step : SummaryOf(step)) is { } summary
        ? int.CreateSaturating(Current(summary).Value) : 0;

    // Adds achievement points, which are the goods of type "ACP", to the player's account. Returns how many were added.
    [Grants("ACP")]
    static long Give(Player player, Goods goods, Origin origin, WhenFull whenFull)
    {
        player.AchievementExp = int.CreateSaturating(player.AchievementExp + goods.Amount);
        player.Push(new("USER_ACCOUNT_UPDATE"), topic: "USER_ACCOUNT_UPDATE");
        return goods.Amount;
    }

    // --- Stat bonuses for the heroes from completed codex pages and from the achievement level

    IEnumerable<LevelSt> Bonuses()
    {
        var pages = from row in FirstSteps(Tx.Tables)
                    where row.SORT_IDX < 0 && Goals.GetValueOrDefault(row.ACHIEVEMENT_IDX)?.Status == Rewarded
                    select ("COLLECTION", row.SUMMARY_KEY ?? "", 1);
        return pages.Append((Track, "", Player.AchievementLevel))
            .SelectMany(key => Tx.Tables.Where((LevelSt row) => (row.LV_TYPE ?? "", row.LV_KEY ?? "", row.LEVEL), key));
    }

    public int Power() => Bonuses().Sum(row => row.POWER);

    [Answers]
    static void AddBonuses(Player player, SheetWanted sheet) => sheet.Sums.AddLevelStats(player.Read<AchievementLog>().Bonuses());

    // --- Data for the client

    /// <summary>Returns the goals that have changed since `Stamp`, which counts the changes, had the value `since`. On
    /// a new day, also returns all goals that are reset regularly.</summary>
    public UserAchievement[] Records(long since)
    {
        var isNewDay = HasBegunAnew();
        ToldDay = Morning.DayOf(Tx);
        return [.. from row in FirstSteps(Tx.Tables)
                   let goal = Current(row)
                   where goal.Stamp > since || isNewDay && !string.IsNullOrEmpty(row.RESET_TYPE)
                   select Record(row, goal)];
    }

    /// <summary>Whether a new day has begun since the client last loaded its goals. The daily goals then start
    /// again.</summary>
    public bool HasBegunAnew() => ToldDay != Morning.DayOf(Tx);

    UserAchievement Record(Achievement row, GoalProgress goal) => new()
    {
        USER_SEQ = Player.UserSeq,
        ACHIEVEMENT_IDX = row.ACHIEVEMENT_IDX,
        ACHIEVE_ORDER = goal.Order,
        ACHIEVE_TYPE = row.TYPE,
        NOW_VALUE = goal.Value,
        ACHIEVE_STATUS = goal.Status,
        U_AT = Tx.Time.UtcDateTime,
        C_AT = DateTimeOffset.FromUnixTimeSeconds(Player.CreatedAt).UtcDateTime,
        LAST_AT = goal.Stamp,
        RESET_AT = goal.EndsAt,
        NOW_TIME = Tx.Now,
        CATEGORY_IDX = row.CATEGORY_IDX,
        SUB_CATEGORY_IDX = row.SUB_CATEGORY_IDX,
        SUMMARY_KEY = row.SUMMARY_KEY,
    };
}

/// <summary>A player's progress in one achievement, mission or collection goal.</summary>
public sealed class GoalProgress
{
    public int Order { get; set; } = 1;
    public long Value { get; set; }
    public string Status { get; set; } = "DOING";

    /// <summary>When the progress starts again from 0, for example at the end of the day, in Unix seconds. 0 for
    /// never.</summary>
    public long EndsAt { get; set; }

    /// <summary>The value of `AchievementLog.Stamp` when this goal last changed. Clients use it to load only the goals
    /// that have changed since their last request.</summary>
    public long Stamp { get; set; } = 1;
}

/// <summary>Reported when the player claims the reward for an entry of the codex.</summary>
public sealed record FilledCodexPage(int AchievementIdx) : Deed;

/// <summary>Reported once a day, when the player is online for the first time that day.</summary>
public sealed record Attended : Deed;
