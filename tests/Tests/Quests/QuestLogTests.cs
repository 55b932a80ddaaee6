using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the server's part of quests: what it counts, what it rejects and which rewards it gives.</summary>
public sealed class QuestLogTests : WorldTest
{
    const int First = 1001, Second = 1002, Cap = 2001, Town = 1001, Meadow = 1002, LampOil = 10102;

    QuestProgress Held(int quest = First) => Read(player => player.Get<QuestLog>().Held[quest]);
    int Level => Read(player => player.MainHero!.Level);
    void Finish(int quest, int order) => Server.Call<quest.quest_done_res>(UserSeq, quest, order);
    int RefusedFinish(int quest, int order) => Assert.Throws<CallError>(() => Finish(quest, order)).Code;
    void Travel(int stage) => Change(player => player.Admit(stage));

    [Fact]
    public void The_story_pays_each_step_once_and_only_when_it_is_done()
    {
        RefusedFinish(First, 1);   // Rejected, because the quest's NPC is in the town.
        Travel(Town);
        Finish(First, 1);
        Assert.Equal((2, 2), (Level, Held().Order));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, RefusedFinish(First, 1));
        // The server refuses to finish the quest's second step, because the hero hasn't gone to the meadow yet.
        RefusedFinish(First, 2);
        Travel(Meadow);
        Finish(First, 2);
        for (var kills = 0; kills < 5; kills++)
        {
            RefusedFinish(First, 3);
            Change(player => player.Did(new Killed(Cap, Meadow)));
        }
        Finish(First, 3);
        Assert.Equal(5, Read(player => player.Get<Bag>().CountOf(LampOil)));
        RefusedFinish(First, 4);
        Travel(Town);
        Finish(First, 4);
        Assert.Equal((0, 3), (Read(player => player.Get<Bag>().CountOf(LampOil)), Level));

