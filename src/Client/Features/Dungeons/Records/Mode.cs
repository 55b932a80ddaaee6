using Larkfield;

namespace rk;

// Display properties of a mode, taken from its table row, its stage and the player's hero. `MODE_TYPE` selects the
// table.
public partial class Mode
{
    static UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.MAIN_UNIT;

    public string KEY => MODE_TYPE + "_" + MODE_GRADE;

    public Dungeon? DUNGEON => MainDataProvider.getDungeonProvider()?.getInfo(MODE_IDX);
    public Raid? RAID => MainDataProvider.getRaidProvider()?.getInfo(MODE_IDX);
    public Pvp? PVP => MainDataProvider.getPvpProvider()?.getInfo(MODE_IDX);

    T Read<T>(Func<Dungeon, T> ofDungeon, Func<Raid, T> ofRaid, Func<Pvp, T>? ofPvp, T none) => MODE_TYPE switch
    {
        "DUNGEON" when DUNGEON is { } dungeon => ofDungeon(dungeon),
        "RAID" when RAID is { } raid => ofRaid(raid),
        "PVP" when ofPvp != null && PVP is { } pvp => ofPvp(pvp),
        _ => none,
    };

    // --- The stage in which the mode is played

    public Stage? STAGE_INFO => Read(dungeon => dungeon.STAGE, raid => raid.STAGE,
        pvp => MainDataProvider.getStageProvider()?.getInfo(pvp.STAGE_IDX), StageProvider.EMPTY);

    public int STAGE_REQ_LV => STAGE_INFO?.RECOMMENDED_LEVEL ?? 0;
    public List<Item> REWARD_LIST => STAGE_INFO?.REWARD_LIST ?? [];
    public string? DP_MODE_STAGE_TYPE => STAGE_INFO?.STAGE_TYPE_LT;

    // --- Texts and pictures of the game mode

    public string DP_MODE_NAME => Read(dungeon => dungeon.DUNGEON_NAME, raid => raid.RAID_NAME, pvp => pvp.PVP_NAME, "") ?? "";
    public string MODE_SPRITE => Read(dungeon => dungeon.MODE_SPRITE, raid => raid.MODE_SPRITE, pvp => pvp.MODE_SPRITE, "") ?? "";
    public string DP_MODE_TYPE => L.T(KEY switch
    {
        "DUNGEON_NORMAL" => "일반 던전",
        "DUNGEON_HARD" => "정예 던전",
        "DUNGEON_ANCIENT" => "고대 던전",
        "RAID_NORMAL" => "일반 토벌대",
        "RAID_HARD" => "정예 토벌대",
        _ => "",
    })!;
    /// <summary>Hints for the boss fight.</summary>
    public string HINTS => Read(dungeon => dungeon.DESC, raid => raid.DESC, null, "") ?? "";
    public string DP_MODE_NAME_AND_TYPE => $"[{DP_MODE_TYPE}] {DP_MODE_NAME}";

    /// <summary>The boss in the stage of this game mode. If there are several, the last one in the table.</summary>
    public Monster? BOSS
        => (MainDataProvider.getStageMonsterProvider()?.getStageMonstersByStageIdx(STAGE_INFO?.STAGE_IDX ?? 0) ?? [])
            .Select(spawn => MainDataProvider.getMonsterProvider()?.getInfo(spawn.MOB_IDX))
            .LastOrDefault(monster => monster?.MOB_TYPE == "BOSS");
    public string MOB_SPRITE => BOSS?.MOB_SPRITE ?? "";

    // --- Entry conditions

    string ConditionKey => Read(dungeon => dungeon.DISPLAY_CONDITION_KEY, raid => raid.DISPLAY_CONDITION_KEY, null, "") ?? "";

    public int OPEN_HERO_LV => Read(dungeon => dungeon.OPEN_LV, raid => raid.OPEN_LV, null, 0);
    public bool IS_OPEN => Read(dungeon => dungeon.IS_OPEN, raid => raid.IS_OPEN, null, false);
    public bool IS_LOCKED => Read(dungeon => dungeon.IS_LOCKED, raid => raid.IS_LOCKED, null, false);
    public DisplayCondition? DISPLAY_COND => MainDataProvider.getDisplayConditionProvider()?.getInfo(ConditionKey, 0);

    /// <summary>The reason why the player can't enter this game mode yet.</summary>
    public string CLOSED_REASON => DISPLAY_COND is { IS_OPEN: false, LOCKED_STRING_DP: { Length: > 0 } reason }
        ? reason : Texts.Fill("영웅 레벨 {0}부터 들어갈 수 있습니다.", OPEN_HERO_LV);
    public Quest? OPEN_QUEST => null;
    public UserQuest? OPEN_USER_QUEST => null;

    // --- Difficulty and experience

    public int MODE_EXP => Read(dungeon => dungeon.EXP, raid => raid.EXP, null, 0);
    public string EXP_RATIO => Texts.Fill("획득 가능한 경험치 : {0:#,0}", MODE_EXP);
    public int MOB_POWER => Read(dungeon => dungeon.STAGE?.MOB_POWER ?? 0, raid => raid.STAGE?.MOB_POWER ?? 0, null, 0);

    /// <summary>The monsters' power, in red if it is higher than the main hero's.</summary>
    public string DP_MOB_POWER
        => (MainHero is { } hero && MOB_POWER > hero.BATTLE_POWER ? "[FF0000FF]" : "") + Texts.Number(MOB_POWER);
    public string MODE_DIFFICULTY_DP => StageProvider.getDifficulty(MOB_POWER, STAGE_INFO?.DP_CURRENT_UNIT_BATTLE_POWER ?? 0);
    public int DP_ORDER => Read(dungeon => dungeon.ORDER, raid => raid.ORDER, null, 0);

    // --- The reward for winning in a full party

    int FullPartyGoal
    {
        get
        {
            if (fpaIdx == 0 && STAGE_INFO is { STAGE_IDX: not 0 } stage)
            {
                var id = string.IsNullOrEmpty(stage.STAGE_ID)
                    ? MainDataProvider.getStageProvider()?.getStageId(stage.STAGE_IDX) : stage.STAGE_ID;
                fpaIdx = MainDataProvider.getAchievementProvider()?.getFullPartyAchievement(id ?? "") ?? 0;
            }
            return fpaIdx;
        }
    }

    public bool HAVE_FULL_PARTY_REWARD => FullPartyGoal > 0;
    public UserAchievement? FULL_PARTY_ACHIEVEMENT => MainDataManager.getQuestDataManager()?.getUserAchievement(FullPartyGoal);
    public List<Reward> FULL_PARTY_REWARD_LIST
        => MainDataProvider.getRewardProvider()?.getList("ACHIEVEMENT", $"{FullPartyGoal}") ?? [];
    public string FULL_PARTY_REWARD_TITLE_DP => DP_MODE_NAME + L.T(" 풀 파티 클리어 보상 정보");
}
