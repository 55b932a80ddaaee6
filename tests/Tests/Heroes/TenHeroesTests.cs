using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Heroes;

/// <summary>Checks that the stats on the hero screen match those in battle. Client and server calculate them
/// separately.</summary>
[Takes(seconds: 40)]
public sealed class TenHeroesTests : PlayTest
{
    // A fixed seed, so that failures can be reproduced.
    readonly Random chance = new(17);

    T Pick<T>(IReadOnlyList<T> choices) => choices[chance.Next(choices.Count)];

    // Gives a hero a random level and random gear, collection items, runes, talents and awakening stats.
    void Outfit(Player player, Hero hero)
    {
        var (tables, bag, growth) = (player.Tx.Tables, player.Get<Bag>(), player.Get<Growth>(hero));
        var main = player.MainHero!;
        (main.IsLeader, hero.IsLeader) = (false, true);
        hero.Level = chance.Next(1, tables.Number("UNIT_MAX_LEVEL") + 1);
        player.AchievementLevel = chance.Next(0, 5);
        var set = chance.Next(1, 4);
        bag.Activate(hero, set);
        foreach (var kind in tables.All<rk.Item>().Where(row => row.AVAIL_EQUIP == "Y" && row.Fits(hero.HeroIdx))
            .Where(row => row.IsCollection || ItemDataManager.PartTypes.Contains(row.ITEM_TYPE)).GroupBy(row => row.ITEM_TYPE))
        {
            if (chance.Next(5) == 0)
                continue;
            var item = bag.Create(Pick([.. kind]));
            (item.Level, item.Tier, item.Fusion) = (chance.Next(1, 10), chance.Next(0, 10), chance.Next(0, 3));
            bag.Wear(hero, set, item);
            var crystals = tables.All<rk.Item>().Where(row => row.ITEM_TYPE?.StartsWith("CRYSTAL_") == true).ToList();
            foreach (var socket in item.Slots.Where(slot => slot.Index >= 0))
                bag.PutCrystal(socket, bag.Create(Pick(crystals)));
        }
        var runes = tables.All<rk.Item>().Where(row => row.ITEM_TYPE?.StartsWith("RUNE_") == true).ToList();
        for (var left = chance.Next(7); left > 0; left--)
            bag.MoveRune(bag.Create(Pick(runes)), hero);
        growth.Talents.Clear();   // A hero can have only one talent per tier, so remove those of the previous round.
        foreach (var tier in tables.Where((rk.TalentCondition row) => row.HERO_IDX, hero.HeroIdx).Where(row => row.DP == "Y"))
            growth.Talents.Add(new(1, Pick([.. new[] { tier.TALENT1_IDX, tier.TALENT2_IDX, tier.TALENT3_IDX }.Where(idx => idx != 0)]), 1));
        foreach (var stone in tables.All<rk.AwStone>())
            growth.Stones[stone.AWAKENING_IDX] = chance.Next(stone.MAX_LV + 1);
        (hero.IsLeader, main.IsLeader) = (false, true);
    }

    string Compare()
    {
        var (content, shown) = (Server.Battles.Content!, MainDataManager.unitMgr!);
        var hero = shown.MAIN_UNIT!;
        var promised = shown.GetEquipSetStat(hero.EQUIP_SETTING_IDX)!;
        Assert.Equal((hero.HERO_IDX, hero.LEVEL), (ServerHero.Sheet.HeroIdx, ServerHero.Sheet.Level));
        return string.Join(", ", from stat in MainDataProvider.getStatDefProvider()!.list
                                 where stat.SERVER_ONLY == 0
                                 let given = ServerHero.Sheet.Stats[content.Names.Number(BattleNames.Stat, stat.STAT_NAME!)]
                                 let told = stat.STAT_NAME == "HP_MAX" ? promised.HP_MAX : promised.getVal(stat.STAT_NAME!)
                                 where given != told
                                 select $"{hero.HERO_IDX} {stat.STAT_NAME}: {told} on the screen, {given} in the fight");
    }

    [Fact]
    public void Ten_random_heroes_fight_as_their_screen_says()
    {
        Enter("town");
        var (seen, wrong) = (0, new List<string>());
        while (true)
        {
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Heroes.ForEach(hero => Outfit(tx.GetPlayer(UserSeq), hero)));
            MainSceneItem.QuitApplication();
            UntilShown("Patch");
            UntilWorldIsChosen();
            Click("ServerScript/UI/Login/World/Enter");
            PlayUntil(() => IsInField, "field");
            foreach (var seq in MainDataManager.unitMgr!.getRealUnitList().ConvertAll(hero => hero.UNIT_SEQ))
            {
                var hero = MainDataManager.unitMgr.getUnitInfo(seq)!;
                MainDataManager.unitMgr.setLeaderUnit(hero, false, true);
                PlayUntil(() => IsInField && ServerHero.Sheet.HeroSeq == seq && !MainDataManager.IsLoading(), "other hero");
                Play(1);
                wrong.Add(Compare());
                if (++seen == 10)
                {
                    Assert.All(wrong, Assert.Empty);
                    return;
                }
            }
        }
    }
}
