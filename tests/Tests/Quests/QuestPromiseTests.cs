using System.Text.Json;
using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Quests;

/// <summary>Tests situations that could block a quest permanently: required items were sold or used up, the client has
/// old counts, companions have left, or the computer's clock was wrong.</summary>
public sealed class QuestPromiseTests : WorldTest
{
    const int Town = 1001, Meadow = 1002, Bread = 2001, Cap = 2001, Fusion = 1018, Ancient = 16121, Sealed = 16131;

    QuestProgress Held(int quest) => Read(player => player.Get<QuestLog>().Held[quest]);
    void Finish(int quest, int order) => Server.Call<quest.quest_done_res>(UserSeq, quest, order);
    string RefusedFinish(int quest, int order) => Assert.Throws<CallError>(() => Finish(quest, order)).Text!;
    long CountOf(int item) => Read(player => player.Get<Bag>().CountOf(item));
    long SeqOf(int item) => Read(player => player.Get<Bag>().Items.First(owned => owned.ItemIdx == item
        && owned.HeroIdx == player.MainHero!.HeroIdx).Seq);

    void StandAt(int quest, int order) => Change(player =>
    {
        player.Get<QuestLog>().SkipTo(quest, withRewards: true);
        player.Get<QuestLog>().SkipSteps(quest, order);
    });

    [Fact]
    public void What_was_collected_counts_even_if_it_is_used_before_it_is_handed_over()
    {
        const int Wheel = 1004, Bark = 10103;
        StandAt(Wheel, 2);
        for (var kills = 0; kills < 8; kills++)
            Change(player => player.Did(new Killed(Cap, Meadow)));
        Finish(Wheel, 2);
        Server.Call<item.sell_item_res>(UserSeq, SeqOf(Bark), (int)CountOf(Bark));
        Change(player => player.Admit(Town));
        Finish(Wheel, 3);
    }

    // The quest step must not end while one of the hero's empty equipment sets is active, because he has to fight in
    // the next steps.
    [Fact]
    public void Who_has_looked_at_the_other_sets_has_to_put_his_gear_on_again()
    {
        const int Wardrobe = 1012;
        StandAt(Wardrobe, 6);
        foreach (var set in (int[])[2, 3])
            Change(player => player.Get<Bag>().Activate(player.MainHero!, set));
        Assert.Contains("첫 세트로 돌아오기", RefusedFinish(Wardrobe, 6));
        Change(player => player.Get<Bag>().Activate(player.MainHero!, 1));
        Finish(Wardrobe, 6);
    }

    [Fact]
    public void What_the_story_has_to_be_done_with_cannot_be_given_away()
    {
        StandAt(Fusion, 4);
        Assert.Contains("고대 무기", Assert.Throws<CallError>(() => Sell(Ancient)).Text);
        // The bulk sale must sell the powder, but keep the sealed weapon, which the story still needs.
        const int Powder = 10111;
        var powder = (int)CountOf(Powder);
        Server.Call<item.auto_sell_item2_res>(UserSeq, new Dictionary<string, Dictionary<long, int>>
        {
            [""] = new() { [SeqOf(Sealed)] = 1 }, ["STACK_NORMAL"] = new() { [Powder] = powder },
        });
        Assert.Equal((1, 0), (CountOf(Sealed), CountOf(Powder)));
        Assert.Contains("이야기", Assert.Throws<CallError>(() => Server.Call<item.auto_sell_item2_res>(UserSeq,
            new Dictionary<string, Dictionary<long, int>> { [""] = new() { [SeqOf(Sealed)] = 1 } })).Text);
        Change(player => player.Did(new Forged("FUSION", Ancient, true)));
        Finish(Fusion, 4);
        Sell(Ancient);

        void Sell(int item) => Server.Call<item.sell_item_res>(UserSeq, SeqOf(item), 1);
    }

