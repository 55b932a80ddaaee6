namespace Larkfield;

/// <summary>Provides the stages: fields, dungeons and battlegrounds. A stage can be a variant of another one, its base
/// stage.</summary>
public class StageProvider() : DataProviderLastRow<rk.Stage>("STAGE_IDX", row => row.STAGE_IDX)
{
    const string WithVariants = "(STAGE_IDX = ? OR BASE_STAGE_IDX = ?)";

    // Types of stages that are excluded from automatic walking.
    static readonly HashSet<string?> worldMapTypeFilter =
        ["DUNGEON", "HERO_DUNGEON", "RAID", "HERO_RAID", "ESCORT2", "INFINITE", "WEEKDUNGEON", "EXPDUNGEON", "GOLDDUNGEON",
            "RVR", "GUILD_TOWN"];
    static readonly HashSet<string?> autoChaseFilter = ["DUNGEON", "HERO_DUNGEON", "RAID", "HERO_RAID", "ANCIENT"];
    static readonly HashSet<string?> guildRvRTypeFilter = [.. worldMapTypeFilter, "GUILD_RVR"];

    readonly Dictionary<long, string?> dicStageType = [];
    rk.Stage? Lobby;
    List<rk.Stage>? raid_stage_list, dungeon_stage_list;

    public override string RESOURCE_NAME => "STAGE";

    public override void ThreadInit()
    {
        foreach (var row in Query("SELECT STAGE_IDX, STAGE_TYPE FROM STAGE"))
            dicStageType[row.STAGE_IDX] = row.STAGE_TYPE;
    }

    public override void InitSerial() => Lobby = getLobbies().FirstOrDefault();

    public static bool IsNullOrEmpty(rk.Stage? stage) => stage is null or { STAGE_IDX: 0 };
    public static rk.Stage GetEmptyIfNull(rk.Stage? stage) => IsNullOrEmpty(stage) ? EMPTY : stage!;

    public rk.Stage? GetInfoById(string stage_id) => GetOneRow("STAGE_ID = ?", stage_id);
    public string? getStageType(long stage_idx) => dicStageType.GetValueOrDefault(stage_idx);

    /// <summary>Returns the STAGE_ID of the stage or of one of its variants, or an empty string if none has
    /// one.</summary>
    public string getStageId(int stage_idx)
        => GetOneRow(WithVariants + " AND STAGE_ID != ''", stage_idx, stage_idx)?.STAGE_ID ?? "";

    public List<rk.Stage> getListByType(string stage_type) => GetRows("STAGE_TYPE = ?", stage_type);
    public rk.Stage? getListByTypeBase(string stage_type) => getListByType(stage_type).FirstOrDefault();
    public List<rk.Stage> getStageListByStageName(string stage_name) => GetRows("STAGE_NAME = ?", stage_name);

    /// <summary>Returns the stage, and all stages that name it in BASE_STAGE_IDX.</summary>
    public List<rk.Stage> getStageListByBase(int stage_idx) => GetRows(WithVariants, stage_idx, stage_idx);

    public List<rk.Stage> getLobbies() => GetRows("FIELD_TYPE = 'LOBBY'");
    public rk.Stage? getLobby() => Lobby;

    // The returned lists are cached. Don't modify them.
    public List<rk.Stage> getRaidStageList() => raid_stage_list ??= GetRows("STAGE_IDX IN (SELECT STAGE_IDX FROM RAID)");
    public List<rk.Stage> getDungeonStageList() => dungeon_stage_list ??= GetRows("STAGE_IDX IN (SELECT STAGE_IDX FROM DUNGEON)");

    public Dictionary<int, rk.Stage> getInifniteStageList(string[] ids)
        => this.GetRowsIn("STAGE_IDX", ids).IndexBy(row => row.STAGE_IDX);

    // The stages of the realm war, lowest level first.

    public List<rk.Stage> getRVRStageOrderList() => [.. getListByType("RVR").OrderBy(stage => stage.RECOMMENDED_LEVEL)];

    /// <summary>Returns the maximum hero level for a stage of the realm war, or 0 for the last stage, which has no
    /// limit.</summary>
    public int getRVRCurStageMaxLevel(rk.Stage stage)
    {
        if (stage.STAGE_TYPE != "RVR")
        {
            Log.Error("Current Stage is Not RVR");
            return 0;
        }
        var stages = getRVRStageOrderList();
        var next = stages.FindIndex(other => other.STAGE_IDX == stage.STAGE_IDX) + 1;
        return next < stages.Count ? stages[next].RECOMMENDED_LEVEL - 1 : 0;
    }

    public static string getDifficulty(float stage_power, float user_power)
        => Formulas.Value(SettingProvider.GlobalSetting.STAGE_DIFFICULTY, ("MOB_POWER", stage_power),
            ("BATTLE_POWER", user_power)) switch
        {
            0 => "EASY",
            1 => "NORMAL",
            _ => "HARD",
        };

    /// <summary>Returns which kind of party list to show in a stage of this type, or an empty string to show
    /// none.</summary>
    public string GetPartyGridType(string? stage_type) => stage_type switch
    {
        "TUTO" or "TUTO_BOSS" => "",
        "NORMAL" or "GUILD_TOWN" or "RVR" or "CLASH_ROYAL" or "GUILD_SIEGE" => "NORMAL",
        _ => "MODE",
    };

    /// <summary>Whether automatic walking can lead the hero out of this type of stage.</summary>
    public bool IsTraceableStage(string? stage_type) => !worldMapTypeFilter.Contains(stage_type);
    public bool IsTraceableGuildRvR(string? stage_type) => !guildRvRTypeFilter.Contains(stage_type);

    /// <summary>Whether the hero automatically pursues monsters in this type of stage.</summary>
    public bool IsAutoChaseStage(string? stage_type) => autoChaseFilter.Contains(stage_type);
}
