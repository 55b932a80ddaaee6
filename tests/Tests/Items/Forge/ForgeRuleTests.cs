using Larkfield.LocalWorld;
using RC;
using Counts = System.Collections.Generic.Dictionary<string, System.Collections.Generic.Dictionary<long, int>>;

namespace Larkfield.Tests.Items.Forge;

/// <summary>Tests what the server's forge rejects, and that it then takes no materials or gold.</summary>
public sealed class ForgeRuleTests : WorldTest
{
    static readonly List<Forged> deeds = [];

    public ForgeRuleTests() => Change(QuestStates.OpenAll);

    [OnDeed]
    static void Note(Player player, Forged deed) => deeds.Add(deed);

    long Make(int itemIdx, int level = 1, int tier = 0, long owner = 0) => Server.Store.Use(tx =>
    {
        var made = tx.GetPlayer(owner == 0 ? UserSeq : owner).Get<Bag>().Create(tx.Tables.Get<rk.Item>(itemIdx));
        (made.Level, made.Tier) = (level, tier);
        return made.Seq;
    });

    void Give(params Goods[] goods) => Change(player => Array.ForEach(goods, each => player.Grant(each, new("TEST"))));

    string State() => Balance() + Read(player => string.Concat(
        player.Get<Bag>().Items.Select(
            held => (held.Seq, held.ItemIdx, held.Count, held.Level, held.Exp, held.Tier, held.Fusion))));

    void Refused<T>(params object[] arguments) where T : struct
    {
        var before = State();
        Assert.Throws<CallError>(() => Server.Call<T>(UserSeq, arguments));
        Assert.Equal(before, State());
    }

    static Counts Singles(params long[] seqs) => new() { [""] = seqs.ToDictionary(seq => seq, _ => 1) };

    // Returns functions that each make one kind of forge call with a given material. `Kind` is the ITEM_IDX that this
    // material must have.
    (int Kind, Action<long, bool> Send)[] Commands()
    {
        var (young, grown, mythic) = (Make(11101), Make(11101, level: 10), Make(16101, level: 10, tier: 10));
        var (spare, seal, skin, otherSkin, rune) = (Make(11101), Make(16131), Make(10501), Make(10501), Make(10311));
        Give(Goods.Item(10104, 5));
        return
        [
            (11101, (seq, ok) => Try<item.item_levelup_res>(ok, young, Singles(young, seq))),
            (11101, (seq, ok) => Try<item.item_upgrade_res>(ok, grown, Singles(grown, spare, seq))),
            (16121, (seq, ok) => Try<item.item_fusion_res>(ok, mythic, new[] { seal, seq })),
            (10501, (seq, ok) => Try<item.compose_collection_res>(ok, skin, otherSkin, seq)),
            (10311, (seq, ok) => Try<item.alchemy_res>(ok, 10311, Singles(rune, seq)[""], "RUNE")),
        ];
    }

    void Try<T>(bool isAccepted, params object[] arguments) where T : struct
    {
        if (isAccepted)
            Server.Call<T>(UserSeq, arguments);
        else
            Refused<T>(arguments);
    }

    [Fact]
    public void Materials_must_be_the_players_own_and_spare_and_the_price_paid()
    {
        deeds.Clear();
        var stranger = Local.CreatePlayer("stranger", "나그네");
        foreach (var (kind, send) in Commands())
        {
            Give(new Goods("GLD", 100_000));
            var (locked, worn, good) = (Make(kind), Make(kind), Make(kind));
            Change(player =>
            {
                var bag = player.Get<Bag>();
                bag.Find(locked)!.IsLocked = true;
                if (bag.RowOf(bag.Find(worn)!).TAB_TYPE == "RUNE")
                    bag.MoveRune(bag.Find(worn)!, player.MainHero);
                else if (bag.RowOf(bag.Find(worn)!).AVAIL_EQUIP == "Y")
                    bag.Wear(player.MainHero!, Bag.FirstSet, bag.Find(worn)!);
                else
                    bag.Remove(bag.Find(worn)!, 1);
            });
            foreach (var bad in (long[])[Make(kind, owner: stranger), locked, worn, 999_999, Make(12701)])
                send(bad, false);

            Change(player => player.Pay("GLD", player.Balance("GLD")));
            send(good, false);
            Give(new Goods("GLD", 100_000));
            send(good, true);
        }
        Assert.Equal(["LEVELUP", "GRADE", "FUSION", "COLLECTION", "RUNE"], deeds.Select(deed => deed.Mode));
    }

    [Fact]
    public void Targets_must_meet_the_rules_of_their_mode()
    {
        Give(new Goods("GLD", 500_000));
        var (sword, mythic) = (Make(11101), Make(16101, level: 10, tier: 10));
        Refused<item.upgrade_tier_res>(sword);   // The required materials are missing.
        Refused<item.item_masterpiece_res>(mythic);
        Refused<item.tier_transmission_res>(sword, Make(11101, tier: 2));
        Give(Goods.Item(10102, 50), Goods.Item(10103, 50), Goods.Item(10104, 50), Goods.Item(10105, 50), Goods.Item(10111, 50));

        Refused<item.item_levelup_res>(sword, Singles(sword));
        Refused<item.item_levelup_res>(sword, new Counts { ["STACK_NORMAL"] = new() { [10111] = 11 } });
        Refused<item.item_levelup_res>(mythic, Singles(sword));
        Refused<item.item_upgrade_res>(sword, Singles(Make(11101), Make(11101)));
        Refused<item.item_upgrade_res>(Make(11101, level: 10), Singles(Make(11101), Make(12101)));
        Refused<item.upgrade_tier_res>(Make(11101, tier: 3));
        Refused<item.tier_transmission_res>(sword, sword);
        Refused<item.tier_transmission_res>(sword, Make(12101, tier: 2));
        Refused<item.change_random_option_res>(sword);
        Refused<item.item_masterpiece_res>(Make(16101, level: 10, tier: 9));
        var ancient = Make(16121);
        Refused<item.item_fusion_res>(mythic, new[] { ancient, ancient });
        Refused<item.item_fusion_res>(mythic, new[] { ancient, Make(16121) });
        Refused<item.alchemy_res>(10316, Singles(Make(10316), Make(10316))[""], "RUNE");
        var skin = Make(10501);
        Refused<item.compose_collection_res>(skin, skin, Make(10501));
    }

