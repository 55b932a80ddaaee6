using RC;

namespace Larkfield;

// The main hero's awakening stone: how many points are spent on which stat, and how many are left.
public partial class UnitDataManager
{
    /// By AWAKENING_IDX; null before the first load.
    Dictionary<int, rk.UnitAwStoneStat>? AwStoneStatDicOrigin;

    public int TotalUsedPoint { get; private set; }
    public int BasicRestPoint { get; private set; }

    /// Without a main hero nothing happens, and `cb` doesn't run.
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
        TotalUsedPoint = awStoneList.Sum(stat => stat.STAT_LEVEL);
        var rules = SettingProvider.GlobalSetting;
        var granted = rules.AW_STONE_FIRST_OPEN_STAT_COUNT + getMainUnit().STONE_LV * rules.AW_STONE_LEVEL_UP_STAT_COUNT;
        BasicRestPoint = granted - TotalUsedPoint;

        // The login doesn't wait for the stones, so stats may have been computed without them.
        dicEquipSetStat.Clear();
        mainUnitStat = null;
    }

    public int getAwStoneOriginUsedPoint(int aw_idx) => AwStoneStatDicOrigin?.GetValueOrDefault(aw_idx)?.STAT_LEVEL ?? 0;

    /// The table's own rows, each with what it gives now in CURRENT_STAT; null before the first load.
    public List<rk.AwStone>? getAwStoneListCalculate()
    {
        if (AwStoneStatDicOrigin == null || MainDataProvider.getAwStoneProvider()?.list is not { } stones)
            return null;
        foreach (var stone in stones)
            stone.CURRENT_STAT = getAwStoneOriginUsedPoint(stone.AWAKENING_IDX) * stone.VALUE;
        return stones;
    }
}
