using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the server's rules for talents, skills, the awakening stone and seals: what it accepts and rejects,
/// and how much battle power it gives.</summary>
public sealed class GrowthTests : WorldTest
{
    const int Haram = 101, Whirl = 3, FireWhirl = 401;

    static readonly Origin Test = new("TEST");

    public GrowthTests() => Change(QuestStates.OpenAll);

    long HeroSeq => Read(player => player.MainHero!.Seq);
    int Power => Read(player => HeroCalls.Power(player, player.MainHero));

    // Calls the server. Returns the error code, or 0 on success.
    int Try<T>(params object?[] arguments) where T : struct
    {
        try
        {
            Server.Call<T>(UserSeq, arguments);
            return 0;
        }
        catch (CallError error)
        {
            return error.Code;
        }
    }

    void SetLevel(int level) => Change(player => player.MainHero!.Level = level);

    [Fact]
    public void Talents_keep_to_the_tiers_and_points_of_the_hero()
    {
        SetLevel(12);   // At this level, the hero has two talent points, and two tiers of talents are unlocked.
        int Save(int page, params int[] talents)
            => Try<unit.set_unit_talent_list_res>(HeroSeq, page, talents, talents.Select(_ => 1).ToArray());
        var before = Power;
        Assert.Equal(0, Save(1, 411, 17102));
        Assert.True(Power > before);
        Assert.Equal(Power - before, Server.Call<unit.get_unit_battle_power_info_res>(UserSeq).power_info!.TalentScore);
        Assert.Equal(ERR_CODE_UNIT_TALENT_OVERFLOW_IN_ROW, Save(1, 411, 412));
        Assert.Equal(ERR_CODE_UNIT_LEVEL_NOT_SATISFIED, Save(1, 411, 17001));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Save(1, 411, 17202));   // This talent belongs to another hero.
        // This is a skill variant, which isn't part of the talent tree.
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Save(1, FireWhirl));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Save(1, 411, 411));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Try<unit.set_unit_talent_list_res>(HeroSeq, 1, new[] { 411 }, new[] { 2 }));
        Assert.Equal(ERR_CODE_UNIT_TALENT_MAX_PAGE, Save(4, 411));
        SetLevel(5);
        Assert.Equal(ERR_CODE_UNIT_LEVEL_NOT_SATISFIED, Save(1, 411, 17102));

        Local.Restart();
        var kept = Server.Call<unit.get_unit_talent_list_res>(UserSeq).list!;
        Assert.Equal([(411, 1), (17102, 1)], kept.Where(talent => talent.LEVEL > 0).Select(talent => (talent.TALENT_IDX, talent.PAGE_NUM)));
        // The reply contains all talents of the talent page that was saved, not only the two chosen ones.
        Assert.Equal(6 * 3, kept.Length);
        Assert.Equal(before, Server.Call<unit.set_unit_talent_page_res>(UserSeq, HeroSeq, 2).newBattlePower + 7 * 20);
    }

    [Fact]
    public void Skills_cost_points_and_a_variant_needs_the_highest_level()
    {
        SetLevel(10);
        int Save(Dictionary<int, int> levels, Dictionary<int, int>? variants = null)
            => Try<unit.skill_level_up_res>(levels, variants ?? []);
        Assert.Equal(ERR_CODE_UNIT_SKILL_NOT_ENOUGH_POINT, Save(new() { [1] = 6, [2] = 5 }));
        Assert.Equal(ERR_CODE_UNIT_MAX_SKILL_LEVEL, Save(new() { [1] = 11 }));
        // This skill is learned only at level 12.
        Assert.Equal(ERR_CODE_UNIT_SKILL_LV_UP_UNAVAIL, Save(new() { [5] = 1 }));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Save(new() { [9] = 1 }));
        Assert.Equal(ERR_CODE_UNIT_SKILL_LV_UP_UNAVAIL, Save(new() { [Whirl] = 9 }, new() { [Whirl] = FireWhirl }));
        Assert.Equal(ERR_CODE_UNIT_SKILL_LV_UP_UNAVAIL, Save(new() { [Whirl] = 10 }, new() { [2] = FireWhirl }));
        Assert.Equal(0, Save(new() { [Whirl] = 10 }, new() { [Whirl] = FireWhirl, [1] = 0 }));

        Assert.Equal(0, Try<unit.add_skill_point_res>(2));
        Assert.Equal((10_000 - 6_000, 2L), (Balance(), Balance("SKP_101")));
        Assert.Equal(ERR_CODE_COMMON_NOT_ENOUGH_COST, Try<unit.add_skill_point_res>(2));
        Change(player => player.Grant(new("GLD", 100_000), Test));
        // This would exceed the maximum of ten points.
        Assert.Equal(ERR_CODE_COMMON_OVER_RESOURCE_MAX, Try<unit.add_skill_point_res>(9));
        Assert.Equal((104_000, 2L), (Balance(), Balance("SKP_101")));
        Assert.Equal(0, Save(new() { [1] = 2 }, new() { [Whirl] = FireWhirl }));
        Local.Restart();
        Assert.Equal("1:2 3:10", string.Join(' ', Server.Call<unit.get_skill_level_res>(UserSeq).skillMap!.Values
            .OrderBy(skill => skill.SKILL_GROUP).Select(skill => $"{skill.SKILL_GROUP}:{skill.LEVEL}")));
        Assert.Equal(FireWhirl, Server.Call<unit.get_unit_talent_list_res>(UserSeq).list!.Single().TALENT_IDX);

        Assert.Equal(0, Try<unit.reset_skill_level_res>());
        Assert.Equal(ERR_CODE_UNIT_SKILL_DID_NOT_USE_POINT, Try<unit.reset_skill_level_res>());
        Assert.Empty(Server.Call<unit.get_unit_talent_list_res>(UserSeq).list!);
    }

    [Fact]
    public void The_stone_wakes_at_the_highest_level_and_its_stats_open_one_another()
    {
        const int Meal = 17101, Blade = 17201, Ration = 17106;
        Assert.Equal(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED, Try<unit.set_aw_stone_stat_res>(HeroSeq, new[] { Meal }));
        Change(player => player.Grant(Goods.Exp(long.MaxValue), Test));
        Change(player => player.Grant(Goods.Exp(3_000 + 4_000 + 10), Test));
        Assert.Equal((2, 10, 7), Read(player => player.Get<Growth>(player.MainHero!) is var growth
            ? (growth.StoneLevel, growth.StoneExp, growth.StonePoints) : default));

        Assert.Equal(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED, Try<unit.set_aw_stone_stat_res>(HeroSeq, new[] { Meal, Meal, Blade }));
        Assert.Equal(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED, Try<unit.set_aw_stone_stat_res>(HeroSeq, new[] { 1 }));
        Assert.Equal(ERR_CODE_UNIT_AWSTONE_REFRESH, Try<unit.set_aw_stone_stat_res>(HeroSeq, Enumerable.Repeat(Meal, 8).ToArray()));
        Assert.Equal(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED,
            // The player can only raise `Ration` when the awakening stone has a higher level.
            Try<unit.set_aw_stone_stat_res>(HeroSeq, new[] { Meal, Meal, Meal, Meal, Meal, Ration }));
        var before = Power;
        Assert.Equal(before + 3 * 6 + 8,
            Server.Call<unit.set_aw_stone_stat_res>(UserSeq, HeroSeq, new[] { Blade, Meal, Meal, Meal }).newBattlePower);

        Change(player => player.Pay("GEM", 1));
        Assert.Equal(ERR_CODE_COMMON_NOT_ENOUGH_COST, Try<unit.reset_aw_stone_stat_res>(HeroSeq));
        Change(player => player.Grant(new("GEM", 1), Test));
        Assert.Equal(before, Server.Call<unit.reset_aw_stone_stat_res>(UserSeq, HeroSeq).newBattlePower);
        Assert.Equal(0, Balance("GEM"));
        Assert.Equal(ERR_CODE_UNIT_AWSTONE_STAT_RESET_FAILED, Try<unit.reset_aw_stone_stat_res>(HeroSeq));
    }

    [Fact]
    public void A_seal_takes_its_materials_and_one_is_worn()
    {
        const int Bark = 17001, Feather = 17002;
        Assert.Equal(ERR_CODE_ITEM_NOT_ENOUGH, Try<unit.make_uniq_passive_res>(Bark));
        Change(player =>
        {
            player.Grant(new("GLD", 100_000), Test);
            foreach (var recipe in Server.Tables.Where((rk.Recipe row) => row.RECIPE_TYPE, "UNIQ_PASSIVE")
                .Where(row => row.ITEM_IDX is Bark or Feather))
                foreach (var (itemIdx, count) in recipe.Materials())
                    player.Grant(Goods.Item(itemIdx, count), Test, WhenFull.Exceed);
        });
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Try<unit.set_unit_uniq_passive_res>(Bark));
        for (var level = 1; level <= 3; level++)
            Assert.Equal(level, Server.Call<unit.make_uniq_passive_res>(UserSeq, Bark).unit_uniq_passive!.LEVEL);
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Try<unit.make_uniq_passive_res>(Bark));
        Assert.Equal(0, Try<unit.make_uniq_passive_res>(Feather));
        Assert.Equal("Y", Server.Call<unit.set_unit_uniq_passive_res>(UserSeq, Bark).unit_uniq_passive!.EQUIPED);
        Assert.Equal("Y", Server.Call<unit.set_unit_uniq_passive_res>(UserSeq, Feather).unit_uniq_passive!.EQUIPED);
        Local.Restart();
        Assert.Equal(["17001 3 N", "17002 1 Y"], Server.Call<unit.get_all_uniq_passive_res>(UserSeq).list!
            .Select(seal => $"{seal.UNIQ_PASSIVE_IDX} {seal.LEVEL} {seal.EQUIPED}"));
    }

    // The client disables the buttons of locked features. The server must also reject direct calls.
    [Fact]
    public void What_the_story_has_not_opened_is_refused()
    {
        const int Bark = 17001, Meal = 17101;
        Change(player =>
        {
            player.Get<QuestLog>().Rewarded.Clear();
            player.Grant(Goods.Exp(long.MaxValue), Test);
            player.Grant(new("GLD", 100_000), Test);
            foreach (var (itemIdx, count) in Server.Tables.All<rk.Recipe>()
                .First(row => row is { RECIPE_TYPE: "UNIQ_PASSIVE", ITEM_IDX: Bark, TIER: 1 }).Materials())
                player.Grant(Goods.Item(itemIdx, count), Test, WhenFull.Exceed);
        });
        void AssertAll(int code)
        {
            Assert.Equal(code, Try<unit.make_uniq_passive_res>(Bark));
            Assert.Equal(code, Try<unit.set_aw_stone_stat_res>(HeroSeq, new[] { Meal }));
            Assert.Equal(code, Try<unit.skill_level_up_res>(new Dictionary<int, int> { [Whirl] = 10 },
                new Dictionary<int, int> { [Whirl] = FireWhirl }));
        }

        AssertAll(ERR_CODE_COMMON_INVALID_PARAMS);
        Change(QuestStates.OpenAll);
        AssertAll(0);
    }

    // The client compares each material of a recipe separately with the player's stock. So if a seal needed the same
    // material twice, the client would count the stock twice.
    [Fact]
    public void No_seal_asks_for_a_material_twice()
        => Assert.All(Server.Tables.Where((rk.Recipe row) => row.RECIPE_TYPE, "UNIQ_PASSIVE"),
            recipe => Assert.Distinct(recipe.Materials().Select(material => material.Item1)));
}
