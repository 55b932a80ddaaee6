namespace Larkfield;

// The main hero's stats. This file collects the stat sources, `StatArithmetic` computes the totals.
public partial class UnitDataManager
{
    // Cache of the stats that the main hero has with each equipment set, by the number of the set.
    readonly Dictionary<int, rk.UnitStatInfo> dicEquipSetStat = [];

    // The main hero's stats by name, for the active equipment setting; null when they must be recomputed.
    Dictionary<string, ZValue>? mainUnitStat;

    /// <summary>Returns the stats that the main hero has with the equipment set number `setIdx`. Null until the hero's
    /// talents are loaded, because they raise the stats too.</summary>
    public rk.UnitStatInfo? GetEquipSetStat(int setIdx)
    {
        if (!dicEquipSetStat.ContainsKey(setIdx))
            SetEquipSetStat(setIdx, -1);
        return dicEquipSetStat.GetValueOrDefault(setIdx);
    }

    /// <summary>Computes and stores the stats that the main hero has with equipment set `setIdx`. A `battlePower` of -1
    /// means unknown and is stored as 0.</summary>
    public void SetEquipSetStat(int setIdx, int battlePower)
    {
        if (MAIN_UNIT is not { } m || getUnitTalentGroupByPage(m.UNIT_SEQ, m.TALENT_PAGE) is not { } talents)
            return;
        var sums = new StatSums();
        sums.AddBase(m.HERO_STAT);
        AddTalents(sums, talents);
        AddItems(sums, m, setIdx);
        foreach (var stone in getAwStoneListCalculate() ?? [])
            sums.Add(stone.STAT_IDX, stone.CURRENT_STAT);
        AddLevelStats(sums, m);
        dicEquipSetStat[setIdx] = new()
        {
            HERO_IDX = m.HERO_IDX,
            BATTLE_POWER = battlePower == -1 ? 0 : battlePower,
            STAT = StatArithmetic.Compute(sums, m.LEVEL, BattleProvider.GetStatIdxByName,
                MainDataProvider.getFormulaDefProvider()?.list ?? [], MainDataProvider.getStatDefProvider()?.list ?? []),
        };
    }

    static void AddTalents(StatSums sums, rk.UnitTalentLevelDic page)
    {
        // Use ORG_LEVEL, the saved level. LEVEL includes changes on the talent screen that haven't been saved.
        var chosen = page.DIC!.Values.SelectMany(tier => tier.UNIT_TALENT_LIST!)
            .Where(talent => talent is { TALENT_IDX: > 0, ORG_LEVEL: > 0 }).ToList();
        GiveRows(chosen);
        foreach (var talent in chosen)
            if (talent.TALENT is { } row)
                sums.Add(row.TALENT_STAT_IDX, talent.ORG_LEVEL);
    }

    // Loads the table rows of all talents with one query, so that each talent doesn't run its own.
    static void GiveRows(List<rk.UnitTalent> talents)
    {
        if (talents.Count == 0)
            return;
        var rows = MainDataProvider.getTalentProvider()?.getTalentList(talents.Select(talent => talent.TALENT_IDX)) ?? [];
        foreach (var talent in talents)
            talent.TALENT = rows.Find(row => row.TALENT_IDX == talent.TALENT_IDX);
    }

    static void AddItems(StatSums sums, rk.UnitInfo m, int setIdx)
    {
        if (MainDataManager.itemMgr is not { } items)
            return;
        List<rk.UserItem>[] lists = [items.getAllUnitItemList(m.UNIT_SEQ, setIdx, m.HERO_IDX), items.GetAllCollectionOnUnit(m)];
        foreach (var item in lists.SelectMany(list => list))
            if (item.ITEM is { } row)
                sums.AddItem(row, item.TAB_TYPE, item.LEVEL, item.TIER, item.FUSION_LV, ItemProvider.Bonuses);
        foreach (var list in lists)
            foreach (var effect in MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(list) ?? [])
                sums.Add(effect.STAT_IDX, effect.VALUE);
    }

    // Adds the stats of the player's achievement level, the hero's PvP level, finished collections and friendships.
    static void AddLevelStats(StatSums sums, rk.UnitInfo m)
    {
        if (MainDataProvider.getLevelStatProvider() is not { } levels)
            return;
        sums.AddLevelStats(levels.getLevelStatList("ACHIEVEMENT", "", Server.userInfo?.ACHIEVE_LV ?? 0));
        sums.AddLevelStats(levels.getLevelStatList("PVP_LEVEL", "", m.PVP_LV));
        foreach (var key in FinishedCollections())
            sums.AddLevelStats(levels.getLevelStatList("COLLECTION", key, 1));
        foreach (var friend in MainDataManager.userInfoMgr?.getUserNpcList() ?? [])
            if (friend.RANK >= 1 && MainDataProvider.getCommunityProvider()?.getInfo(friend.NPC_IDX) is { } community)
                sums.AddLevelStats(levels.getLevelStatList("NPC", community.COMMUNITY_KEY, friend.RANK));
    }

    static IEnumerable<string> FinishedCollections()
    {
        var done = MainDataManager.questMgr?.getCollectionRewardDoneList() ?? [];
        if (done.Count == 0 || MainDataProvider.getAchievementProvider() is not { } table)
            return [];
        var rows = table.getListByStringIdxes([.. done.Select(achievement => $"{achievement.ACHIEVEMENT_IDX}")]);
        return from achievement in done
               from row in rows
               where row.ACHIEVEMENT_IDX == achievement.ACHIEVEMENT_IDX && row.SUMMARY_KEY?.Contains("CLEAR") == true
               select row.SUMMARY_KEY!;
    }

    /// <summary>Recomputes the main hero's stats with the equipment that he wears now. `battlePower` is his new total
    /// strength, which is stored with the stats.</summary>
    public void UpdateEquipSetStat(int battlePower)
    {
        if (MAIN_UNIT is not { } m)
            return;
        SetEquipSetStat(m.EQUIP_SETTING_IDX, battlePower);
        mainUnitStat = getUnitStatMap(m);
    }

    /// <summary>Discards the cached stats that the main hero has with his current equipment set. They are computed
    /// again when they are next needed.</summary>
    public void ClearEquipSetStat()
    {
        if (MAIN_UNIT is not { UNIT_SEQ: not 0 } m)
            return;
        dicEquipSetStat.Remove(m.EQUIP_SETTING_IDX);
        mainUnitStat = null;
    }

    /// <summary>Returns the main hero's stats at the level and with the equipment that `unit` specifies.</summary>
    public Dictionary<string, ZValue> getUnitStatMap(rk.UnitInfo? unit)
    {
        var map = new Dictionary<string, ZValue>();
        if (unit == null || GetEquipSetStat(unit.EQUIP_SETTING_IDX)?.STAT is not { } stats)
            return map;
        foreach (var (id, value) in stats)
            if (MainDataProvider.getGuidProvider()?.getInfo(id) is { } name)
                map[name] = new(name, value * 1000L);
        map["LV"] = new("LV", unit.LEVEL * 1000L);
        return map;
    }

    public int calcEquation(string? exp) => calcEquation(exp, mainUnitStat ??= getUnitStatMap(MAIN_UNIT));

    /// <summary>Evaluates a formula over the stats. Names missing from `stat` count as 0.</summary>
    public int calcEquation(string? exp, Dictionary<string, ZValue> stat)
        => string.IsNullOrEmpty(exp) ? 0 : StatArithmetic.Evaluate(exp, name => stat.GetValueOrDefault(name)?.Eval(null) ?? 0);
}
