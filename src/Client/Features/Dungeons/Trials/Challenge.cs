using Larkfield;

namespace rk;

// Entry conditions and display texts of a challenge. All are evaluated on each read.
public partial class Challenge
{
    const long Day = 24 * 60 * 60;

    Stage? stage;
    public Stage? STAGE => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);

    static UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.MAIN_UNIT;
    static DungeonDataManager? Dungeons => MainDataManager.getDungeonDataManager();

    public bool IS_SELECTED => CHALLENGE_GROUP != null && DIFFICULTY == CHALLENGE_GROUP.SELECTED_DIFFICULTY;

    /// <summary>A sort key that puts the highest `DP_ORDER` first.</summary>
    public int ORDER_SRT => 100_000 - DP_ORDER;

    public Quest? OPEN_QUEST => null;
    public UserQuest? OPEN_USER_QUEST => null;

    // --- Whether the player can enter the challenge

    public bool IS_OPEN => MainHero is { } hero && hero.LEVEL >= OPEN_LV
        && MainDataProvider.getDisplayConditionProvider()?.getDisplayConditionResult(DISPLAY_CONDITION_KEY ?? "", 0) == true;

    public bool ADMISSION => CHALLENGE_TYPE switch
    {
        "WEEK_DUNGEON" => IsInWindow(0),
        "INFINITE" => INFINITE_FLOOR == DP_ORDER,
        "SINGLE" or "ITEMDUNGEON" or "EXPDUNGEON" or "GOLDDUNGEON" => IS_OPEN,
        _ => false,
    };

    /// <summary>Whether this is a weekday dungeon that the main hero has unlocked and that was open 24 hours
    /// ago.</summary>
    public bool IS_YESTERDAY_OPEN => CHALLENGE_TYPE == "WEEK_DUNGEON" && IsInWindow(Day) && IS_OPEN;

    /// <summary>Whether the challenge was open `moved` seconds ago.</summary>
    internal bool IsInWindow(long moved) => TimerUtil.getLeftToResetTime(OPEN_AT + moved) <= TimeSpan.Zero
        && TimerUtil.getLeftToResetTime(CLOSE_AT + moved) >= TimeSpan.Zero;

    public bool IS_LOCKED => MainDataProvider.getDisplayConditionProvider()?.getInfo(DISPLAY_CONDITION_KEY ?? "", 0)
        is { CHECK_TYPE: "UPDATE" or "LOCK" };

    /// <summary>Whether the challenge can be entered today. Weekday dungeons are open only on their own day.</summary>
    public bool IS_OPEN_TODAY => IS_OPEN && (CHALLENGE_TYPE != "WEEK_DUNGEON" || IsInWindow(0));

    /// <summary>The reason why the challenge is locked; empty if it is open.</summary>
    public string LOCKED_DP => IS_OPEN_TODAY ? "" : IS_OPEN ? Texts.Fill("{0}요일에 열립니다.", WEEKDAY_DP)
        : MainHero is { } hero && hero.LEVEL < OPEN_LV ? Texts.Fill("{0}레벨에 열립니다.", OPEN_LV)
        : MainDataProvider.getDisplayConditionProvider()?.getInfo(DISPLAY_CONDITION_KEY ?? "", 0)?.LOCKED_STRING_DP ?? "";

    /// <summary>The Korean letter for the weekday on which a weekday dungeon opens.</summary>
    public string WEEKDAY_DP => "일월화수목금토"[(DP_ORDER + 6) % 7].ToString();

    /// <summary>The rewards for a win, without monster drops. In weekday dungeons they depend on the day.</summary>
    public List<Reward> CLEAR_REWARD_LIST
        => [.. from row in MainDataProvider.getRewardProvider()?.getList("STAGE", $"{STAGE_IDX}") ?? []
               where row.SYSTEM_KEY == 0 || row.SYSTEM_KEY == DP_ORDER
               orderby row.SYSTEM_KEY descending
               select WithBonus(row)];

    Reward WithBonus(Reward row)
    {
        var reward = MainDataProvider.getRewardProvider()!.GetCalcedReward(row)!;
        // A reward without a formula is a shared row of the table, which must not be changed.
        if (reward != row)
            reward.REWARD_VALUE += (int)(reward.REWARD_VALUE * (long)Reward.VipBonusIn(STAGE) / 100);
        return reward;
    }

    // --- Floors of the infinite tower

    /// <summary>The floor of the infinite tower that the main hero plays next.</summary>
    public int INFINITE_FLOOR => Dungeons?.GetInfiniteFloor() ?? 0;

    public string AD_STATUS => INFINITE_FLOOR.CompareTo(DP_ORDER) switch { < 0 => "LOCKED", > 0 => "CLEARED", _ => "OK" };

    /// <summary>The player's other heroes whose next floor in the infinite tower is this one.</summary>
    public List<Hero> OTHER_UNITS =>
    [
        .. from heroIdx in Dungeons?.getOtherUnitsByFloor(DP_ORDER) ?? []
           where MainDataManager.getUnitDataManager()?.getInfoByHero(heroIdx) is { IS_PLAYED: true }
           let hero = MainDataProvider.getHeroProvider()?.getInfo(heroIdx)
           where hero != null
           select hero,
    ];

    // --- How many of today's entries to the dungeon the player has used

    static UserTryCnt? CounterOf(int idx) => MainDataManager.getTryCountDataManager()?.GetInfo(idx);

    // Returns the player's counter with this `TRY_CNT_IDX`, such as the entries to a dungeon used today. If there is
    // none, returns the shared object `EMPTY`, which the next call may change.
    static UserTryCnt CounterOrEmpty(int idx)
    {
        if (CounterOf(idx) is { } counter)
            return counter;
        TryCountDataManager.EMPTY.TRY_CNT_IDX = idx;
        return TryCountDataManager.EMPTY;
    }

    public UserTryCnt USER_TRY_CNT => CounterOrEmpty(TRY_CNT_IDX);
    public int TRY_COUNT => USER_TRY_CNT.CNT;
    public int DP_TRY_COUNT => USER_TRY_CNT.REMAIN_CNT;
    public int TRY_COUNT_INCLUSION_VIP => USER_TRY_CNT.TRY_CNT.MAX_TRY_CNT;
    public bool HAVE_TRY_COUNT => USER_TRY_CNT.IS_HAVE_COUNT;

    /// <summary>Always empty, because no challenge has free entry. "OK" would mean free entry.</summary>
    public string IS_FREE_PASS => "";

    public string TOTAL_AND_DP_TRY_COUNT => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX) == null
        ? "" : $"{DP_TRY_COUNT} / {TRY_COUNT_INCLUSION_VIP}";

    // --- Buying more entries to the dungeon when today's are used up

    TryCnt? ChargeRow => MainDataProvider.getTryCountProvider()?.getInfo(CHARGE_TRY_CNT_IDX);

    public UserTryCnt CHARGE_TRY_CNT_INFO => CounterOrEmpty(CHARGE_TRY_CNT_IDX);
    public int CHARGE_TRY_COUNT => CounterOf(CHARGE_TRY_CNT_IDX)?.CNT ?? 0;
    public bool CAN_CHARGE => UserInfoDataManager.canCharge(CHARGE_TRY_CNT_IDX);
    public int COST_VALUE_NOW => UserInfoDataManager.getChargeCost(CHARGE_EXP, CHARGE_TRY_COUNT);
    public string COST_SPRITE => string.IsNullOrEmpty(CHARGE_TYPE) ? "" : CostUtil.getCostSprite(CHARGE_TYPE);

    public string? TOTAL_AND_DP_CHARGE_TRY_COUNT => (ChargeRow?.CNT ?? 0) - CHARGE_TRY_COUNT is not 0 and var left
        ? $"충전 가능 횟수 ({left})" : L.T("금일 입장 불가");

    // --- Sweeps of the infinite tower (instant completion). All floors share one counter.

    public TryCnt SWEEP_TRY_CNT
    {
        get
        {
            if (MainDataProvider.getTryCountProvider()?.getInfoSweep() is { } row)
                return row;
            Log.Error("No TryCount");
            return new();
        }
    }

    public int SWEEP_USER_TRY_CNT => CounterOf(SWEEP_TRY_CNT.TRY_CNT_IDX)?.CNT ?? 0;
    public string DP_SWEEP_TRY_CNT => $"{SWEEP_TRY_CNT.CNT - SWEEP_USER_TRY_CNT}/{SWEEP_TRY_CNT.CNT}";
    public bool IS_SWEEEP => SWEEP_TRY_CNT.CNT > SWEEP_USER_TRY_CNT;

    // --- The names of the challenge and of its type

    public string? DP_CHALLENGE_TYPE => CHALLENGE_TYPE == "EXPDUNGEON" ? L.T("블가메시의 훈련") : DP_CHALLENGE_TYPE2;

    public string? DP_CHALLENGE_TYPE2 => L.T(CHALLENGE_TYPE switch
    {
        "WEEK_DUNGEON" => "요일 던전",
        "INFINITE" => "무한의 탑",
        "SINGLE" => "왕의 던전",
        "GOLDDUNGEON" => "황금 거인 강탈",
        "EXPDUNGEON" => "도전",
        "ITEMDUNGEON" => "독립군 장비 보급",
        _ => "",
    });

    public string DP_CHALLENGE_NAME_AND_TYPE => $"[{DP_CHALLENGE_TYPE2}] {NAME}";

    // --- Difficulty

    public int MOB_POWER => STAGE?.MOB_POWER ?? 0;
    public string DP_MOB_POWER => (MOB_POWER > (MainHero?.BATTLE_POWER ?? 0) ? "[FF0000FF]" : "") + Texts.Number(MOB_POWER);

    public string DP_DIFFICULTY => (OPEN_LV - (MainDataManager.getUnitDataManager()?.getMainUnit().LEVEL ?? 0)) switch
    {
        <= 0 => "NORMAL",
        <= 2 => "DIFFICULT",
        _ => "HARD",
    };

    public string CHALLENGE_DIFFICULTY_DP
        => StageProvider.getDifficulty(MOB_POWER, STAGE?.DP_CURRENT_UNIT_BATTLE_POWER ?? 0);

    // --- The quests in the challenge's stage, and the experience that the hero can earn there

    public List<Quest>? LOC_QUEST
        => locQuestList ??= MainDataProvider.getQuestProvider()?.getLocationQuestList(STAGE_IDX);

    public int CHALLENGE_EXP
    {
        get
        {
            if (MainHero is not { } hero || STAGE == null)
                return 0;
            if (hero.LEVEL != checked_lv)
                (checked_lv, c_exp) = (hero.LEVEL, CountExperience(STAGE));
            return c_exp;
        }
    }

    public string EXP_RATIO => Texts.Fill("획득 가능한 경험치 : {0:#,0}", CHALLENGE_EXP);

    int CountExperience(Stage stage)
    {
        if (LOC_QUEST is not [var quest, ..])
        {
            Log.Error("No Quest Error");
            return 0;
        }
        if (MainDataProvider.getRewardProvider() is not { } rewards
            || MainDataProvider.getMonsterProvider() is not { } monsters)
            return 0;
        var variants = stage.BASE_STAGE_IDX < 1
            ? [stage] : MainDataProvider.getStageProvider()?.getStageListByBase(stage.BASE_STAGE_IDX) ?? [];
        return rewards.getRewardExp("QUEST", quest.QUEST_IDX) + rewards.getRewardExp("STAGE", stage.STAGE_IDX)
            + variants.Sum(variant => monsters.getStageMonsterExp(variant.STAGE_IDX));
    }
}

public partial class ChallengeGroup
{
    public Challenge? FIRST_CHALLENGE => null;
    public Challenge? MAIN_CHALLENGE => null;
    public Dictionary<int, Challenge>? CHAL_DIC => null;
    public List<Challenge>? CHALLENGE_LIST => null;
    public Stage? MAIN_STAGE => null;
    public Quest? OPEN_QUEST => null;
    public UserQuest? OPEN_USER_QUEST => null;
    public int SELECTED_DIFFICULTY { get => 0; set { } }
    public int MAIN_CHALLENGE_ORDER => 0;
    public bool ADMISSION_TOTAL => false;
    public string NEAR_CHALLENGE_POWER_DP => "";
    public void ADD(Challenge challenge, bool isSelected) { }
}
