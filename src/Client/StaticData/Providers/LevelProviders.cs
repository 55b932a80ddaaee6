namespace Larkfield;

/// <summary>Provides the experience needed for each level. Heroes and item types each have their own level
/// table.</summary>
public class LevelExpProvider() : DataProviderDicInt<rk.LevelExp>(row => row.LVEXP_IDX)
{
    sealed class Track
    {
        public readonly Dictionary<int, rk.LevelExp> Levels = [];
        public readonly Dictionary<int, int> ExpBefore = [];
        public int MaxLevel;
    }

    readonly Dictionary<string, Track> tracks = [];

    public override string RESOURCE_NAME => "LEVEL_EXP";

    /// <summary>Builds the level tables. Requires the rows of each table to be adjacent and sorted by level.</summary>
    public override void ThreadInit()
    {
        base.ThreadInit();
        var total = 0;
        foreach (var row in list)
        {
            if (!tracks.TryGetValue(row.LVEXP_KEY ?? "", out var track))
            {
                tracks[row.LVEXP_KEY ?? ""] = track = new();
                total = 0;
            }
            track.Levels[row.LEVEL] = row;
            track.ExpBefore[row.LEVEL] = total;
            track.MaxLevel = Math.Max(track.MaxLevel, row.LEVEL);
            total += row.EXP;
        }
    }

    Track? Find(string? lv_key) => tracks.GetValueOrDefault(lv_key ?? "");

    /// <summary>Returns the experience needed to complete the level, or -1 for an unknown level.</summary>
    public int getLevelExp(string? lv_key, int lv) => getInfoByKeyLv(lv_key, lv)?.EXP ?? -1;
    public rk.LevelExp? getInfoByKeyLv(string? lv_key, int lv) => Find(lv_key)?.Levels.GetValueOrDefault(lv);

    /// <summary>Returns the maximum level. The table has a row for each level below it.</summary>
    public int getMaxLevel(string? lv_key) => Find(lv_key)?.MaxLevel + 1 ?? 0;
    public List<rk.LevelExp> getLevelExpListbyKey(string? lv_key) => list.FindAll(row => row.LVEXP_KEY == lv_key);

    /// <summary>Returns the total experience needed to reach the level.</summary>
    public int getAccInfoByUserItem(string? key, int lv) => Find(key)?.ExpBefore.GetValueOrDefault(lv) ?? 0;

    /// <summary>Adds experience to an item that has just reached level `lv`, and returns its new level and remaining
    /// experience. `key` is the LVEXP_KEY of the item's rows in the experience table. Stops at the maximum item
    /// level.</summary>
    public void getLevelAndExpByAmount(string? key, int lv, int amount, out int res_lv, out int res_lv_exp)
    {
        (res_lv, res_lv_exp) = (0, 0);
        for (; getInfoByKeyLv(key, lv) is { } row; lv++)
        {
            if (amount < row.EXP || row.LEVEL >= SettingProvider.GlobalSetting.ITEM_LEVELUP_MAX)
            {
                (res_lv, res_lv_exp) = (row.LEVEL, Math.Min(amount, row.EXP));
                return;
            }
            amount -= row.EXP;
        }
    }
}

/// <summary>Provides the stats and bonuses that levels grant. Don't modify the returned lists.</summary>
public class LevelStatProvider : DataProviderDicInt<rk.LevelSt>
{
    // The rows by keys of the form "TYPE_KEY_LEVEL" and "TYPE_LEVEL".
    readonly Dictionary<string, List<rk.LevelSt>> type_key_lv_dic = [], type_lv_dic = [];
    readonly Dictionary<string, List<rk.LevelStatGroup>> type_key_lv_list_dic = [];

    public override string RESOURCE_NAME => "LEVEL_ST";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
        {
            var level = $"{row.LV_TYPE}_{row.LV_KEY}_{row.LEVEL}";
            if (!type_key_lv_dic.ContainsKey(level))
                VLUtil.AddDicList(type_key_lv_list_dic, $"{row.LV_TYPE}_{row.LV_KEY}",
                    new() { LV_TYPE = row.LV_TYPE, LV_KEY = row.LV_KEY, LEVEL = row.LEVEL });
            VLUtil.AddDicList(type_key_lv_dic, level, row);
            VLUtil.AddDicList(type_lv_dic, $"{row.LV_TYPE}_{row.LEVEL}", row);
        }
    }

    public List<rk.LevelSt> getLevelStatList(string? type, string? lv_key, int level)
        => type_key_lv_dic.GetValueOrDefault($"{type}_{lv_key}_{level}") ?? [];

    /// <summary>Returns the bonus that a level grants, such as a VIP level. Returns an empty row with the value 0 if
    /// there is none.</summary>
    public rk.LevelSt getLevelStat(string? type, string? lv_key, int level)
        => getLevelStatList(type, lv_key, level).FirstOrDefault() ?? new();

    public List<rk.LevelStatGroup> getLevelStatGroupList(string? type, string? lv_key)
        => type_key_lv_list_dic.GetValueOrDefault($"{type}_{lv_key}") ?? [];
    public List<rk.LevelSt> getLevelStatByTypeLevel(string? type, int level)
        => type_lv_dic.GetValueOrDefault($"{type}_{level}") ?? [];
}