    [Theory]
    [InlineData(1015, 2)]
    [InlineData(Fusion, 3)]
    public void What_the_story_has_been_done_with_can_be_sold(int story, int step)
    {
        const int Bark = 10103;
        StandAt(story, step);
        Assert.Throws<CallError>(SellAll);
        StandAt(story, step + 1);
        SellAll();

        void SellAll() => Server.Call<item.sell_item_res>(UserSeq, SeqOf(Bark), (int)CountOf(Bark));
    }

    [Fact]
    public void Who_has_only_the_gear_that_he_wears_keeps_its_options()
    {
        const int Cellar = 1015, Step = 4;
        StandAt(Cellar, Step);
        Assert.Contains("옵션", RefusedFinish(Cellar, Step));
        Change(player =>
        {
            var bag = player.Get<Bag>();
            foreach (var spare in bag.Items.Where(owned => owned.Place != Item.InUse && !bag.IsWorn(owned)).ToList())
                bag.Remove(spare, spare.Count);
        });
        Finish(Cellar, Step);
    }

    // He has no gear to spare, which would end the step for the hero who can do it, too.
    [Fact]
    public void A_hero_below_the_storys_level_does_not_end_its_steps()
    {
        const int Cellar = 1015, Step = 4;
        StandAt(Cellar, Step);
        Change(player =>
        {
            var (first, second) = (player.MainHero!, player.Heroes.Find(hero => !hero.IsLeader)!);
            (first.IsLeader, second.IsLeader) = (false, true);
            player.Did(new Sold(Bread, 1));
            (first.IsLeader, second.IsLeader) = (true, false);
        });
        Assert.Contains("옵션", RefusedFinish(Cellar, Step));
    }

    [Fact]
    public void What_the_story_has_given_to_wear_cannot_be_sold_before()
    {
        const int First = 1001, Earring = 11501;
        StandAt(First, 5);
        Assert.Contains("이야기", Assert.Throws<CallError>(Sell).Text);
        Change(player => player.Pay(Goods.Item(Earring)));
        Server.Call<quest.load_quest_condition_res>(UserSeq, First, 5);
        Assert.Equal(1, CountOf(Earring));
        StandAt(First, 6);
        Sell();

        void Sell() => Server.Call<item.sell_item_res>(UserSeq, SeqOf(Earring), 1);
    }

    [Fact]
    public void The_last_piece_of_gear_is_kept_for_the_forge()
    {
        const int Wheel = 1004;
        StandAt(Wheel, 4);
        Change(player =>   // Worn gear can't be sold.
        {
            var bag = player.Get<Bag>();
            foreach (var worn in bag.Items.Where(owned => owned.HeroIdx == player.MainHero!.HeroIdx && bag.IsWorn(owned)).ToList())
                bag.TakeOff(player.MainHero!, null, worn);
        });
        Server.Call<item.auto_sell_item2_res>(UserSeq, new Dictionary<string, Dictionary<long, int>>
        {
            [""] = Gear().ToDictionary(item => item.Seq, _ => 1),
        });
        Assert.Single(Gear());

        List<Item> Gear() => Read(player => player.Get<Bag>().Items.Where(owned => owned.HeroIdx == player.MainHero!.HeroIdx
            && owned.Place != Item.InUse && player.Get<Bag>().RowOf(owned).ITEM_CATEGORY2 == "EQUIP").ToList());
    }

    // Players may lack items that the story has given, because each hero has a separate bag, or because they sold the
    // items before that was forbidden.
    [Fact]
    public void Who_lacks_what_the_story_has_given_gets_it_anew_once_a_day()
    {
        StandAt(Fusion, 4);
        Change(player =>
        {
            var second = player.Heroes.Find(hero => !hero.IsLeader)!;
            (player.MainHero!.IsLeader, second.IsLeader) = (false, true);
        });
        Show();
        Assert.Equal(0, CountOf(Sealed));   // His level is still too low for the step.
        Change(player => player.MainHero!.Level = 30);
        Show();
        Assert.Equal((1, 1), (CountOf(Ancient), CountOf(Sealed)));
        Lose();
        Show();
        Assert.Equal(0, CountOf(Sealed));
        Time.Advance(TimeSpan.FromDays(1));
        Show();
        Show();
        Assert.Equal(1, CountOf(Sealed));

        void Show() => Server.Call<quest.load_quest_condition_res>(UserSeq, Fusion, 4);
        void Lose() => Change(player => player.Pay(Goods.Item(Sealed)));
    }

