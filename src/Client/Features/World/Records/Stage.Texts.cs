using Larkfield;

namespace rk;

// Display texts of a stage.
public partial class Stage
{
    public string? FIELD_TYPE_SHOW => L.T(FIELD_TYPE switch { "MMO" => "오픈 필드", "ID" => "인스턴스던전", _ => "" });

    public string? STAGE_TYPE_DP => STAGE_TYPE switch
    {
        "NORMAL" => L.T("일반"),
        "PVP" => L.T("결투장"),
        "GUILD_TOWN" => L.T("길드 마을"),
        "SINGLE" => L.T("싱글 던전"),
        "DUNGEON" or "HERO_DUNGEON" or "RAID" or "HERO_RAID" or "PVP2" => STAGE_TYPE_LT,
        _ => STAGE_TYPE,
    };

    /// <summary>The name of the stage's mode.</summary>
    public string? STAGE_TYPE_LT
    {
        get
        {
            var name = STAGE_TYPE switch
            {
                "DUNGEON" => "일반 던전",
                "HERO_DUNGEON" => "정예 던전",
                "RAID" => "일반 토벌대",
                "HERO_RAID" => "정예 토벌대",
                "PVP" or "PVP2" or "GUILD_WAR" => "전장",
                "ANCIENT" => "고대 던전",
                _ => "",
            };
            if (name == "")
                Log.Error(STAGE_TYPE ?? "");
            return L.T(name);
        }
    }

    /// <summary>A random loading tip of the stage. Each read may return a different one.</summary>
    public string LOADING_TIP_DP
        => MainDataProvider.getLoadingTipProvider()?.getList((TIP_LIST ?? "").Split(',')) is { Count: > 0 } tips
            ? L.T(tips[Random.Shared.Next(tips.Count)].DESC) ?? "" : "";

    public string? FIELD_INFO => MainDataProvider.getAreaProvider()?.getAreaByLocationIdx(LOCATION_IDX) is { } area
        ? $"{area.LOCATION_NAME} - {STAGE_NAME}"
        : STAGE_TYPE is "GUILD_TOWN" or "TUTO" ? STAGE_NAME : L.T("Area 정보 없음");

    public string SPRITE_QUEST_TYPE => MainDataManager.getQuestDataManager()?.getQuestTypeByStage(STAGE_IDX) switch
    {
        "MAIN" or "HERO" => "Icon_MainQuest",
        "SUB" => "Icon_SubQuest",
        "REPEAT" => "Icon_RepeatQuest",
        _ => "",
    };

    // --- How difficult the stage is for the main hero

    static UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.getMainUnit();

    public string DIFFICULTY => (RECOMMENDED_LEVEL - (MainHero?.LEVEL ?? 0)) switch
    {
        <= 0 => "NORMAL",
        <= 2 => "DIFFICULT",
        _ => "HARD",
    };

    public string DP_DIFFICULTY_AND_LV
        => L.T(DIFFICULTY switch { "NORMAL" => "적정", "DIFFICULT" => "어려움", _ => "매우 어려움" })
            + L.T(" (최소 Lv. ") + RECOMMENDED_LEVEL + ")";

    public int DP_CURRENT_UNIT_BATTLE_POWER => MainHero?.BATTLE_POWER ?? 0;

    // --- Result of a match or dungeon

    public string? CLEAR_MESSAGE => L.T((CLEAR_TYPE, CLEAR_INFO) switch
    {
        ("NEXUS", _) => "넥서스 파괴",
        ("KILL", "WIN") => "시간 종료, 더 많은 포인트",
        ("KILL", "LOSE") => "시간 종료, 더 적은 포인트",
        ("KILL", _) => "무승부",
        ("PVP_LEAVE", _) => "상대 팀 전원 탈주",
        _ => "",
    });

    public string? REBIRTH_TITLE => L.T(IS_CHALLENGE_STAGE == "Y" ? "도전 실패" : "영웅이 사망했습니다.");

    public string? REBIRTH_STRING => OffersOnDeath("REBIRTH_FREE") || IS_REBIRTH_PAID ? L.T("부활하시겠습니까?")
        : IS_RETRY ? Texts.Fill("{0}에서 나가시겠습니까?", STAGE_NAME) : "";

    public string? REBIRTH_SUB_STRING => L.T(
        OffersOnDeath("REBIRTH_FREE") ? "[B4B4B4FF](무덤 부활 시, 한동안[-] [FF8080FF]부활 후유증[-][B4B4B4FF]에 걸립니다.)[-]"
        : IS_RETRY ? "[B4B4B4FF](재도전할 경우, 입장 가능 횟수가 차감됩니다.)[-]"
        : STAGE_TYPE == "GUILD_WAR" ? "[B4B4B4FF](게임을 강제로 종료할 경우, 패배 처리될 수 있습니다.)[-]"
        : "");

    public string RETRY_STRING => MainDataManager.getTryCountDataManager()?.GetInfo(TryCountIdx) is { } tries
        ? $"입장 가능 횟수 : {tries.REMAIN_CNT} / {tries.TRY_CNT.MAX_TRY_CNT}" : "";

    int TryCountIdx
        => PVP_INFO?.TRY_CNT_IDX ?? DUNGEON_INFO?.TRY_CNT_IDX ?? RAID_INFO?.TRY_CNT_IDX ?? CHALLENGE_INFO?.TRY_CNT_IDX ?? 0;

    // --- Realm war stages, one for each range of levels

    public List<Stage> RVR_ORDER_LIST => MainDataProvider.getStageProvider()?.getRVRStageOrderList() ?? [];

    // The highest hero level for which this realm war stage is meant, or 0 if it has no limit.
    int current_rvr_max_level => MainDataProvider.getStageProvider()?.getRVRCurStageMaxLevel(this) ?? 0;

    public string CURRENT_RVR_MAX_LEVEL_DP
        => current_rvr_max_level is not 0 and var max ? $"Lv. {RECOMMENDED_LEVEL} ~ Lv. {max}" : $"Lv. {RECOMMENDED_LEVEL}";

    public bool IS_RVR_MAX_LEVEL
    {
        get
        {
            if (MainDataManager.getUnitDataManager()?.MAIN_UNIT is { } hero)
                return hero.LEVEL == current_rvr_max_level;
            Log.Error("No MainUnit");
            return false;
        }
    }
}
