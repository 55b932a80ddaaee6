namespace Larkfield;

/// <summary>Provides the table CHALLENGE. It also contains the floors of the infinite tower, whose numbers are in
/// DP_ORDER.</summary>
public class ChallengeProvider() : DataProviderDicIntPK<rk.Challenge>("CHALLENGE_SEQ")
{
    List<rk.Challenge> chg_list = [];
    HashSet<int> stage_challenge_hash = [];
    OrderedDictionary<string, rk.Challenge> chg_type_dp_dic = [];

    /// <summary>The highest floor of the infinite tower.</summary>
    public int INFINITE_END_FLOOR;

    public override string RESOURCE_NAME => "CHALLENGE";

    public override void ThreadInit()
    {
        chg_list = Query("SELECT * FROM CHALLENGE ORDER BY CHALLENGE_SEQ");
        stage_challenge_hash = [.. chg_list.Select(row => row.STAGE_IDX)];
        chg_type_dp_dic = Modes.ByType(chg_list, row => row.CHALLENGE_TYPE, row => row.OPEN_LV);
        INFINITE_END_FLOOR = chg_list.Count(row => row.CHALLENGE_TYPE == "INFINITE");
    }

    public static bool IsNullOrEmpty(rk.Challenge? row) => row is null or { CHALLENGE_SEQ: 0 };

    public List<rk.Challenge> getList() => chg_list;
    public List<rk.Challenge> getChallengeListByType(string type) => chg_list.FindAll(row => row.CHALLENGE_TYPE == type);
    public List<rk.Challenge> getLevelUpGuideList()
        => chg_list.FindAll(row => row.CHALLENGE_TYPE is not ("INFINITE" or "SINGLE"));

    /// <summary>Returns the challenge of this type with the lowest required level.</summary>
    public rk.Challenge? getInfoByChallengeType(string type) => chg_type_dp_dic.GetValueOrDefault(type);
    public rk.Challenge? getInfoByStageIdx(int stage_idx)
        => hasChallengeStage(stage_idx) ? chg_list.Find(row => row.STAGE_IDX == stage_idx) : null;
    public bool hasChallengeStage(int stage_idx) => stage_challenge_hash.Contains(stage_idx);

    public rk.Challenge? getInfiniteInfoByFloor(int floor)
        => chg_list.Find(row => row.CHALLENGE_TYPE == "INFINITE" && row.DP_ORDER == floor);
    public rk.Challenge? getInfiniteNextFloor(int floor) => getInfiniteInfoByFloor(floor + 1);

    /// <summary>Returns the floors of the infinite tower, with their stages loaded.</summary>
    public List<rk.Challenge> getInfiniteTowerList()
    {
        var floors = getChallengeListByType("INFINITE");
        var stages = MainDataProvider.getStageProvider()!.getInifniteStageList(
            [.. floors.Where(floor => floor.INFINITE_STAGE == null).Select(floor => $"{floor.STAGE_IDX}")]);
        foreach (var floor in floors)
            floor.INFINITE_STAGE ??= stages.GetValueOrDefault(floor.STAGE_IDX);
        return floors;
    }

    /// <summary>Returns the challenges for the selection screen: one per type, but all weekday dungeons that are
    /// currently open.</summary>
    public List<rk.Challenge> getChallengeSelectList()
        => [.. Modes.All(chg_type_dp_dic, "No Challenge!").SelectMany(first
            => first.CHALLENGE_TYPE == "WEEK_DUNGEON" ? getChallengeListByType("WEEK_DUNGEON").FindAll(IsOpenNow) : [first])];

    // Whether a weekday dungeon is open. Today's opening hours come from the server; it counts as closed until they are
    // loaded.
    static bool IsOpenNow(rk.Challenge row)
        => MainDataManager.getDungeonDataManager()?.getChallengeInfo(row.CHALLENGE_SEQ) is { } today
        && TimerUtil.getLeftToResetTime(today.OPEN_AT) <= TimeSpan.Zero
        && TimerUtil.getLeftToResetTime(today.CLOSE_AT) >= TimeSpan.Zero;
}

