namespace Larkfield;

// Finds the strongest gear that the main hero could wear. The result is cached until the player's items or main hero
// change.
public partial class ItemDataManager
{
    Dictionary<string, rk.UserItem> bestItemDic = [];
    rk.UnitStatInfo? bestStatInfo;

    public void ResetBestEquip() => (bestItemDic, bestStatInfo) = ([], null);

    /// <summary>Returns the best gear by item type. Gear for other heroes is left out, because the server would refuse
    /// to equip it.</summary>
    public Dictionary<string, rk.UserItem> getBestItemDic()
    {
        if (bestItemDic.Count > 0)
            return bestItemDic;
        if (MainHero is not { } hero)
        {
            Log.Error("CRASHED : main_unit is null");
            return bestItemDic;
        }
        foreach (var owned in userItemList)
            if (owned.Row is { AVAIL_EQUIP: "Y", ITEM_TYPE: { } type } row && ItemProvider.IsEquip(type) && row.Fits(hero.HERO_IDX)
                && (!bestItemDic.TryGetValue(type, out var best) || Rank(owned).CompareTo(Rank(best)) > 0))
                bestItemDic[type] = owned;
        return bestItemDic;

        static (int, int, int) Rank(rk.UserItem ui) => (ui.ITEM_EQUIP_SCORE_SUM, ui.MAX_TIER, ui.TIER);
    }

    public rk.UnitStatInfo? GetBestStatInfo()
    {
        var best = getBestItemDic();
        return MainHero is { } hero ? bestStatInfo ??= StatsOf(hero, best.Values) : null;
    }

    /// <summary>The total stats of these items, including crystals, random options and set effects, with their battle
    /// power.</summary>
    public rk.UnitStatInfo StatsOf(rk.UnitInfo hero, IReadOnlyCollection<rk.UserItem> items)
    {
        var stats = new Dictionary<int, int>();
        foreach (var ui in items.SelectMany(WithItsOptions))
            AddStat(ref stats, ui);
        foreach (var effect in MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(items) ?? [])
            addStatDic(ref stats, effect.STAT_IDX, effect.VALUE);
        return new() { HERO_IDX = hero.HERO_IDX, BATTLE_POWER = Strength(items), STAT = stats };
    }

    static int Strength(IReadOnlyCollection<rk.UserItem> items)
        => items.Sum(ui => ui.ITEM_EQUIP_SCORE_SUM)
            + (MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectScore(items) ?? 0);

    public void AddStat(ref Dictionary<int, int> dic, rk.UserItem ui)
    {
        var row = ui.Row;
        addStatDic(ref dic, row.ORI_OPT1_TYPE_IDX, ItemProvider.GetItemFinalStat(ui, row.ORI_OPT1_VALUE));
        addStatDic(ref dic, row.ORI_OPT2_TYPE_IDX, ItemProvider.GetItemFinalStat(ui, row.ORI_OPT2_VALUE));
        addStatDic(ref dic, row.ORI_OPT3_TYPE_IDX, ItemProvider.GetItemFinalStat2(ui, row.ORI_OPT3_VALUE));
        foreach (var option in row.ITEM_OPTION_LIST ?? [])
            addStatDic(ref dic, option.ITEM_OPT_TYPE_IDX, option.OPT_VALUE + ItemProvider.GetTierUpStat(ui, option.OPT_VALUE));
    }

    public void addStatDic(ref Dictionary<int, int> dic, int stat_idx, int value)
    {
        if (stat_idx != 0)
            dic[stat_idx] = dic.GetValueOrDefault(stat_idx) + value;
    }

    public bool isEquipedBestItem()
    {
        if (MainHero is not { } hero)
            return true;
        var worn = WornIn(hero.HERO_IDX, hero.EQUIP_SETTING_IDX);
        var strength = Strength(worn);
        if (worn.Count < getBestItemDic().Count && strength >= GetBestStatInfo()!.BATTLE_POWER)
        {
            // The worn items are stronger together than the best single items. So keep them, and only fill the empty
            // slots.
            foreach (var ui in worn)
                bestItemDic[ui.Row.ITEM_TYPE ?? ""] = ui;
            bestStatInfo = null;
        }
        return strength >= GetBestStatInfo()!.BATTLE_POWER;
    }

    /// <summary>Returns gear that would make the main hero stronger, or null.</summary>
    internal rk.UserItem? FindBetterGear() => MainHero is { } hero
        ? getBestItemDic().Values.Except(WornIn(hero.HERO_IDX, hero.EQUIP_SETTING_IDX)).FirstOrDefault() : null;

    /// <summary>Equips the best gear. Sends only the items that change.</summary>
    public void setEquipBestItem(Action? cb)
    {
        if (MainHero is not { } hero)
            return;
        var worn = WornIn(hero.HERO_IDX, hero.EQUIP_SETTING_IDX);
        long[] changes = [.. getBestItemDic().Values.Except(worn).Select(best => best.ITEM_SEQ)];
        attachItemListToUnit(hero.UNIT_SEQ, changes, hero.EQUIP_SETTING_IDX,
            GetBestStatInfo()!.BATTLE_POWER - Strength(worn), cb);
    }

    /// <summary>Whether looted gear is better than what the main hero wears. Includes gear that any hero can wear, such
    /// as a ring.</summary>
    public bool checkEquipLootItem(rk.Item row) => MainHero is { } hero && row.AVAIL_EQUIP == "Y" && row.Fits(hero.HERO_IDX)
        && (WornIn(hero.HERO_IDX, hero.EQUIP_SETTING_IDX).FindLast(ui => ui.ITEM_TYPE_IDX == row.ITEM_TYPE_IDX) is not { } worn
            || worn.ITEM_EQUIP_SCORE_SUM < row.EQUIP_SCORE);
}
