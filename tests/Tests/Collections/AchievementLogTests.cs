using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Collections;

/// <summary>Tests the server's handling of achievements, missions and the codex.</summary>
public sealed class AchievementLogTests : WorldTest
{
    const int Hunt = 28001, DailyHunt = 28101, DailySummary = 28100, DailyGift = 28105, Capling = 2001, Lanternflower = 2020;

    rk.UserAchievement Goal(int idx) => Read(player => player.Get<AchievementLog>().Records(0).Single(goal => goal.ACHIEVEMENT_IDX == idx));

    void Kill(int times) => Change(player =>
    {
        for (; times > 0; times--)
            player.Did(new Killed(Capling, 1002));
    });

    quest.receive_achievement_reward_res Take(int idx)
        => Server.Call<quest.receive_achievement_reward_res>(UserSeq, idx);

    [Theory]
    [InlineData(2, "DOING")]
    [InlineData(1, "REWARD_DONE")]   // when it had no second step
    public void A_goal_that_was_lowered_to_what_the_player_has_done_pays(int order, string status)
    {
        const int presents = 28021;
        Change(player => player.Get<AchievementLog>().Goals[presents] = new() { Order = order, Value = 12, Status = status });
        Change(player => player.GoOnline());
        Assert.Equal("REWARD_DONE", Take(presents).status);
    }

    [Fact]
    public void A_goal_pays_once_and_only_when_it_is_reached()
    {
        Kill(9);
        Assert.Throws<CallError>(() => Take(Hunt));
        Kill(1);
        Assert.Equal((10, "DONE"), (Goal(Hunt).NOW_VALUE, Goal(Hunt).ACHIEVE_STATUS));
        var (gems, points) = (Balance("GEM"), Read(player => player.AchievementExp));

        var reply = Take(Hunt);
        Assert.Equal((true, "DOING", 2, 10), (reply.ret, reply.status, reply.order, reply.now_value));
        Assert.Equal((gems + 10, points + 10), (Balance("GEM"), Read(player => player.AchievementExp)));
        Assert.Throws<CallError>(() => Take(Hunt));
        Assert.Throws<CallError>(() => Take(12345));
    }

    [Fact]
    public void Missions_begin_anew_at_five_and_yesterdays_are_lost()
    {
        Kill(10);
        Assert.Equal("DONE", Goal(DailyHunt).ACHIEVE_STATUS);
        Assert.False(Server.Call<quest.get_user_reset_update_achievement_res>(UserSeq).result);
        // It is noon in the server's time zone, so the mission ends at 05:00 on the next day.
        var end = Goal(DailyHunt).RESET_AT;
        Assert.Equal(new(2030, 1, 1, 20, 0, 0, TimeSpan.Zero), DateTimeOffset.FromUnixTimeSeconds(end));

        Time.Advance(TimeSpan.FromHours(17) - TimeSpan.FromSeconds(1));
        Assert.Equal("DONE", Goal(DailyHunt).ACHIEVE_STATUS);
        Time.Advance(TimeSpan.FromSeconds(1));
        Assert.Throws<CallError>(() => Take(DailyHunt));
        // Even if the new day begins with a kill, the client must be told that the missions were reset.
        Kill(1);
        Assert.True(Server.Call<quest.get_user_reset_update_achievement_res>(UserSeq).result);
        Assert.Equal((1, "DOING"), (Goal(DailyHunt).NOW_VALUE, Goal(DailyHunt).ACHIEVE_STATUS));
        Assert.Equal(11, Goal(Hunt).NOW_VALUE);
    }

    [Fact]
    public void Achievements_and_the_codex_can_give_all_that_the_growth_page_recommends()
    {
        var power = Server.Tables.All<rk.LevelSt>().ToLookup(row => row.LV_TYPE, row => row.POWER);
        var most = new Dictionary<string, int>
        {
            ["ACHIEVEMENT"] = power["ACHIEVEMENT"].Max() + power["COLLECTION"].Sum(),
            ["COLLECTION"] = Server.Tables.All<rk.Achievement>().Count(row => row is { TYPE: "COLLECTION_F", SORT_IDX: < 0 }),
        };
        Assert.All(Server.Tables.All<rk.GrowthGuide>().Where(row => most.ContainsKey(row.CHECK_TYPE!)),
            row => Assert.InRange(row.CHECK_VALUE, 1, most[row.CHECK_TYPE!]));
    }

