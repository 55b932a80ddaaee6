using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Items;

public class GearInPlayTests : BagPlayTest
{
    const int Capling = 2001, MythicSword = 16101, RareHammer = 13102, OtherHero = 102;

    [Fact]
    public void A_better_sword_hits_harder_and_another_hero_brings_a_bag_of_its_own()
    {
        Enter("meadow:101:1");
        var hammer = OnServer(player =>
        {
            var other = player.Heroes.Find(hero => hero.HeroIdx == OtherHero)!;
            var main = player.MainHero!;
            (main.IsLeader, other.IsLeader) = (false, true);
            var made = player.Get<Bag>().Create(player.Tx.Tables.Get<rk.Item>(RareHammer));
            (main.IsLeader, other.IsLeader) = (true, false);
            return made.Seq;
        });
        var plain = FirstBlow();

        OnServer(player => player.Grant(Goods.Item(MythicSword), new("TEST")));
        PlayUntil(() => Owned.getUserItemCount(MythicSword) == 1, "The sword");
        Owned.attachItemToUnit(MainHero.UNIT_SEQ, Held(MythicSword), 1, null);
        PlayUntil(() => ServerHero.Sheet.Gear.Contains(MythicSword), "The sword in the field");
        Settle();
        var mythic = FirstBlow();
        // Even a critical hit adds less than 60 % damage, so the difference must come from the sword.
        Assert.True(mythic > 1.6 * plain, $"The blows took {plain} and then {mythic}");
        Assert.Null(Owned.getUserItemInfo(hammer));

        // After a change of heroes, all items must be loaded again, not only those that have changed since the last
        // load.
        var heroes = MainDataManager.unitMgr!;
        heroes.setLeaderUnit(heroes.getInfoByHero(OtherHero)!, false, false);
        PlayUntil(() => Owned.getUserItemInfo(hammer) is { HAS_SOCKETS: true } && IsInField, "The other hero's bag");
        Settle();
        AssertBagsAgree();
    }

    [Fact]
    public void One_sword_in_several_sets_counts_in_each_as_it_is_now()
    {
        Enter("town");
        OnServer(player => player.Grant(Goods.Item(MythicSword), new("TEST")));
        PlayUntil(() => Owned.getUserItemCount(MythicSword) == 1, "The sword");
        var heroes = MainDataManager.unitMgr!;
        int[] sets = [2, 3, 1];
        foreach (var set in sets)
        {
            Owned.attachItemToUnit(MainHero.UNIT_SEQ, Held(MythicSword), set, null);
            Settle();
            // `Attack` caches the hero's stats. When the sword is upgraded below, the cache must be updated.
            Assert.True(Attack(set) > 100);
        }
        OnServer(player =>
        {
            var sword = player.Get<Bag>().Items.First(item => item.ItemIdx == MythicSword);
            sword.Level = 9;
            player.Get<Bag>().Changed(sword);
            return 0;
        });
        PlayUntil(() => Held(MythicSword).LEVEL == 9, "The better sword");
        foreach (var set in sets)
        {
            heroes.updateUnitEquipSet(MainHero.UNIT_SEQ, set, null);
            Settle();
            Play(0.5);
            Assert.Equal(ServerHero.Stats[ServerHero.Field.Content.Names.Number(BattleNames.Stat, "P_ATT")], Attack(set));
        }
        AssertBagsAgree();

        int Attack(int set) => heroes.GetEquipSetStat(set)!.P_ATT;
    }

    // Returns the damage of the hero's first hit on a monster with plenty of health.
    long FirstBlow()
    {
        const long Plenty = 100_000;
        var stat = ServerHero.Field.Content.Stat;
        // A newly arrived hero is protected, and can't cause any damage until that ends.
        PlayUntil(() => !ServerHero.IsSafe, "end of the protection");
        ServerHero.Place(Nearest(Capling).Position, 0);
        Play(0.5);
        var monsters = ServerHero.Field.Units.OfType<MonsterUnit>().Where(monster => monster.IsAlive).ToList();
        foreach (var monster in monsters)
            monster.Stats[stat.Hp] = monster.Stats[stat.HpMax] = Plenty;
        Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        PlayUntil(() => monsters.Exists(monster => monster.Hp < Plenty), "A hit");
        Input.Post(new(InputKind.KeyUp, Key: Key.Space));
        var damage = Plenty - monsters.Min(monster => monster.Hp);
        foreach (var attacker in monsters.Where(monster => ServerHero.GapTo(monster) < 10))
            attacker.Lose(Plenty, null);
        Play(2);
        return damage;
    }
}