    // To make a masterpiece himself, he needs an ordinary weapon again.
    [Theory]
    [InlineData(3, 2)]
    [InlineData(4, 0)]
    public void Who_has_improved_the_story_s_weapons_gets_others_only_to_make_a_masterpiece(int step, int others)
    {
        const int Sword = 16101, Masterpiece = 16111;
        StandAt(Fusion, step);
        Change(player =>
        {
            var bag = player.Get<Bag>();
            foreach (var sword in bag.Items.Where(owned => owned.ItemIdx == Sword).ToList())
                bag.Transform(sword, player.Tx.Tables.Get<rk.Item>(Masterpiece));
        });
        Server.Call<quest.load_quest_condition_res>(UserSeq, Fusion, step);
        Assert.Equal((others, 2), (CountOf(Sword), CountOf(Masterpiece)));
    }

    // Other recipes take the same materials, so a player may have some left, but too few.
    [Theory]
    [InlineData(1015, 2, 10105, 3)]
    [InlineData(1015, 5, 10105, 3)]
    [InlineData(Fusion, 3, 10103, 20)]
    [InlineData(Fusion, 4, 10104, 5)]
    public void Who_has_too_little_material_for_the_story_gets_more(int story, int step, int material, int needed)
    {
        StandAt(story, step);
        Change(player => player.Pay(Goods.Item(material, (int)player.Get<Bag>().CountOf(material) - needed)));
        Show();
        Assert.Equal(needed, CountOf(material));
        Change(player => player.Pay(Goods.Item(material)));
        Show();
        Assert.InRange(CountOf(material), needed, int.MaxValue);

        void Show() => Server.Call<quest.load_quest_condition_res>(UserSeq, story, step);
    }

    // The masterpiece may use up what the fusion needs, minutes after its own materials were replaced.
    [Fact]
    public void Each_step_of_the_story_replaces_what_it_lacks_also_on_the_same_day()
    {
        const int Bark = 10103, Shell = 10104, Masterpiece = 3;
        StandAt(Fusion, Masterpiece);
        Keep(Bark, 0);
        Keep(Shell, 12);
        Show(Masterpiece);
        Assert.Equal((20, 12), (CountOf(Bark), CountOf(Shell)));
        Keep(Shell, 2);
        Change(player => player.Did(new Forged("MASTERPIECE", Ancient, true)));
        Finish(Fusion, Masterpiece);
        Show(Masterpiece + 1);
        Assert.InRange(CountOf(Shell), 5, int.MaxValue);

        void Keep(int item, int count) => Change(player => player.Pay(Goods.Item(item, (int)player.Get<Bag>().CountOf(item) - count)));
        void Show(int step) => Server.Call<quest.load_quest_condition_res>(UserSeq, Fusion, step);
    }

    // The client ignores a count that has fallen, unless it is 0. So the server must send 0 when a quest step begins
    // again.
    [Fact]
    public void A_step_that_comes_again_begins_at_0_for_the_client_too()
    {
        using var client = SignedInClient();
        StandAt(1002, 1);
        Change(player => player.Admit(Town));
        Take();
        for (var kills = 0; kills < 6; kills++)
            Change(player => player.Did(new Killed(Cap, Meadow)));
        Assert.Equal(6, Told());
        Server.Call<quest.give_up_quest_res>(UserSeq, Bread);
        Take();
        Assert.Equal(0, Told());

        void Take()
        {
            Server.Call<quest.recieve_quest_res>(UserSeq, Bread, 1);
            Finish(Bread, 1);
        }

        int Told()
        {
            client.Ask("quest.get_user_quest", "[false]");
            return client.Pushes.Where(push => push.ToString().Contains($"_{Bread}_2_ITEM_", StringComparison.Ordinal))
                .Select(push => Number(push)).Last();
        }

        static int Number(JsonElement push) => push.GetProperty("IntValue").GetInt32();
    }