        Change(player => player.Did(new Equipped(1)));
        Finish(First, 5);
        RefusedFinish(First, 6);
        Change(player => player.Did(new Forged("LEVELUP", 1, true)));
        Finish(First, 6);
        Assert.Equal("DONE", Held().Status);
        var gold = Balance();
        Server.Call<quest.quest_receive_reward_res>(UserSeq, First, 6);
        Assert.Throws<CallError>(() => Server.Call<quest.quest_receive_reward_res>(UserSeq, First, 6));
        Assert.Equal((gold + 200, "OPEN"), (Balance(), Held(Second).Status));
        Assert.DoesNotContain(First, Read(player => player.Get<QuestLog>().Held.Keys.ToList()));
    }

    [Fact]
    public void Quests_of_the_board_come_again_until_the_day_is_full()
    {
        const int Weeds = 20301, Daily = 5;
        Assert.Throws<CallError>(() => Accept(Weeds));   // Rejected, because the quest board isn't unlocked yet.
        Change(player => player.Get<QuestLog>().SkipTo(1004, withRewards: true));
        for (var done = 0; done < Daily; done++)
        {
            Accept(Weeds);
            Assert.Throws<CallError>(() => Accept(Weeds));
            for (var kills = 0; kills < 8; kills++)
                Change(player => player.Did(new Killed(Cap, Meadow)));
            Finish(Weeds, 1);
            Server.Call<quest.quest_receive_reward_res>(UserSeq, Weeds, 1);
        }
        Assert.Throws<CallError>(() => Accept(Weeds));
        Time.Advance(TimeSpan.FromDays(1));
        Accept(Weeds);
        Server.Call<quest.give_up_quest_res>(UserSeq, Weeds);
        Assert.Equal(QuestLog.GivenUp, Held(Weeds).Status);
        // The client treats every quest in this reply as active, so one that was given up must be missing.
        Assert.DoesNotContain(Server.Call<quest.get_user_quest_res>(UserSeq, false)._0!, held => held.QUEST_IDX == Weeds);
        Accept(Weeds);

        void Accept(int quest) => Server.Call<quest.recieve_quest_res>(UserSeq, quest, 1);
    }

    // The client offers the next quest as soon as the previous one is finished, even before its reward is collected.
    [Fact]
    public void A_quest_can_be_taken_while_the_reward_of_the_one_before_it_still_waits()
    {
        const int Ferry = 1011, Yesterday = 20103;
        Change(player => player.Get<QuestLog>().SkipTo(Ferry, withRewards: true));
        Assert.Throws<CallError>(() => Server.Call<quest.recieve_quest_res>(UserSeq, Yesterday, 1));
        Change(player => player.Get<QuestLog>().Held[Ferry].Status = QuestLog.Done);
        Server.Call<quest.recieve_quest_res>(UserSeq, Yesterday, 1);
        Assert.Equal(QuestLog.Open, Held(Yesterday).Status);
    }

    // Players must not earn unlimited rewards by giving up a quest and accepting it again.
    [Fact]
    public void A_quest_that_begins_again_pays_only_what_is_new()
    {
        const int Bread = 2001;
        Change(player => player.Get<QuestLog>().SkipTo(Second, withRewards: true));
        Travel(Town);
        var gold = Balance();
        for (var tries = 0; tries < 3; tries++)
        {
            Server.Call<quest.recieve_quest_res>(UserSeq, Bread, 1);
            Finish(Bread, 1);
            Assert.Equal(gold + 80, Balance());
            Server.Call<quest.give_up_quest_res>(UserSeq, Bread);
        }
    }

    // When a player has finished a quest step, party members at the same step can complete it too, without doing its
    // task.
    [Fact]
    public void A_shared_step_counts_for_companions_in_the_same_stage()
    {
        var friends = new[] { Local.CreatePlayer("near", "곁이"), Local.CreatePlayer("far", "먼이") };
        Server.Store.Use(tx =>
        {
            var party = Parties.Open(tx.GetPlayer(UserSeq));
            foreach (var friend in friends)
                Parties.Join(party, tx.GetPlayer(friend));
            foreach (var player in friends.Append(UserSeq).Select(tx.GetPlayer))
            {
                player.Get<QuestLog>().SkipTo(First, withRewards: false);
                player.Get<QuestLog>().SkipSteps(First, 3);
                player.Admit(player.UserSeq == friends[1] ? Town : Meadow);
                player.GoOnline();
            }
        });
        Server.Call<quest.send_share_quest_done_res>(UserSeq, First, 3);
        Assert.Throws<CallError>(() => Server.Call<quest.quest_done_res>(friends[0], First, 3));
        for (var kills = 0; kills < 5; kills++)
            Change(player => player.Did(new Killed(Cap, Meadow)));
        Finish(First, 3);
        Server.Call<quest.send_share_quest_done_res>(UserSeq, First, 3);
        Server.Call<quest.quest_done_res>(friends[0], First, 3);
        Assert.Throws<CallError>(() => Server.Call<quest.quest_done_res>(friends[1], First, 3));
    }

    [Fact]
    public void The_quest_of_a_dungeon_leaves_the_list_with_the_dungeon()
    {
        const int cellar = 1101;
        using var client = SignedInClient();
        Travel(cellar);
        Assert.Contains(Read(player => player.Get<QuestLog>().Held.Values.ToList()), quest => quest.Type == "STAGE");
        Travel(Town);
        client.Ask("post.load_user_post_cnt");
        Assert.Single(client.Pushes, push => push.GetProperty("Type").GetString() == "STAGE_QUEST_UPDATE");
    }

    [Fact]
    public void The_quest_of_a_dungeon_ends_with_the_session()
    {
        const int Cellar = 1101, ThroughCellar = 25151;
        bool IsHeld() => Read(player => player.Get<QuestLog>().Held.ContainsKey(ThroughCellar));
        Travel(Cellar);
        Assert.True(IsHeld());
        Change(player => player.GoOnline());   // Simulates a login after the program was closed inside the dungeon.
        Assert.False(IsHeld());
    }

    [Fact]
    public void Quests_open_parts_of_the_game()
    {
        bool IsOpen(string system, int key = 0) => Read(player => player.HasOpened(system, key));
        Assert.False(IsOpen("MAIN_GUILD") || IsOpen("MAP", 1003) || IsOpen("SKILL"));
        Assert.True(IsOpen("MAP", Meadow));
        Change(player => player.Get<QuestLog>().SkipTo(1009, withRewards: true));
        Assert.Equal((true, true, true, false), (IsOpen("SKILL"), IsOpen("MAP", 1003), IsOpen("MAP", 1004), IsOpen("MAIN_GUILD")));
        Travel(Town);
        Finish(1009, 1);
        Assert.True(IsOpen("MAIN_GUILD"));
    }

    // A quest step must also count what the player did before the step began.
    [Fact]
    public void What_was_done_ahead_or_is_had_already_counts()
    {
        const int OldWood = 1003, Ride = 4, FasterSheep = 10702, Alchemy = 1006, Guild = 1009, Tree = 5;
        Change(player =>
        {
            var (log, bag) = (player.Get<QuestLog>(), player.Get<Bag>());
            log.SkipTo(OldWood, withRewards: true);
            log.SkipSteps(OldWood, Ride);
            player.Grant(Goods.Item(FasterSheep), new("TEST"));
            bag.Wear(player.MainHero!, 1, bag.Items.Single(item => item.ItemIdx == FasterSheep));
        });
        Finish(OldWood, Ride);

        Change(player => player.Get<QuestLog>().SkipTo(Alchemy, withRewards: true));
        Change(player => player.Did(new Brewed(1)));
        Travel(Town);
        Finish(Alchemy, 1);
        Finish(Alchemy, 2);
        RefusedFinish(Alchemy, 3);
        Change(player =>
        {
            // Set a crystal without the event, as if the player had done so before the quest began.
            var bag = player.Get<Bag>();
            bag.PutCrystal(bag.Items.SelectMany(item => item.Slots).First(slot => slot.Index >= 0),
                bag.Items.First(item => bag.RowOf(item).ITEM_CATEGORY2 == "CRYSTAL"));
        });
        Finish(Alchemy, 3);

        Change(player => player.Get<QuestLog>().SkipTo(Guild, withRewards: true));
        Finish(Guild, 1);
        RefusedFinish(Guild, 2);
        // Without dolls there may be no guild to join, so the player must be able to found one at this step.
        Change(player => player.Grant(new("GLD", 50_000), new("TEST")));
        Server.Call<guild.create_guild_res>(UserSeq, "달빛모임", LocalWorld.Guild.OpenToAll);
        // Clear the quest's progress, as if the player had founded the guild before the quest began.
        Change(player => player.Get<QuestLog>().Held[Guild].Counts.Clear());
        Finish(Guild, 2);

        Change(player => player.Get<QuestLog>().SkipSteps(Guild, Tree));
        RefusedFinish(Guild, Tree);
        Change(player => player.Guild()!.CareForTree(1000));   // Other members have done so.
        Finish(Guild, Tree);
    }

    [Fact]
    public void Who_has_levelled_up_all_that_he_wears_needs_not_do_it_again()
    {
        const int Forge = 6;
        List<Item> worn = [];
        Change(player =>
        {
            player.Get<QuestLog>().SkipSteps(First, Forge);
            var bag = player.Get<Bag>();
            worn = bag.WornIn(player.MainHero!, Bag.FirstSet).Where(item => bag.RowOf(item).ITEM_CATEGORY2 == "EQUIP").ToList();
            worn.ForEach(item => bag.TakeOff(player.MainHero!, null, item));
        });
        RefusedFinish(First, Forge);   // To wear nothing isn't enough.
        Change(player =>
        {
            var bag = player.Get<Bag>();
            foreach (var item in worn.Select(item => bag.Find(item.Seq)!))
            {
                item.Level = player.Tx.Tables.Number("ITEM_LEVELUP_MAX");
                bag.Wear(player.MainHero!, Bag.FirstSet, item);
            }
        });
        Finish(First, Forge);
    }

    // In this step, the player passes on the tier of a weapon that he has just got. If he has locked, sold or put it on, or has
    // a better one in his hand by then, he must still be able to finish the step.
    [Theory]
    [InlineData("lock", 5, 6)]
    [InlineData("sell", 1, 3)]
    [InlineData("wear", 9, 10)]
    [InlineData("upgrade", 5, 6)]
    public void The_story_brings_a_better_weapon_to_take_a_tier_from_and_never_takes_it_from_the_worn_one(
        string habit, int tier, int better)
    {
        const int Cellar = 1015, Step = 5, Sword = 14101;
        Change(player =>
        {
            var (log, bag) = (player.Get<QuestLog>(), player.Get<Bag>());
            log.SkipTo(Cellar, withRewards: true);
            var own = bag.Items.Single(item => item.ItemIdx == Sword);
            own.Tier = tier;
            bag.Wear(player.MainHero!, 1, own);
            log.SkipSteps(Cellar, Step);
        });
        RefusedFinish(Cellar, Step);
        Change(player =>
        {
            var bag = player.Get<Bag>();
            var swords = bag.Items.Where(item => item.ItemIdx == Sword).OrderBy(item => item.Seq).ToList();
            Assert.Equal([tier, better], swords.Select(sword => sword.Tier));
            if (habit == "lock")
                swords[1].IsLocked = true;
            else if (habit == "sell")
                bag.Remove(swords[1], 1);
            else if (habit == "wear")
                bag.Wear(player.MainHero!, 1, swords[1]);
            else
                swords[0].Tier = better + 1;
        });
        Finish(Cellar, Step);
    }

    [Fact]
    public void A_reward_that_waits_outlives_new_steps()
    {
        const int Morning = 1012, OldEnd = 6;
        Change(player =>
        {
            var log = player.Get<QuestLog>();
            log.SkipTo(Morning, withRewards: true);
            (log.Held[Morning].Order, log.Held[Morning].Status) = (OldEnd, QuestLog.Done);
            player.GoOnline();
        });
        var exp = Level;
        Server.Call<quest.quest_receive_reward_res>(UserSeq, Morning, Held(Morning).Order);
        Assert.Equal((exp + 1, "OPEN"), (Level, Held(Morning + 1).Status));
    }

    [Fact]
    public void Who_was_at_a_step_that_is_gone_begins_the_next_quest()
    {
        Change(player =>
        {
            var log = player.Get<QuestLog>();
            log.SkipTo(Second, withRewards: true);
            log.Held[Second].Order = 99;
            player.GoOnline();
        });
        Assert.Equal(QuestLog.Open, Held(Second + 1).Status);
    }

    // The reward's experience is what the next quest requires. If a new hero takes it, the other one falls behind.
    [Fact]
    public void The_storys_reward_waits_for_a_hero_who_can_go_on()
    {
        const int Sides = 1013, Last = 4;
        Change(player =>
        {
            var log = player.Get<QuestLog>();
            log.SkipTo(Sides, withRewards: true);
            (log.Held[Sides].Order, log.Held[Sides].Status) = (Last, QuestLog.Done);
        });
        ChangeHero();
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, Assert.Throws<CallError>(TakeReward).Code);
        ChangeHero();
        TakeReward();
        Assert.Equal("OPEN", Held(Sides + 1).Status);

        void TakeReward() => Server.Call<quest.quest_receive_reward_res>(UserSeq, Sides, Last);
        void ChangeHero() => Change(player =>
        {
            var other = player.Heroes.Find(hero => !hero.IsLeader)!;
            (player.MainHero!.IsLeader, other.IsLeader) = (false, true);
        });
    }

    // These quests originally had fewer steps, and old saved progress contains the original step numbers. Players with
    // such progress must still be able to finish the quest and reach the next one.
    [Theory]
    [InlineData(1003, 6)]
    [InlineData(1004, 4)]
    [InlineData(1005, 5)]
    public void Whoever_stands_in_an_older_order_of_steps_goes_on(int quest, int oldSteps)
    {
        for (var order = 1; order <= oldSteps + 1; order++)
        {
            var (isOver, user) = (order > oldSteps, Local.CreatePlayer($"old{order}", $"옛길{(char)('가' + order)}"));
            Server.Store.Use(tx =>
            {
                var player = tx.GetPlayer(user);
                var log = player.Get<QuestLog>();
                log.SkipTo(quest, withRewards: true);
                log.SkipSteps(quest, Math.Min(order, oldSteps));
                log.Held[quest].Status = isOver ? QuestLog.Done : QuestLog.Open;
                player.GoOnline();
            });
            while (Ask(user, log => log.Held[quest].Status) == QuestLog.Open)
            {
                Server.Store.Use(tx => Meet(tx.GetPlayer(user), quest));
                Server.Call<quest.quest_done_res>(user, quest, Ask(user, log => log.Held[quest].Order));
            }
            Server.Call<quest.quest_receive_reward_res>(user, quest, Ask(user, log => log.Held[quest].Order));
            Assert.Equal("OPEN", Ask(user, log => log.Held[quest + 1].Status));
            Assert.Equal(Server.Store.Use(tx => QuestLog.StepOf(tx.Tables, quest + 1, 1)!.REQUIRE_LV),
                Ask(user, log => log.Player.MainHero!.Level));
        }
    }

    T Ask<T>(long user, Func<QuestLog, T> ask) => Server.Store.Use(tx => ask(tx.GetPlayer(user).Get<QuestLog>()));

    // Meets all conditions of the quest's current step.
    static void Meet(LocalWorld.Player player, int quest)
    {
        const int Bread = 2001;
        var (tables, log) = (player.Tx.Tables, player.Get<QuestLog>());
        var held = log.Held[quest];
        player.Admit(QuestLog.StepOf(tables, quest, held.Order)!.LOC_TARGET_IDX is > 0 and var stage ? stage : Town);
        foreach (var row in tables.Where((rk.QuestCondition row) => (row.QUEST_IDX, row.QUEST_ORDER), (quest, held.Order)))
            if (row.CONDITION_TYPE == "SUB_QUEST_HAVE" && !log.Held.ContainsKey(Bread))
                log.Accept(Bread);
            else
                held.Counts[$"{row.CONDITION_TYPE}_{row.CONDITION_VALUE}"] = row.GOAL;
    }

    // Entering a dungeon for the story is free, so that a player who loses three times can try again on the same day.
    [Fact]
    public void The_story_uses_up_no_entries()
    {
        const int Doors = 1010, Store = 1201, StoreEntries = 25201;
        int Left() => Read(player => player.Entries(StoreEntries).Left);
        Change(player => player.Get<QuestLog>().SkipTo(Doors, withRewards: true));
        Change(player => player.Get<QuestLog>().SkipSteps(Doors, 2));
        var before = Left();
        Server.Call<user.enter_field_res>(UserSeq, Store, 0);
        Assert.Equal(before, Left());
        using var client = SignedInClient();
        Change(player => player.Did(new StageEnded(Store, new(IsWon: true, 60, 1, 1, 1, 0))));
        client.Ask("user.get_field");
        // After the victory, the client must reload the entries: the next one isn't free.
        Assert.Contains(client.Pushes, push => push.GetProperty("Type").GetString() == "TRY_CNT_UPDATED");
        Change(player => player.Get<QuestLog>().SkipSteps(Doors, 3));
        Server.Call<user.enter_field_res>(UserSeq, Store, 0);
        Assert.Equal(before - 1, Left());
    }

    // Otherwise the player would accept what he can't do yet, or see a place of the story too early.
    [Fact]
    public void The_story_opens_a_region_before_anybody_asks_for_help_there() => Server.Store.Use(tx =>
    {
        var openedBy = tx.Tables.All<rk.DisplayCondition>().Where(row => row.SYSTEM_TYPE == "MAP")
            .ToDictionary(row => row.SYSTEM_KEY, row => row.CHECK_VALUE);
        Assert.All(tx.Tables.All<rk.Quest>().Where(quest => quest.QUEST_TYPE is "SUB" or "REPEAT" or "RANDOM"),
            errand => Assert.InRange(errand.PRE_QUEST1_IDX, openedBy.GetValueOrDefault(errand.LOC_TARGET_IDX), int.MaxValue));
    });

    [Fact]
    public void A_surprise_follows_a_part_of_the_story()
    {
        const int Alchemy = 1006;
        Change(player => player.Get<QuestLog>().SkipTo(Alchemy, withRewards: true));
        Change(player => player.Get<QuestLog>().SkipSteps(Alchemy, 4));
        Travel(Town);
        Finish(Alchemy, 4);
        Assert.DoesNotContain("RANDOM", Types());
        Server.Call<quest.quest_receive_reward_res>(UserSeq, Alchemy, 4);
        Assert.Single(Types(), "RANDOM");

        List<string> Types() => Read(player => player.Get<QuestLog>().Held.Values.Select(quest => quest.Type).ToList());
    }

    // While a surprise is open, no other begins. Whoever finishes it only after the story would never see the others.
    [Fact]
    public void After_the_story_one_surprise_follows_the_other()
    {
        const int LastQuest = 1018, End = 6, Letter = 20502;
        Change(player =>
        {
            var log = player.Get<QuestLog>();
            log.SkipTo(LastQuest, withRewards: true);
            log.SkipSteps(LastQuest, End);
            log.Held[Letter] = new() { QuestIdx = Letter, Type = "RANDOM" };
        });
        Travel(Meadow);
        Finish(Letter, 1);
        Server.Call<quest.quest_receive_reward_res>(UserSeq, Letter, 1);
        Assert.Single(Read(player => player.Get<QuestLog>().Held.Values.ToList()), quest => quest.Type == "RANDOM");
    }

    // Whoever has finished his surprise during the last part of the story gets the next one at its end.
    [Fact]
    public void The_end_of_the_story_brings_a_surprise()
    {
        const int LastQuest = 1018, Song = 5;
        Change(player => player.Get<QuestLog>().SkipTo(LastQuest, withRewards: true));
        Change(player => player.Get<QuestLog>().SkipSteps(LastQuest, Song));
        Travel(Town);
        Finish(LastQuest, Song);
        Assert.Single(Read(player => player.Get<QuestLog>().Held.Values.ToList()), quest => quest.Type == "RANDOM");
    }

    [Fact]
    public void Who_has_no_surprise_after_the_story_gets_one_when_he_comes_back()
    {
        const int LastQuest = 1018, End = 6;
        Change(player => player.Get<QuestLog>().SkipTo(LastQuest, withRewards: true));
        Change(player => player.Get<QuestLog>().SkipSteps(LastQuest, End));
        Change(player => player.Did(new SignedIn()));
        Assert.Single(Read(player => player.Get<QuestLog>().Held.Values.ToList()), quest => quest.Type == "RANDOM");
    }

    // Each main quest must give enough experience to reach the level required by the next one.
    [Fact]
    public void Nobody_has_to_grind()
    {
        for (var quest = First; quest <= 1018; quest++)
        {
            Change(player => player.Get<QuestLog>().SkipTo(quest, withRewards: true));
            var wanted = Server.Store.Use(tx => QuestLog.StepOf(tx.Tables, quest, 1)!.REQUIRE_LV);
            Assert.Equal(wanted, Level);
        }
    }

    [Fact]
    public void Starting_states_stand_where_they_say()
    {
        var (before, veteran) = (StartingStates.Make(Server, "quest:1004", "a", "가가"), StartingStates.Make(Server, "veteran", "b", "나나"));
        Server.Store.Use(tx =>
        {
            Assert.Equal((8, 1004), (tx.GetPlayer(before).MainHero!.Level, tx.GetPlayer(before).Get<QuestLog>().Held.Keys.Single()));
            Assert.Equal((30, 0), (tx.GetPlayer(veteran).MainHero!.Level, tx.GetPlayer(veteran).Get<QuestLog>().Held.Count));
            Assert.True(tx.GetPlayer(veteran).HasOpened("AW_STONE"));
        });
    }
}
