using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// <summary>Measures how long it takes to compute the stats of a fully equipped hero, and to open the hero
/// screen.</summary>
public static class HeroBenchmarks
{
    [Measure("heroes")]
    public static void MeasureHeroes()
    {
        using var field = new PlayedField("meadow");
        var heroes = MainDataManager.unitMgr!;
        field.LocalWorld.Store.Use(tx => Dress(tx.GetPlayer(field.UserSeq)));
        var isLoaded = false;
        MainDataManager.itemMgr!.loadItemListWithOpt(() => heroes.loadUnitEquipSetList(() => isLoaded = true), false, false);
        while (!isLoaded)
            PlayedField.StepClient();

        var setting = heroes.MAIN_UNIT!.EQUIP_SETTING_IDX;
        Bench.Beside("heroes: all stats of a fully equipped hero",
            () => Bench.Work(() => heroes.SetEquipSetStat(setting, -1), 10), 0.7, Yardstick.Steps);
        var opening = PlayedField.OpenScreen(() => MainSceneItem.LoadScenes("UI_Hero", true, null, true),
            () => World.Find("UI Root (Hero)/Page/Stats/HP_MAX/Value").OrNull()?.GetComponent<Label>() is { text.Length: > 0 });
        Bench.Within("heroes: the hero's screen opens", opening, 150);
    }

    // Equips the best item in every slot, with crystals in all sockets, and runes.
    static void Dress(Player player)
    {
        var (bag, hero, rows) = (player.Get<Bag>(), player.MainHero!, player.Tx.Tables.All<rk.Item>());
        var crystal = rows.First(row => row.ITEM_TYPE == "CRYSTAL_WEAPON");
        var rune = rows.First(row => row.ITEM_TYPE == "RUNE_ATTACK");
        foreach (var kind in rows.Where(row => row.AVAIL_EQUIP == "Y" && row.Fits(hero.HeroIdx)
            && (row.IsCollection || ItemDataManager.PartTypes.Contains(row.ITEM_TYPE))).GroupBy(row => row.ITEM_TYPE))
        {
            var item = bag.Create(kind.MaxBy(row => row.GRADE)!);
            (item.Level, item.Tier, item.Fusion) = (10, 9, 3);
            bag.Wear(hero, bag.ActiveSet(hero), item);
            foreach (var socket in item.Slots.Where(slot => slot.Index >= 0))
                bag.PutCrystal(socket, bag.Create(crystal));
        }
        for (var i = 0; i < 6; i++)
            bag.MoveRune(bag.Create(rune), hero);
    }
}
