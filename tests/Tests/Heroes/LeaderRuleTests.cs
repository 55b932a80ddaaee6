using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests the server's rules for changing the main hero.</summary>
public sealed class LeaderRuleTests : WorldTest
{
    const int Town = 1001, Meadow = 1002, NightMeadow = 1008, TwoRealms = 1301;

    public LeaderRuleTests() => Change(QuestStates.OpenAll);

    long Seq(int place) => Read(player => player.Heroes[place].Seq);
    int Main => Read(player => player.MainHero!.HeroIdx);

    bool Lead(int place, bool isHere = false, bool isFirst = false)
        => Server.Call<unit.set_leader_unit_res>(UserSeq, Seq(place), isHere, isFirst).ret;

    int Refused(Action call) => Assert.Throws<CallError>(call).Code;

    [Fact]
    public void Each_hero_goes_on_where_it_was()
    {
        Change(player => player.Admit(Meadow));
        Assert.True(Lead(1));
        // This hero was never played before, so it starts in town.
        Assert.Equal((102, Town), (Main, Server.Call<user.enter_lobby_res>(UserSeq).stageIdx));
        Change(player => player.Admit(Town));
        var places = Server.Call<unit.get_all_hero_recent_stages_and_change_available_res>(UserSeq);
        Assert.Equal([Meadow, Town, 0], places.recent_stage_idx!);
        Assert.All(places.available!, Assert.True);
        Assert.True(Lead(0));
        Assert.Equal(Meadow, Server.Call<user.enter_lobby_res>(UserSeq).stageIdx);
        Assert.True(Lead(2, isHere: true));
        Assert.Equal((103, Meadow), (Main, Read(player => player.Stage)));
    }

    [Fact]
    public void Nobody_changes_where_it_is_forbidden_or_chooses_a_first_hero_twice()
    {
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refused(() => Lead(1, isFirst: true)));
        Change(player => player.Admit(NightMeadow));
        Assert.Equal(ERR_CODE_CANNOT_CHANGE_HERO_AREA, Refused(() => Lead(1, isHere: true)));
        Assert.DoesNotContain(true, Server.Call<unit.get_all_hero_recent_stages_and_change_available_res>(UserSeq).available!);
        Assert.Equal(101, Main);
        Change(player =>
        {
            player.Heroes[1].Level = 20;
            player.Admit(TwoRealms);
        });
        Assert.Equal([false, true, false],
            Server.Call<unit.get_all_hero_recent_stages_and_change_available_res>(UserSeq).available!);
        Assert.Equal(ERR_CODE_USER_CURRENT_FIELD_ERROR, Refused(() => Lead(2, isHere: true)));
        Change(player =>
        {
            player.Admit(Meadow);
            player.Get<QuestLog>().Rewarded.Clear();   // The story hasn't unlocked changing heroes yet.
        });
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refused(() => Lead(1)));
    }

    [Fact]
    public void A_hero_is_hired_once_and_for_its_price()
    {
        Assert.Equal(ERR_CODE_UNIT_BUY_ALREADY_HAVE, Refused(() => Server.Call<unit.buy_unit_res>(UserSeq, 103)));
        Change(player => player.Heroes.RemoveAt(2));
        Change(player => player.Pay("GEM", player.Balance("GEM")));
        Assert.Equal(ERR_CODE_COMMON_NOT_ENOUGH_COST, Refused(() => Server.Call<unit.buy_unit_res>(UserSeq, 103)));
        Change(player => player.Grant(new("GEM", 100), new("TEST")));
        Assert.Equal((103, 1), Server.Call<unit.buy_unit_res>(UserSeq, 103).unitInfo is { } hero ? (hero.HERO_IDX, hero.LEVEL) : default);
        Assert.Equal((20, 4), (Balance("GEM"), Read(player => player.Get<Bag>().WornIn(player.Heroes[2], 1).Count())));
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refused(() => Server.Call<unit.buy_unit_res>(UserSeq, 999)));
    }
}
