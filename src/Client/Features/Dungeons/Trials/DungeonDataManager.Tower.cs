using RC;

namespace Larkfield;

// The infinite tower. Each hero climbs it separately and has their own current floor.
public partial class DungeonDataManager
{
    /// <summary>The main hero's progress in the tower; null before its first floor.</summary>
    public rk.UserInfiniteTowerRecord? TowerRecord;

    Dictionary<long, rk.UserInfiniteTowerRecord> dicInfi = [];

    // The player's heroes (HERO_IDX), by the floor of the tower that each has reached.
    readonly Dictionary<int, List<int>> dicByFloor = [];

    bool isSweepDoing;

    static rk.UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.MAIN_UNIT;

    public void LoadInfiniteTowerLayerAllUnits(Action? cb) => dungeon.get_all_unit_infinite_tower_info(Server,
        OnReply<dungeon.get_all_unit_infinite_tower_info_res>(reply =>
        {
            dicInfi = reply.dic ?? [];
            SetInfiniteTower();
            setIdxDicByFloor();
            cb?.Invoke();
        }));

    public void SetInfiniteTower()
    {
        if (MainHero is { UNIT_SEQ: > 0 } hero)
            TowerRecord = dicInfi.GetValueOrDefault(hero.UNIT_SEQ);
    }

    public rk.UserInfiniteTowerRecord? GetInfiniteTower()
    {
        if (MainHero is { } hero && TowerRecord?.UNIT_SEQ != hero.UNIT_SEQ)
            SetInfiniteTower();
        return TowerRecord;
    }

    public int GetInfiniteFloor() => GetInfiniteTower()?.FLOOR ?? SettingProvider.GlobalSetting.UNIT_INFINITE_TOWER_START_FLOOR;

    void setIdxDicByFloor()
    {
        dicByFloor.Clear();
        foreach (var record in dicInfi.Values)
            if (!dicByFloor.TryAdd(record.FLOOR, [record.HERO_IDX]))
                dicByFloor[record.FLOOR].Add(record.HERO_IDX);
    }

    /// <summary>Returns the player's heroes on this floor of the tower, except the main hero.</summary>
    public List<int>? getOtherUnitsByFloor(int floor)
        => dicByFloor.GetValueOrDefault(floor)?.FindAll(heroIdx => heroIdx != MainHero?.HERO_IDX);

    // --- Sweeps: collect the rewards of all floors below the current one without playing them

    public void InfiniteTowerSweep(Action? cb)
    {
        if (isSweepDoing)
            return;
        isSweepDoing = true;
        MainDataManager.StartLoading(true, false);
        dungeon.infinite_tower_sweep(Server, (_, error) =>
        {
            MainDataManager.StartLoading(false, false);
            isSweepDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) == false)
                ShowSweep(cb);
        });
    }

    void ShowSweep(Action? cb)
    {
        if (Sum(MainDataProvider.getRewardProvider()?.getInfiniteSweepRewards(GetInfiniteFloor()) ?? []) is not { } rewards)
            return;
        cb?.Invoke();
        if (PopupManager.showPopup("InfiniteSweepRewardPopup").OrNull()?.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(new rk.Reward { INFINITE_SWEEP_REWARDS = rewards });
        else
            Log.Error("No DataMapper");
        if (MainDataProvider.getTryCountProvider()?.getInfoSweep() is { } counter)
            MainDataManager.getTryCountDataManager()?.LoadTryCount(counter.TRY_CNT_IDX, false, null, null);
        else
            Log.Error("No TryCount For Sweep Error");
    }

    // Merges equal rewards, except for items that don't stack. Returns null if a reward is neither an item nor a
    // resource.
    static List<rk.Reward>? Sum(List<rk.Reward> rows)
    {
        List<rk.Reward> repeated = [];
        var resources = new OrderedDictionary<string, rk.Reward>();
        var items = new OrderedDictionary<int, rk.Reward>();
        foreach (var row in rows)
        {
            var reward = new rk.Reward
            {
                REWARD_SEQ = row.REWARD_SEQ, REWARD_TYPE = row.REWARD_TYPE, REWARD_VALUE = row.REWARD_VALUE,
                REWARD_CNT = row.REWARD_CNT,
            };
            var type = row.REWARD_TYPE ?? "";
            if (type == "ITEM")
            {
                if (items.TryAdd(row.REWARD_VALUE, reward))
                    continue;
                if (MainDataProvider.getItemProvider()?.getInfo(row.REWARD_VALUE)?.STACK_TYPE?.Contains("STACK_") == true)
                    items[row.REWARD_VALUE].REWARD_CNT += row.REWARD_CNT;
                else
                    repeated.Add(reward);
            }
            else if (MainDataProvider.getUserResourceTypeProvider()?.isUserResource(type) != true)
            {
                Log.Error("Unknonw Reward Type : " + type);
                return null;
            }
            else if (!resources.TryAdd(type, reward))
                resources[type].REWARD_VALUE += row.REWARD_VALUE;
        }
        return [.. repeated, .. resources.Values, .. items.Values];
    }
}