    [Fact]
    public void Whatever_the_forge_takes_is_dropped_by_a_monster_of_some_stage()
    {
        var tables = Server.Store.Use(tx => tx.Tables);
        var inUse = tables.All<rk.StageMonster>().Select(spawn => spawn.DROP_REWARD_IDX).ToHashSet();
        var dropped = tables.All<rk.DropReward>()
            .Where(drop => drop.REWARD_TYPE == "ITEM" && inUse.Contains(drop.DROP_REWARD_IDX));
        var ofRecipes = tables.All<rk.Recipe>()
            .SelectMany(recipe => recipe.Materials().Skip(recipe.RECIPE_TYPE is "GRADE" or "MASTERPIECE" ? 1 : 0))
            .Select(material => material.ItemIdx);
        var toPick = tables.All<rk.Item>().Where(row => row.IsStack && (row.LEVELUP_MAT == "Y" || row.UPGRADE_MAT == "Y"))
            .Select(row => row.ITEM_IDX);

        Assert.Empty(ofRecipes.Concat(toPick).Append(tables.Number("TRANSMISSION_MATERIAL_IDX"))
            .Except(dropped.Select(drop => drop.REWARD_VALUE)));
    }

    [Fact]
    public void The_crystals_of_a_material_go_back_to_the_bag_and_those_of_the_target_stay()
    {
        Give(new Goods("GLD", 100_000), Goods.Item(10123, 3));
        var (target, material) = (Make(13101, level: 10), Make(13101));
        var (kept, freed) = (Make(10411), Make(10411));
        Change(player =>
        {
            var bag = player.Get<Bag>();
            foreach (var (gear, crystal) in ((long, long)[])[(target, kept), (material, freed)])
                bag.PutCrystal(bag.Find(gear)!.Slots.First(slot => slot.Index == 0), bag.Find(crystal)!);
        });
        var counts = Singles(target, material);
        counts["STACK_NORMAL"] = new() { [10123] = 3 };

        Server.Call<item.item_upgrade_res>(UserSeq, target, counts);

        var items = Read(player => player.Get<Bag>().Items.ToDictionary(held => held.Seq));
        Assert.Equal((14101, target), (items[target].ItemIdx, items[kept].ParentSeq));
        Assert.NotEqual(Item.InUse, items[freed].Place);
        Assert.DoesNotContain(items.Values, held => held.Seq == material || held.ParentSeq == material);
    }

    [Fact]
    public void Each_mode_opens_with_the_story()
    {
        var (sword, mythic) = (Make(13101), Make(16101, level: 10, tier: 10));
        Give(new Goods("GLD", 500_000));
        foreach (var material in Server.Tables.All<rk.Item>().Where(row => row.ITEM_TYPE == "MATERIAL").ToList())
            Change(player => player.Grant(Goods.Item(material.ITEM_IDX, 100), new("TEST"), WhenFull.Exceed));
        var commands = Commands().Select(command => (Action<bool>)(ok => command.Send(Make(command.Kind), ok)))
            .Append(ok => Try<item.upgrade_tier_res>(ok, sword)).Append(ok => Try<item.change_random_option_res>(ok, sword))
            .Append(ok => Try<item.tier_transmission_res>(ok, sword, Make(13101, tier: 5)))
            .Append(ok => Try<item.item_masterpiece_res>(ok, mythic)).ToList();
        Change(player => player.Get<QuestLog>().Rewarded.Clear());
        commands.ForEach(send => send(false));
        Change(QuestStates.OpenAll);
        commands.ForEach(send => send(true));
    }

    [Fact]
    public void Whoever_pays_for_another_option_gets_another_one()
    {
        Give(new Goods("GLD", 500_000));
        var sword = Make(12101);   // It has a single random option.
        for (var i = 0; i < 50; i++)
        {
            var before = Option();
            Server.Call<item.change_random_option_res>(UserSeq, sword);
            Assert.NotEqual(before, Option());
        }

        int Option() => Read(player => Assert.Single(player.Get<Bag>().HeldBy(player.Get<Bag>().Find(sword)!)).ItemIdx);
    }

    [Fact]
    public void A_tier_rises_as_often_as_its_recipe_says()
    {
        const int Tries = 200;
        Give(new Goods("GLD", 500_000));
        var (sword, successes) = (Make(13101), 0);
        for (var i = 0; i < Tries; i++)
        {
            Change(player => player.Get<Bag>().Find(sword)!.Tier = 3);   // At this tier the success rate is 70 %.
            Give(Goods.Item(10102, 5), Goods.Item(10103, 3));
            successes += Server.Call<item.upgrade_tier_res>(UserSeq, sword).TierUpResult ? 1 : 0;
        }
        Assert.InRange(successes, 120, 160);
    }
}
