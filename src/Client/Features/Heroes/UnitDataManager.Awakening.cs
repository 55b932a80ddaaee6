using RC;

namespace Larkfield;

// The main hero's awakening stone: the points spent on each stat, and the points left.
public partial class UnitDataManager
{
    const int STONE_OUT_OF_STEP = RkErrors.ERR_CODE_UNIT_AWSTONE_REFRESH;

    /// <summary>An empty record for the popup that resets the awakening stone. The popup reads only the price from
    /// it.</summary>
    public static rk.AwStone EMPTY_STONE { get; } = new();

    // The main hero's saved points in each stat of the awakening stone, by AWAKENING_IDX. Null until they are first
    // loaded.
    Dictionary<int, rk.UnitAwStoneStat>? AwStoneStatDicOrigin;

    // Awakening points that the player has placed on the stats but not saved yet.
    Dictionary<int, int> AwStoneStatDicTemp = [];

    // Whether a request to save the awakening points is waiting for its reply.
    bool isDoing;

    public int TotalUsedPoint { get; private set; }
    public int BasicRestPoint { get; private set; }

    /// <summary>Loads how many points the main hero has put into each stat of the awakening stone. Without a main hero,
    /// does nothing and never calls `cb`.</summary>
    public void loadUnitAwStoneStatList(Action? cb)
    {
        if (MAIN_UNIT == null)
            return;
        unit.get_aw_stone_info(Server, mainUnitSeq, OnReply<unit.get_aw_stone_info_res>(reply =>
        {
            statListLoad(reply.awStoneList ?? []);
            onUnitAwStoneUpdate.Raise();
            cb?.Invoke();
        }));
    }

    public void statListLoad(rk.UnitAwStoneStat[] awStoneList)
    {
        AwStoneStatDicOrigin = [];
        foreach (var stat in awStoneList)
            AwStoneStatDicOrigin[(int)stat.AWAKENING_IDX] = stat;
        AwStoneStatDicTemp = [];
        TotalUsedPoint = awStoneList.Sum(stat => stat.STAT_LEVEL);
        BasicRestPoint = GetTotalStonePoint(getMainUnit()) - TotalUsedPoint;
        ForgetStats();   // The points change the hero's stats, so discard the cached ones.
    }

    /// <summary>Returns the total number of points that the hero's awakening stone grants at its level.</summary>
    public static int GetTotalStonePoint(rk.UnitInfo hero)
        => SettingProvider.GlobalSetting.AW_STONE_FIRST_OPEN_STAT_COUNT
            + hero.STONE_LV * SettingProvider.GlobalSetting.AW_STONE_LEVEL_UP_STAT_COUNT;

    public int getAwStoneBasicRestPoint() => BasicRestPoint;
    public int getAwStoneOriginUsedPoint(int aw_idx) => AwStoneStatDicOrigin?.GetValueOrDefault(aw_idx)?.STAT_LEVEL ?? 0;
    public int getAwStoneTempUsedPoint(int aw_idx) => AwStoneStatDicTemp.GetValueOrDefault(aw_idx);
    public void setAwStoneTempUsedPoint(int aw_idx, int temp_Value) => AwStoneStatDicTemp[aw_idx] = temp_Value;

    public void resetAwStoneTempUsedPoint(Action? cb)
    {
        foreach (var idx in AwStoneStatDicTemp.Keys)
            AwStoneStatDicTemp[idx] = 0;
        MenuChangeChecker.ClearChecker();
        cb?.Invoke();
    }

    /// <summary>Returns the stats that the awakening stone can raise, with `CURRENT_STAT` set to the bonus from the
    /// hero's saved points. Null until the points are loaded.</summary>
    public List<rk.AwStone>? getAwStoneListCalculate()
    {
        if (AwStoneStatDicOrigin == null || MainDataProvider.getAwStoneProvider()?.list is not { } stones)
            return null;
        foreach (var stone in stones)
            stone.CURRENT_STAT = getAwStoneOriginUsedPoint(stone.AWAKENING_IDX) * stone.VALUE;
        return stones;
    }

    public List<rk.AwStone> getAwStoneListByCategory(string category)
        => [.. (MainDataProvider.getAwStoneProvider()?.getListByCategory(category) ?? []).OrderBy(stone => stone.ORDER)];

    // --- Saving and resetting the points

    /// <summary>Saves the placed points. `AwIdxList` contains a stat's index once for each point. The new levels are
    /// computed locally, because the reply doesn't contain them.</summary>
    public void SaveUnitAwStoneStat(int[] AwIdxList)
    {
        if (isDoing)
            return;
        isDoing = true;
        MainDataManager.StartLoading(true, false);
        unit.set_aw_stone_stat(Server, mainUnitSeq, AwIdxList, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isDoing = false;
            AwStoneStatDicTemp = [];
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
            {
                if (error?.ErrorCode == STONE_OUT_OF_STEP)
                    loadUnitAwStoneStatList(null);
                else
                    onUnitAwStoneUpdate.Raise();
                return;
            }
            var levels = (AwStoneStatDicOrigin ?? []).ToDictionary(stat => stat.Key, stat => stat.Value.STAT_LEVEL);
            foreach (var idx in AwIdxList)
                levels[idx] = levels.GetValueOrDefault(idx) + 1;
            TakeStones(levels, reply.newBattlePower);
        });
    }

    /// <summary>Resets all stats of the main hero's awakening stone to level 0. The server deducts the price for
    /// this.</summary>
    public void ResetUnitAwStoneStat()
    {
        MainDataManager.StartLoading(true, false);
        unit.reset_aw_stone_stat(Server, mainUnitSeq, (reply, error) =>
        {
            MainDataManager.StartLoading(false, false);
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            TakeStones((AwStoneStatDicOrigin ?? []).ToDictionary(stat => stat.Key, _ => 0), reply.newBattlePower);
            MainDataManager.userInfoMgr?.loadUserResource(null, false, true);
        });
    }

    void TakeStones(Dictionary<int, int> levels, int newBattlePower)
    {
        var main = getMainUnit();
        statListLoad([.. levels.Select(stat => new rk.UnitAwStoneStat
        {
            USER_SEQ = main.USER_SEQ, UNIT_SEQ = main.UNIT_SEQ, AWAKENING_IDX = stat.Key, STAT_LEVEL = stat.Value,
        })]);
        SetBattlePower2(newBattlePower);
        onUnitAwStoneUpdate.Raise();
        onUnitEquipSetChanged.Raise();
        onItemListReloadData.Raise();
    }
}
