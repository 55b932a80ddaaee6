using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Collections;

/// <summary>Tests how goals are sorted, displayed and merged, without a server.</summary>
public sealed class GoalTests : EngineTest
{
    static rk.UserAchievement Goal(int idx, string status, long now = 0, long goal = 10, int sort = 101, string type = "ACHIEVEMENT",
        long at = 1) => new()
        {
            ACHIEVEMENT_IDX = idx, ACHIEVE_ORDER = 1, ACHIEVE_STATUS = status, ACHIEVE_TYPE = type, NOW_VALUE = now, CATEGORY_IDX = 5,
            SUB_CATEGORY_IDX = 6, LAST_AT = at,
            ACHIEVEMENT = new()
            {
                ACHIEVEMENT_IDX = idx, ORDER = 1, TYPE = type, GOAL = goal, SORT_IDX = sort, CATEGORY_IDX = 5, SUB_CATEGORY_IDX = 6,
            },
        };

    [Theory]
    [InlineData(3, 10, 30, "102_070_101")]
    [InlineData(70, 10, 100, "102_000_101")]
    [InlineData(long.MaxValue, 10, 100, "102_000_101")]
    [InlineData(5, 0, 0, "102_100_101")]
    public void Progress_is_capped_and_a_goal_of_nothing_is_none(long now, long goal, int rate, string key)
        => Assert.Equal((rate, key), (Goal(1, "DOING", now, goal).RATE, Goal(1, "DOING", now, goal).LIST_ORDER_KEY));

    [Fact]
    public void News_change_known_goals_and_what_waits_comes_first()
    {
        var goals = new QuestDataManager();
        goals.Take([Goal(1, "DOING"), Goal(2, "REWARD_DONE", sort: 102), Goal(3, "DOING", sort: 103), Goal(4, "DONE", sort: -1)], null);
        goals.Take([Goal(3, "DONE", now: 10, at: 9), Goal(99, "DONE")], null);
        goals.setSelectedAchieve(new() { CATEGORY_IDX = 5, SUB_CATEGORY_IDX = 6, TYPE = "ACHIEVEMENT" }, "");
        goals.IS_ACHIEVE_ALL = false;

        Assert.Equal([3, 1, 2], goals.getAchievementListBySubCate("ACHIEVEMENT")!.Select(goal => goal.ACHIEVEMENT_IDX));
        Assert.Equal(4, goals.getAchieveList()!.Count);
        Assert.Equal(4, goals.getTopMissionInfo(5)!.ACHIEVEMENT_IDX);
        Assert.Equal(2, CountChecker.getCount("ACHIEVE_CNT"));
        Assert.True(goals.isUserAchievementDone(2, 1));
        Assert.False(goals.isUserAchievementDone(3, 1));
    }

    [Fact]
    public void A_pushed_number_is_handed_out_once_and_never_finishes_a_goal_by_itself()
    {
        var goals = new QuestDataManager();
        goals.Take([Goal(1, "DOING")], null);
        goals.checkAchivementUpdate(1, 10);
        goals.checkAchivementUpdate(77, 10);
        Assert.Equal("DOING", goals.getUserAchievement(1)!.ACHIEVE_STATUS);
        Assert.Equal((10, -1), (goals.getTempAchievement(1), goals.getTempAchievement(1)));
        goals.checkAchivementDone(1, 9);
        Assert.Equal("DOING", goals.getUserAchievement(1)!.ACHIEVE_STATUS);
        goals.checkAchivementDone(1, 10);
        Assert.Equal("DONE", goals.getUserAchievement(1)!.ACHIEVE_STATUS);
    }
}
