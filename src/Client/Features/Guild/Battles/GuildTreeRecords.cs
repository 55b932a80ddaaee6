using System.Globalization;
using Larkfield;

namespace rk;

// Display properties of the guild's tree. Main thread only, because they read the state managers.
public partial class UserGuildTree
{
    static GuildDataManager? Guilds => MainDataManager.getGuildDataManager();
    static GlobalSettingStruct Settings => SettingProvider.GlobalSetting;
    static TryCnt? Counter(string key) => MainDataProvider.getTryCountProvider()?.getInfoByKey(key);

    // --- Levels

    /// <summary>The table row of the guild tree's current level.</summary>
    public GuildTree? GUILD_TREE => MainDataProvider.getGuildTreeProvider()?.getInfo(TREE_LEVEL);
    public GuildTree? NEXT_TREE => MainDataProvider.getGuildTreeProvider()?.getInfo(TREE_LEVEL + 1);
    public bool IS_NEXT_LEVEL_EXISTS => NEXT_TREE != null;
    public string TREE_LEVELING_DP => $"Lv.{TREE_LEVEL} >>>>> Lv.{TREE_LEVEL + 1}";
    public int NEXT_LEVELUP_TIME => (NEXT_TREE?.LEVELUP_TIME ?? 0) / 60;

    public string NEXT_LEVEL_CONDITION_DP => NEXT_TREE is { } next
        ? Texts.Fill("필요 길드 Lv.{0}, 필요 길드 자금: {1:#,0} 소요 시간: {2}시간", next.OPEN_LEVEL, next.LEVELUP_VALUE, NEXT_LEVELUP_TIME)
        : L.T("더 이상 성장시킬 수 없습니다.") ?? "";

    public bool CHECK_LEVEL => NEXT_TREE is { } next && Guilds?.getUserGuild() is { } guild && guild.LEVEL >= next.OPEN_LEVEL;
    public bool CHECK_MONEY => NEXT_TREE is { } next && CostUtil.checkGuildCost(next.LEVELUP_TYPE, next.LEVELUP_VALUE);
    public string GUILD_PRODUCT_NAME_LIST_DP => "";

    // --- The guild tree's growth to its next level

    /// <summary>The time until the guild's tree reaches its next level.</summary>
    internal TimeSpan GrowthLeft => TimerUtil.getLeftToResetTime(LEVEL_UP_TIME);

    /// <summary>The share of the guild tree's growth time that is left, from 1 down to 0.</summary>
    public float TREE_LEVEL_UP_TIME_SLIDER => NEXT_TREE is { LEVELUP_TIME: > 0 } next && GrowthLeft > TimeSpan.Zero
        ? (float)GrowthLeft.TotalMinutes / next.LEVELUP_TIME : 0;

    /// <summary>How much sooner the guild's tree reaches its next level thanks to the entered donation, as text. Shows
    /// no days, because no level takes a whole day.</summary>
    public string DP_DECREASE_LEVEL_UP_TIME => TimeSpan.FromSeconds(DECREASE_LEVEL_UP_TIME) switch
    {
        { TotalSeconds: < 60 } => $"{DECREASE_LEVEL_UP_TIME}초",
        { TotalHours: < 1 } time => $"{time.Minutes}분 {time.Seconds}초",
        var time => $"{time.Hours}시간 {time.Minutes}분 {time.Seconds}초",
    };

    // --- Affection ("love") for the tree

    public string GUILD_TREE_LOVE_DP
        => GUILD_SEQ == 0 ? "" : Texts.Fill("♡ 애정도 : {0} / {1}", TREE_LOVE, Settings.GUILD_TREE_LOVE_MAX_VALUE);

    public string LOVE_STATUS_DP => Counter("GUILD_LOVE") is not { } row ? "0/1"
        : $"{MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX)?.CNT ?? 0}/{row.CNT}";

    public float TREE_LOVE_SLIDER
        => Settings.GUILD_TREE_LOVE_MAX_VALUE == 0 ? 0 : (float)TREE_LOVE / Settings.GUILD_TREE_LOVE_MAX_VALUE;
    public string TREE_LOVE_INIT_TIME => Counter("GUILD_LOVE")?.DP_RESET_TIME ?? "";
    public int CURRENT_TREE_LOVE_GROUP => GroupOf(TREE_LOVE);
    public int TREE_LOVE_GROUP => GroupOf(BEFORE_TREE_LOVE);

    // Returns which range of affection points the value falls into. A value equal to a threshold belongs to the next
    // range.
    static int GroupOf(int love)
    {
        var bounds = Settings.GUILD_TREE_LOVE_GROUP ?? [];
        return Array.FindIndex(bounds, bound => love < bound) is >= 0 and var group ? group : bounds.Length;
    }

    // --- The reward that the player can collect from the guild tree

    public UserTryCnt REWARD_USER_TRY_CNT => Counter("GUILD_TREE_REWARD") is not { } row ? TryCountDataManager.EMPTY
        : MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX) ?? new() { TRY_CNT_IDX = row.TRY_CNT_IDX };
    public bool IS_JOIN_TODAY => Guilds?.IsJoinGuildToday() == true;
}

public partial class GuildTreeAction
{
    public string DESCRIPTION_DP => string.Format(CultureInfo.InvariantCulture, DESCRIPTION ?? "", INCREASE_LOVE);
    public string COST_DP => COST_TYPE is "GEM" or "GLD" or "GM1" ? Texts.Fill("{0:#,0}", COST_VALUE) : L.T("무료") ?? "";
    public string? COST_ICON_DP => string.IsNullOrEmpty(COST_TYPE) ? COST_TYPE : CostUtil.getCostSprite(COST_TYPE);
}