    [Fact]
    public void What_the_client_was_told_is_done_stays_done()
    {
        const int Echo = 1003, Favour = 6;
        StandAt(Echo, Favour);
        Assert.Equal("아직 남은 일이 있습니다. 부탁 듣기 (0/1)", RefusedFinish(Echo, Favour));
        Server.Call<quest.recieve_quest_res>(UserSeq, Bread, 1);
        Server.Call<quest.give_up_quest_res>(UserSeq, Bread);
        Finish(Echo, Favour);
    }

    [Fact]
    public void Who_has_no_entries_left_can_still_do_what_the_story_asks_for()
    {
        const int Cellar = 25101;
        using var client = SignedInClient();
        StandAt(1005, 3);
        var most = Read(player => player.Entries(Cellar).Left);
        Change(player => player.Entries(Cellar).Use(most));
        Assert.Throws<CallError>(() => Server.Call<dungeon.wait_dungeon_res>(UserSeq, Cellar));
        StandAt(1005, 4);
        // The player has used all entries, but the quest requires the dungeon. So the server must grant one more.
        Assert.Equal(most - 1, Server.Call<tryCount.get_try_count_res>(UserSeq, Cellar)._0!.CNT);
        Assert.True(Server.Call<dungeon.wait_dungeon_res>(UserSeq, Cellar)._0);
    }

    // The client counts the progress of each hero separately, so when a quest is repeated, the server must reset the
    // counts of all heroes.
    [Fact]
    public void A_quest_that_comes_again_begins_at_0_for_every_hero()
    {
        const int Weeds = 20301;
        using var client = SignedInClient();
        StandAt(1004, 1);
        var others = Read(player => player.Heroes.Where(hero => !hero.IsLeader).Select(hero => hero.HeroIdx).ToList());
        Server.Call<quest.recieve_quest_res>(UserSeq, Weeds, 1);
        client.Ask("quest.get_user_quest", "[false]");
        Assert.NotEmpty(others);
        Assert.All(others, hero => Assert.Contains(client.Pushes,
            push => push.ToString().Contains($"{hero}_REPEAT_{Weeds}_1_", StringComparison.Ordinal)));
    }

    // A player has used up his daily quests while the computer's clock was some days ahead. After the clock is
    // corrected, he must nevertheless get new ones on the next day.
    [Theory]
    [InlineData(365)]
    [InlineData(3)]
    public void After_a_wrong_clock_the_next_day_comes_as_usual(int daysAhead)
    {
        const int Errands = 5;
        var right = Time.GetUtcNow();
        Time.Advance(TimeSpan.FromDays(daysAhead));
        Change(player =>
        {
            player.GoOnline();
            player.Entries("REPEAT_QUEST").Use(Errands);
        });
        Time.Set(right);
        Local.Restart();
        Time.Advance(TimeSpan.FromDays(1));
        Local.Restart();
        Assert.Equal(Errands, Read(player => player.Entries("REPEAT_QUEST").Left));
        Assert.Equal(right.TimeOfDay, Server.Clock.Now.TimeOfDay);
        // The real time passes the date that the wrong clock had shown. From now on, the server must follow the real
        // time again.
        Time.Advance(TimeSpan.FromDays(daysAhead + 1));
        Local.Restart();
        Assert.Equal(Time.GetUtcNow(), Server.Clock.Now);
    }
}