    // The client needs the new end times of all missions, even of those without progress.
    [Fact]
    public void A_new_day_renews_all_missions_once()
    {
        var last = Read(player => player.Get<AchievementLog>().Records(0)).Max(goal => goal.LAST_AT);
        Time.Advance(TimeSpan.FromHours(17));
        Assert.True(Server.Call<quest.get_user_reset_update_achievement_res>(UserSeq).result);
        var news = Server.Call<quest.get_update_user_achievement_res>(UserSeq, last).list!;
        Assert.Contains(news, goal => goal.ACHIEVEMENT_IDX == DailySummary);
        Assert.All(news, goal => Assert.True(goal.RESET_AT > goal.NOW_TIME));
        Assert.False(Server.Call<quest.get_user_reset_update_achievement_res>(UserSeq).result);
    }

    [Fact]
    public void Rewards_of_a_day_fill_its_chest()
    {
        Kill(10);
        Assert.Equal(1, Take(DailyHunt).summary_cnt);
        Assert.Equal(1, Goal(DailySummary).NOW_VALUE);
        Assert.Throws<CallError>(() => Take(DailySummary));

        Change(player =>
        {
            for (var i = 0; i < 3; i++)
                player.Did(new Gathered(Lanternflower, 1002));
            player.Did(new Sold(10001, 3));
            player.Did(new GaveGifts(3001, 10));
        });
        foreach (var mission in (int[])[28102, 28104, DailyGift])
            Take(mission);
        var chest = Take(DailySummary);
        Assert.Equal((4, 4, "REWARD_DONE"), (chest.now_value, chest.summary_cnt, chest.status));
    }

    [Fact]
    public void Who_has_given_so_much_that_nobody_takes_more_can_still_finish_the_missions_to_give_gifts()
    {
        Befriend(3001);
        Assert.Throws<CallError>(() => Take(DailyGift));
        Befriend(3002);
        Take(DailyGift);

        void Befriend(int npc) => Change(player =>
        {
            player.Get<Acquaintances>().Raise(player.MainHero!, npc, 7000);
            player.Did(new Attended());
        });
    }

    [Fact]
    public void A_client_asks_only_for_what_has_changed()
    {
        var last = Read(player => player.Get<AchievementLog>().Records(0)).Max(goal => goal.LAST_AT);
        Assert.Empty(Server.Call<quest.get_update_user_achievement_res>(UserSeq, last).list!);
        Change(player => player.Did(new Sold(10001, 3)));
        Assert.Equal([28012, 28104], Server.Call<quest.get_update_user_achievement_res>(UserSeq, last).list!
            .Select(goal => goal.ACHIEVEMENT_IDX));
    }

    [Fact]
    public void Each_hero_has_a_codex_that_pays_once()
    {
        const int Pantry = 28301;
        int[] things = [10101, 10102, 10001];
        Assert.Throws<CallError>(() => Server.Call<quest.recieve_user_collection_reward_res>(UserSeq, Pantry));
        foreach (var thing in things)
            Change(player => player.Grant(Goods.Item(thing), new("FIELD")));
        Change(player => player.Pay(Goods.Item(10101)));   // An item stays in the codex after it has been used up.
        var found = Server.Call<quest.get_user_collection_summary_res>(UserSeq, true).list!.Select(record => record.COLLECT_IDX);
        Assert.Empty(things.Except(found));
        var gems = Balance("GEM");
        Assert.Equal(Pantry, Server.Call<quest.recieve_user_collection_reward_res>(UserSeq, Pantry).user_collection!.COLLECTION_IDX);
        Assert.Equal(gems + 10, Balance("GEM"));
        Assert.Throws<CallError>(() => Server.Call<quest.recieve_user_collection_reward_res>(UserSeq, Pantry));

        Change(player => player.Heroes.ForEach(hero => hero.IsLeader = hero.HeroIdx == 102));
        Assert.Empty(Server.Call<quest.get_user_collection_res>(UserSeq, true).list!);
    }

