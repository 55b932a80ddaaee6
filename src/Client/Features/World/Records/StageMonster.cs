using Larkfield;

namespace rk;

public partial class StageMonster
{
    const long ExpFactor = 1200;

    public Monster? MONSTER { get => mon ??= MainDataProvider.getMonsterProvider()?.getInfo(MOB_IDX); set => mon = value; }
    public Stage? CURRENT_STAGE => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    public Stage SPAWN_STAGE
    {
        get
        {
            if (MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX) is { } stage)
                return stage;
            Log.Error("No Stage");
            return new();
        }
    }

    public string MONSTER_NAME_DP => MONSTER?.MOB_NAME ?? "";
    public string DP_MONSTER_LEVEL_AND_NAME => MONSTER is { } monster ? $"Lv.{monster.LEVEL} {monster.MOB_NAME}" : "";
    public string EXP_RATIO => MONSTER is { } monster ? Texts.Fill("획득 가능한 경험치 : {0:#,0}", monster.MOB_EXP * ExpFactor) : "";

    /// <summary>The levels of all monsters that count towards the same collection as this one, for example "Lv.3 ~
    /// Lv.7". Empty if this monster counts towards none.</summary>
    public string MONSTER_LEVEL_DP
    {
        get
        {
            var categories = MainDataProvider.getCategoryProvider();
            if (MONSTER is not { MOB_IDX: not 0 } own
                || categories?.getCollectionCategoryByIdx(own.MOB_IDX) is not { CATEGORY_SEQ: >= 1 } entry
                || categories.getCollectionCategoryListByType(entry.TARGET_TYPE ?? "") is not { Count: > 0 } group)
                return "";
            if (group.Count == 1)
                return Texts.Fill("Lv. {0}", own.LEVEL);
            int[] levels =
                [.. group.Select(row => MainDataProvider.getMonsterProvider()?.getInfo(row.CATEGORY_IDX)?.LEVEL)
                    .OfType<int>().Order()];
            return levels switch
            {
                [] => "",
                [_] => Texts.Fill("Lv.{0}", own.LEVEL),
                [var lowest, .., var highest] when lowest != highest => Texts.Fill("Lv.{0} ~ Lv.{1}", lowest, highest),
                _ => Texts.Fill("Lv.{0}", levels[0]),
            };
        }
    }

    public string MONSTER_TYPE_DP
        => _monster_type == "" && MONSTER is { MOB_IDX: not 0 } monster ? _monster_type = monster.MONSTER_TYPE_DP : _monster_type;

    public string MONSTER_TYPE_ICON_DP => _icon_name != "" ? _icon_name : _icon_name = MONSTER_TYPE_DP switch
    {
        "인간형" => "Icon_Tribe_Human,Atlas_Common_01",
        "정령형" => "Icon_Tribe_Spirit,Atlas_Common_01",
        "거인형" => "Icon_Tribe_Giant,Atlas_Common_01",
        "악마형" => "Icon_Tribe_Demon,Atlas_Common_01",
        "동물형" => "Icon_Tribe_Animal,Atlas_Common_01",
        "구조물" => "Icon_Tribe_Object,Atlas_Common_01",
        _ => "",
    };

    public bool IS_FIELD_BOSS
    {
        get
        {
            if (MONSTER == null)
                Log.Error($"{MOB_IDX}, no mob error");
            return MONSTER?.MOB_TYPE == "FIELDBOSS";
        }
    }

    /// <summary>The text that tells the player how often the stage's field boss appears. Null if it appears less than
    /// twice a day.</summary>
    public string? FIELD_BOSS_SPAWN_DP
        => MainDataProvider.getFieldBossProvider()?.getFieldBossListByStage(STAGE_IDX) is [var first, var second, ..]
            && int.TryParse(first.SPAWN_AT, out var a) && int.TryParse(second.SPAWN_AT, out var b)
            ? Texts.Fill("매 시간 {0}분에 등장하며,\n{1}시간마다 등장합니다.", a % 100, (b - a) / 100) : null;

    /// <summary>Whether the world map offers to walk to the monster from the player's current stage.</summary>
    public bool IS_WORLDMAP_ABLE_CHASE => CURRENT_STAGE switch
    {
        { FIELD_TYPE: "ID" } here => here.STAGE_TYPE is "RVR" or "GUILD_RVR" && here.STAGE_IDX == SPAWN_STAGE.STAGE_IDX,
        { FIELD_TYPE: "MMO", STAGE_TYPE: "NORMAL", DEFAULT_CHANNEL_COUNT: 0 } here => here.STAGE_IDX != SPAWN_STAGE.STAGE_IDX,
        { FIELD_TYPE: "MMO", STAGE_TYPE: "ESCORT" } => false,
        _ => TraceUtil.IsWalkable(SPAWN_STAGE.STAGE_IDX),
    };
}