/// <summary>Provides the party dungeons.</summary>
public class DungeonProvider() : DataProviderDicInt<rk.Dungeon>(row => row.DUNGEON_IDX)
{
    Dictionary<int, rk.Dungeon> stage_dungeon_dic = [];
    OrderedDictionary<string, rk.Dungeon> dungeon_type_dic = [];

    public override string RESOURCE_NAME => "DUNGEON";

    public override void ThreadInit()
    {
        base.ThreadInit();
        stage_dungeon_dic = list.IndexBy(row => row.STAGE_IDX);
        dungeon_type_dic = Modes.ByType(list, row => row.TYPE, row => row.OPEN_LV);
    }

    public static bool IsNullOrEmpty(rk.Dungeon? row) => row is null or { DUNGEON_IDX: 0 };

    public rk.Dungeon? getStageDungeonInfo(int stage_idx) => stage_dungeon_dic.GetValueOrDefault(stage_idx);
    public List<rk.Dungeon> getDungeonSelectList() => Modes.All(dungeon_type_dic, "No Dungeon!");
}

/// <summary>The game's raids, from the table RAID.</summary>
public class RaidProvider() : DataProviderDicInt<rk.Raid>(row => row.RAID_IDX)
{
    Dictionary<int, rk.Raid> stage_raid_dic = [];
    OrderedDictionary<string, rk.Raid> raid_type_dic = [];

    public override string RESOURCE_NAME => "RAID";

    public override void ThreadInit()
    {
        base.ThreadInit();
        stage_raid_dic = list.IndexBy(row => row.STAGE_IDX);
        raid_type_dic = Modes.ByType(list, row => row.TYPE, row => row.OPEN_LV);
    }

    public static bool IsNullOrEmpty(rk.Raid? row) => row is null or { RAID_IDX: 0 };

    public rk.Raid? getStageRaidInfo(int stage_idx) => stage_raid_dic.GetValueOrDefault(stage_idx);
    public List<rk.Raid> getRaidSelectList() => Modes.All(raid_type_dic, "No Raid!");
}

/// <summary>Provides the PvP modes.</summary>
public class PvpProvider() : DataProviderDicInt<rk.Pvp>(row => row.PVP_IDX)
{
    Dictionary<string, rk.Pvp> dic2 = [];
    Dictionary<int, rk.Pvp> stageDic = [];

    public override string RESOURCE_NAME => "PVP";

    public override void ThreadInit()
    {
        base.ThreadInit();
        dic2 = list.IndexBy(row => row.PVP_TYPE);
        stageDic = list.IndexBy(row => row.STAGE_IDX);
    }

    public static bool IsNullOrEmpty(rk.Pvp? row) => row is null or { PVP_IDX: 0 };

    public rk.Pvp? getInfoByType(string type) => dic2.GetValueOrDefault(type);
    public rk.Pvp? getStagePvpInfo(int stage_idx) => stageDic.GetValueOrDefault(stage_idx);

    public static string GetCampName(int camp) => camp switch
    {
        1 => L.T("레드팀")!,
        2 => L.T("블루팀")!,
        1001 => L.T("구원자")!,
        1002 => L.T("심판자")!,
        _ => "",
    };
}

/// <summary>Provides the equipment that heroes use in PvP stages.</summary>
public class PvpEquipProvider : DataProviderQueryCached<rk.PvpEquip>
{
    public override string RESOURCE_NAME => "PVP_EQUIP";

    public List<rk.PvpEquip> GetList(string pvp_type, int hero_idx, int step)
        => GetRows("PVP_TYPE = ? AND HERO_IDX = ? AND STEP = ?", pvp_type, hero_idx, step);
}

/// <summary>Helpers for the lists in which the player selects a type of challenge, dungeon or raid. A type can have
/// several rows in the table, but is listed once.</summary>
static class Modes
{
    /// <summary>Returns one row of each type: the one that opens at the lowest level.</summary>
    public static OrderedDictionary<string, T> ByType<T>(List<T> rows, Func<T, string?> type, Func<T, int> openLevel)
        => new(rows.GroupBy(row => type(row) ?? "").Select(same => KeyValuePair.Create(same.Key, same.MinBy(openLevel)!)));

    public static List<T> All<T>(OrderedDictionary<string, T> byType, string none)
    {
        if (byType.Count == 0)
            Log.Error(none);
        return [.. byType.Values];
    }
}
