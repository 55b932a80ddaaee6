using System.Globalization;

namespace Larkfield;

/// <summary>Provides the rewards of quests, products, rankings and other systems.</summary>
public class RewardProvider : DataProviderQueryCached<rk.Reward>
{
    const int MonsterCount = 42;

    // The first reward row of each stage of the infinite tower.
    readonly Dictionary<long, rk.Reward> dicInfiReward = [];
    readonly OrderedDictionary<long, rk.Reward> dicInfiSweepReward = [];

    public override string RESOURCE_NAME => "REWARD";

    public override void ThreadInit()
    {
        foreach (var row in Query("SELECT * FROM REWARD WHERE SYSTEM_TYPE = 'INFINITE'"))
        {
            if (!long.TryParse(row.SUB_SYSTEM_TYPE, NumberStyles.Integer, CultureInfo.InvariantCulture, out var stage))
                continue;
            if (row.SYSTEM_KEY == 0)
                dicInfiReward.TryAdd(stage, row);
            else if (row.SYSTEM_KEY > 0)
                dicInfiSweepReward.TryAdd(stage, row);
        }
    }

    public static bool IsNullOrEmpty(rk.Reward? reward) => reward is null or { REWARD_SEQ: 0 };

    public List<rk.Reward> getList(string type) => GetRows("SYSTEM_TYPE = ?", type);
    public List<rk.Reward> getList(string type, string sub_type)
        => GetRows("SYSTEM_TYPE = ? AND SUB_SYSTEM_TYPE = ? ORDER BY REWARD_SEQ", type, sub_type);
    public List<rk.Reward> getList(string type, string sub_type, int sys_key)
        => GetRows("SYSTEM_TYPE = ? AND SUB_SYSTEM_TYPE = ? AND SYSTEM_KEY = ? ORDER BY REWARD_SEQ", type, sub_type, sys_key);

    public static rk.Reward? _getReward(List<rk.Reward>? list) => list?.FirstOrDefault();
    public rk.Reward? getReward(string type) => _getReward(getList(type));
    public rk.Reward? getReward(string type, string sub_type) => _getReward(getList(type, sub_type));
    public rk.Reward? getReward(string type, string sub_type, int sys_key) => _getReward(getList(type, sub_type, sys_key));

    public List<rk.Reward> getProductList(int idx) => getList("PRODUCT", "0", idx);

    /// <summary>Returns all rewards that contain the item.</summary>
    public List<rk.Reward> getRewardByRewardValue(int reward_value)
        => GetRows("REWARD_TYPE = 'ITEM' AND REWARD_VALUE = ?", reward_value);

    public rk.Reward? getInfiniteReward(long stage_idx) => dicInfiReward.GetValueOrDefault(stage_idx);
    public rk.Reward? getInfiniteSweepReward(long stage_idx) => dicInfiSweepReward.GetValueOrDefault(stage_idx);

    /// <summary>Returns the rewards for automatically completing all tower floors below `curFloor`.</summary>
    public List<rk.Reward> getInfiniteSweepRewards(int curFloor)
    {
        var floor = Math.Min(curFloor - 1, MainDataProvider.getChallengeProvider()?.INFINITE_END_FLOOR ?? 0);
        return [.. dicInfiSweepReward.Values.Where(row => row.SYSTEM_KEY <= floor)];
    }

    /// <summary>Returns the reward with its formula evaluated for the main hero, or the same object if it has no
    /// formula.</summary>
    public rk.Reward? GetCalcedReward(rk.Reward? r) => string.IsNullOrEmpty(r?.REWARD_CALC) ? r : new()
    {
        REWARD_TYPE = r.REWARD_TYPE,
        REWARD_CNT = r.REWARD_CNT,
        REWARD_SEQ = r.REWARD_SEQ,
        REWARD_VALUE = Formulas.Value(r.REWARD_CALC, ("LV", MainDataManager.getUnitDataManager()?.MAIN_UNIT?.LEVEL ?? 0),
            ("MOB_CNT", MonsterCount)),
    };

    /// <summary>Returns the reward of a quest as the main hero will receive it: with its formula evaluated, and with gear of the
    /// hero's own class.</summary>
    public rk.Reward GetReceivedReward(rk.Reward row)
    {
        var (reward, items) = (GetCalcedReward(row)!, MainDataProvider.getItemProvider());
        if (reward.REWARD_TYPE != "ITEM" || items?.getInfo(reward.REWARD_VALUE) is not { } item)
            return reward;
        var own = items.ForMainHero(item);
        return own == item ? reward : new()
        {
            REWARD_SEQ = reward.REWARD_SEQ, REWARD_TYPE = reward.REWARD_TYPE, REWARD_VALUE = own.ITEM_IDX, REWARD_CNT = reward.REWARD_CNT,
        };
    }

    /// <summary>Returns the hero experience that a system, such as a quest, grants as a reward.</summary>
    public int getRewardExp(string system_type, int Idx)
        => GetCalcedReward(getList(system_type, $"{Idx}").Find(row => row.REWARD_TYPE == "HERO_EXP"))?.REWARD_VALUE ?? 0;