    [Fact]
    public void Only_an_earned_title_is_worn()
    {
        const int Friend = 28002;
        Assert.Throws<CallError>(() => Server.Call<unit.set_unit_title_res>(UserSeq, Friend));
        Kill(10);
        Take(Hunt);
        Assert.True(Server.Call<unit.set_unit_title_res>(UserSeq, Friend).ret);
        Assert.Equal(Friend, Read(player => HeroCalls.Record(player, player.MainHero!).TITLE_IDX));
        Server.Call<unit.relieve_unit_title_res>(UserSeq);
        Assert.Equal(0, Read(player => HeroCalls.Record(player, player.MainHero!).TITLE_IDX));
    }

    [Fact]
    public void A_day_counts_once_and_its_present_is_given_once()
    {
        const int Waiting = 28023;
        void SignIn() => Change(player => player.Did(new SignedIn()));
        RC.user.receive_event_reward_res TakePresent() => Server.Call<RC.user.receive_event_reward_res>(UserSeq, "ATTEND_28");

        SignIn();
        SignIn();
        Assert.Equal(1, Goal(Waiting).NOW_VALUE);
        var gold = Balance();
        Assert.Equal(1, TakePresent().retStruct!.USER_EVENT!.RECEIVE_GOAL);
        Assert.Equal(gold + 1000, Balance());
        Assert.Throws<CallError>(() => TakePresent());

        Time.Advance(TimeSpan.FromHours(17));   // It is now 05:00 in the server's time zone, when a new day begins.
        Assert.Equal("Y", Server.Call<RC.user.get_all_access_event_info_res>(UserSeq, "").retStruct!.ATTEND_28_REWARD);
        Assert.Equal(2, TakePresent().retStruct!.USER_EVENT!.RECEIVE_GOAL);
        Assert.Equal(2, Goal(Waiting).NOW_VALUE);
        Assert.Throws<CallError>(() => Server.Call<RC.user.receive_event_reward_res>(UserSeq, "ATTEND_7"));

        // The computer's clock is a day slow for an hour. The world's clock must go on meanwhile.
        var right = Time.GetUtcNow();
        Time.Set(right.AddDays(-1));
        Time.Advance(TimeSpan.FromHours(1));
        Assert.Equal(right.AddHours(1), Server.Clock.Now);
        Assert.Throws<CallError>(() => TakePresent());
        Time.Set(right.AddHours(1));
        Assert.Throws<CallError>(() => TakePresent());
    }

    [Fact]
    public void Presents_that_are_fetched_late_are_not_lost_at_the_calendars_end()
    {
        for (var day = 0; day < 28; day++)
        {
            Change(player => player.Did(new SignedIn()));
            Time.Advance(TimeSpan.FromDays(1));
        }
        var taken = Enumerable.Range(0, 29).Select(_ => Server.Call<RC.user.receive_event_reward_res>(UserSeq, "ATTEND_28")
            .retStruct!.USER_EVENT!.RECEIVE_GOAL).ToList();
        Assert.Equal([27, 0, 1], taken[^3..]);
    }

    [Fact]
    public void An_exchange_takes_all_its_materials_or_nothing()
    {
        const int Oil = 28912;
        RC.user.receive_item_change_event_res Trade() => Server.Call<RC.user.receive_item_change_event_res>(UserSeq, Oil);

        Change(player => player.Grant(Goods.Item(10102, 14), new("FIELD")));
        Assert.Throws<CallError>(() => Trade());
        Assert.Equal(14, Read(player => player.Get<Bag>().CountOf(10102)));
        Change(player => player.Grant(Goods.Item(10102, 1), new("FIELD")));
        var (gold, gems) = (Balance(), Balance("GEM"));
        Assert.Equal("GEM", Trade().received_rewards!.Single().REWARD_TYPE);
        Assert.Equal((gold - 2000, gems + 15, 0), (Balance(), Balance("GEM"), Read(player => player.Get<Bag>().CountOf(10102))));
        Assert.Throws<CallError>(() => Server.Call<RC.user.receive_item_change_event_res>(UserSeq, 28901));
    }
}
