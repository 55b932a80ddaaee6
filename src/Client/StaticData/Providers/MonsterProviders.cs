using System.Globalization;

namespace Larkfield;

/// <summary>Provides the monster types.</summary>
public class MonsterProvider() : DataProviderLastRow<rk.Monster>("MOB_IDX", row => row.MOB_IDX)
{
    public override string RESOURCE_NAME => "MONSTER";

    public static bool IsNullOrEmpty(rk.Monster? monster) => monster is null or { MOB_IDX: 0 };

    public List<rk.Monster> getMonsterListByCategory(int category_idx) => GetRows("MOB_CATEGORY_IDX = ?", category_idx);
    public List<rk.Monster> getMonsterListByMobIdx(IEnumerable<int>? mob_idx_list)
        => this.GetRowsIn("MOB_IDX", mob_idx_list ?? []);
    public List<rk.Monster> getBossList(IEnumerable<int>? mob_idx_list)
        => this.GetRowsIn("MOB_TYPE IN ('BOSS', 'FIELDBOSS') AND MOB_IDX", mob_idx_list ?? []);

    /// <summary>Returns the monsters whose level is `level` or up to two lower.</summary>
    public List<rk.Monster> getMonsterListByNearLevel(int level) => GetRows("LEVEL BETWEEN ? AND ?", level - 2, level);

    /// <summary>Returns the total experience of all monsters that spawn in a stage.</summary>
    public int getStageMonsterExp(int stage_idx)
        => QueryScalarInt(
            "SELECT SUM(MOB_EXP) FROM STAGE_MONSTER a JOIN MONSTER b ON a.MOB_IDX = b.MOB_IDX WHERE a.STAGE_IDX = ?",
            stage_idx);
}

/// <summary>Provides the buttons of the world map. Areas contain locations, and locations contain stages; each of them
/// has a row.</summary>
public class AreaProvider : DataProvider<rk.Area>
{
    Dictionary<int, rk.Area> dic = [], loc_stage_dic = [];
    readonly Dictionary<int, List<rk.Area>> area_loc_dic = [], loc_stage_list_dic = [];

    public override string RESOURCE_NAME => "AREA";

    // the area that the world map shows, and the location selected there
    public rk.Area? SELECTED_WORLD_AREA { get; set; }
    public rk.Area? SELECTED_GUARD { get; set; }

    public override void ThreadInit()
    {
        base.ThreadInit();
        dic = list.IndexBy(row => row.AREA_IDX);
        loc_stage_dic = list.IndexBy(row => row.LOCATION_IDX);
        foreach (var row in list)
        {
            VLUtil.AddDicList(area_loc_dic, row.AREA_IDX, row);
            VLUtil.AddDicList(loc_stage_list_dic, row.LOCATION_IDX, row);
        }
    }

    public rk.Area? getInfo(int area_idx) => dic.GetValueOrDefault(area_idx);
    public rk.Area? getInfo(string key) => TableKey.TryParse(key, out var idx) ? getInfo(idx) : null;

    public List<rk.Area> getLocationList(int area_idx) => area_loc_dic.GetValueOrDefault(area_idx) ?? [];
    public List<rk.Area> getStageList(int location_idx) => loc_stage_list_dic.GetValueOrDefault(location_idx) ?? [];
    public rk.Area? getAreaByLocationIdx(int location_idx) => loc_stage_dic.GetValueOrDefault(location_idx);

    public List<rk.Stage> getStageListInLocation(int location_idx)
        => [.. getStageList(location_idx).Select(row => MainDataProvider.getStageProvider()?.getInfo(row.STAGE_IDX ?? ""))
            .OfType<rk.Stage>()];
    public List<rk.Stage> getStageListInArea(int area_idx)
        => [.. getLocationList(area_idx).SelectMany(row => getStageListInLocation(row.LOCATION_IDX))];

    /// <summary>Returns the table row of the world map's button for a stage, or for the stage on which it is
    /// based.</summary>
    public rk.Area? getAreaByStageIdx(int location_idx, int stage_idx, int base_stage_idx)
    {
        var (stage, baseStage) =
            (stage_idx.ToString(CultureInfo.InvariantCulture), base_stage_idx.ToString(CultureInfo.InvariantCulture));
        return getStageList(location_idx).Find(row => row.STAGE_IDX == stage || row.STAGE_IDX == baseStage);
    }
}