    /// <summary>Returns the rewards of all steps of a quest. Titles come first. Experience and money are summed up at
    /// the end.</summary>
    public List<rk.Reward> getQuestRewardListByAllOrder(int quest_idx)
    {
        List<rk.Reward> rewards = [.. TitlesOf(quest_idx)];
        var sums = new OrderedDictionary<string, rk.Reward>();
        foreach (var row in getList("QUEST", $"{quest_idx}"))
        {
            var reward = GetReceivedReward(row);
            if (reward.REWARD_TYPE is not ("HERO_EXP" or "GLD" or "GEM"))
                rewards.Add(reward);
            else if (sums.TryGetValue(reward.REWARD_TYPE, out var sum))
                sum.REWARD_VALUE += reward.REWARD_VALUE;
            else
                sums[reward.REWARD_TYPE] = new()
                {
                    REWARD_SEQ = reward.REWARD_SEQ, REWARD_TYPE = reward.REWARD_TYPE, REWARD_VALUE = reward.REWARD_VALUE,
                    REWARD_CNT = reward.REWARD_CNT,
                };
        }
        return [.. rewards, .. sums.Values];
    }

    static IEnumerable<rk.Reward> TitlesOf(int quest_idx)
        => from quest in MainDataProvider.getQuestProvider()?.getQuestListByIdx(quest_idx) ?? []
           let title = MainDataProvider.getTitleProvider()?.getRewardTitle(quest.QUEST_IDX, quest.QUEST_ORDER)
           where title != null
           select new rk.Reward
           {
               REWARD_TYPE = "TITLE", REWARD_VALUE = 1, SYSTEM_TYPE = "QUEST", SUB_SYSTEM_TYPE = title.TITLE_NAME,
               SYSTEM_KEY = quest.QUEST_ORDER
           };

    /// <summary>Returns the bonus points for this number of wins or kills. The last element of the list applies to all
    /// higher numbers.</summary>
    public static int getBouns(int[]? list, int val)
        => val <= 0 || list is not { Length: > 0 } ? 0 : list[Math.Min(val, list.Length) - 1];

    // These calculate the points of a finished battle. Each call also updates the player's win streak, so call them
    // only once per reward.

    public int getGuildWarPoint(rk.Reward reward)
    {
        var settings = SettingProvider.GlobalSetting;
        var record = MainDataManager.getGuildDataManager()?.getUserGuildMember()?.GUILD_MEMBER_RECORD ?? new();
        record.ACC_WIN = Streak(record.ACC_WIN, reward);
        return Formulas.Value(settings.GUILD_WAR_POINT, ("REWARD", reward.REWARD_VALUE),
            ("GUILD_WAR_KILL_PT", getBouns(settings.GUILD_WAR_KILL_PT, MainDataManager.getPvpDataManager()?.MY_KILL ?? 0)),
            ("GUILD_WAR_ACC_WIN_PT", getBouns(settings.GUILD_WAR_ACC_WIN_PT, record.ACC_WIN)));
    }

    /// <summary>Returns the PvP points that this reward gives, including the bonus for consecutive wins. `reward_type`
    /// is "ARENA_POINT" or "CLASSIC_POINT".</summary>
    public int getPvPPoint(rk.Reward reward, string? reward_type)
    {
        var settings = SettingProvider.GlobalSetting;
        var record = MainDataManager.getPvpDataManager()?.GetUserPvPRecord() ?? new();
        record.ACC_WIN = Streak(record.ACC_WIN, reward);
        var (formula, name, tiers) = reward_type == "ARENA_POINT"
            ? (settings.ARENA_POINT, "ARENA_ACC_WIN_PT", settings.ARENA_ACC_WIN_PT)
            : (settings.CLASSIC_POINT, "CLASSIC_ACC_WIN_PT", settings.CLASSIC_ACC_WIN_PT);
        return Formulas.Value(formula, ("REWARD", reward.REWARD_VALUE), (name, getBouns(tiers, record.ACC_WIN)));
    }

    static int Streak(int before, rk.Reward result) => result.SYSTEM_KEY == 1 ? before + 1 : 0;
}

/// <summary>Provides the items and other rewards that monsters can drop.</summary>
public class DropRewardProvider : DataProviderQueryCached<rk.DropReward>
{
    public override string RESOURCE_NAME => "DROP_REWARD";

    public List<rk.DropReward>? getDropRewardListByDropRewardIdx(int reward_idx)
        => reward_idx < 1 ? null : GetRows("DROP_REWARD_IDX = ?", reward_idx);

    /// <summary>Returns the items of a drop group. Contains null for an unknown item.</summary>
    public List<rk.Item?>? getItemListByDropRewardIdx(int reward_idx)
        => getDropRewardListByDropRewardIdx(reward_idx)?.GroupBy(row => row.REWARD_VALUE)
            .Select(item => MainDataProvider.getItemProvider()?.getInfo(item.Key)).ToList();
}
