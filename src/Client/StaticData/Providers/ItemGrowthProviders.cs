namespace Larkfield;

/// <summary>Provides the success rates of item enhancement.</summary>
public class BuildupRateProvider() : DataProviderDicInt<rk.BuildupRate>(row => row.RATE_IDX)
{
    /// <summary>The success rates by item type, grade and enhancement level.</summary>
    public readonly Dictionary<string, Dictionary<string, Dictionary<int, rk.BuildupRate>>> build_up_rate = [];

    public override string RESOURCE_NAME => "BUILDUP_RATE";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
            if (row.RATE_IDX > 0)
                VLUtil.AddDic3(build_up_rate, row.ITEM_TYPE ?? "", row.ITEM_GRADE ?? "", row.BUILDUP, row);
    }

    public static bool IsNullOrEmpty(rk.BuildupRate? item) => item is null or { RATE_IDX: 0 };
}

/// <summary>Provides the visual effects of weapons.</summary>
public class WeaponEffProvider : DataProviderQueryCached<rk.WeaponEff>
{
    public override string RESOURCE_NAME => "WEAPON_EFF";

    /// <summary>Returns the effects that are unlocked at this value of `type`, for example at an item's tier.</summary>
    public List<rk.WeaponEff> GetEffList(int hero_idx, string type, int val)
        => GetRows("HERO_IDX = ? AND TYPE = ? AND VALUE <= ?", hero_idx, type, val);
}

/// <summary>Provides the stats that a hero's awakening increases.</summary>
public class AwStoneProvider() : DataProviderDicInt<rk.AwStone>(row => row.AWAKENING_IDX)
{
    readonly Dictionary<string, List<rk.AwStone>> CategoryDic = [];
    readonly Dictionary<int, List<rk.AwStone>> SpecialStatDic = [];   // only the stats with a `REQUIRE_LV`

    public override string RESOURCE_NAME => "AW_STONE";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
        {
            VLUtil.AddDicList(CategoryDic, row.CATEGORY ?? "", row);
            if (row.REQUIRE_LV >= 1)
                VLUtil.AddDicList(SpecialStatDic, row.AWAKENING_IDX, row);
        }
    }

    public List<rk.AwStone> getListByCategory(string category) => CategoryDic.GetValueOrDefault(category) ?? [];
    public bool isSpecialStat(int aw_idx) => SpecialStatDic.ContainsKey(aw_idx);
}

/// <summary>Provides the unique passives. The table has one row for each level of a passive, but `getUnitPassiveList`
/// returns only the first row of each.</summary>
public class UniqPassiveProvider : DataProviderDicInt<rk.UniquePassive>
{
    readonly Dictionary<int, List<rk.UniquePassive>> dic2 = [];
    readonly List<rk.UniquePassive> psv_list = [];

    public override string RESOURCE_NAME => "UNIQUE_PASSIVE";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
        {
            if (dic.TryAdd(row.UNIQ_PASSIVE_IDX, row))
                psv_list.Add(row);
            VLUtil.AddDicList(dic2, row.UNIQ_PASSIVE_IDX, row);
        }
    }

    public List<rk.UniquePassive> getUnitPassiveList() => psv_list;
    public rk.UniquePassive? getUnitPassive(int uniq_passive_idx, int level)
        => dic2.GetValueOrDefault(uniq_passive_idx)?.Find(row => row.LEVEL == level);
}
