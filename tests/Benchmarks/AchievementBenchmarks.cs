namespace Larkfield.Benchmarks;

/// <summary>Measures the achievement screen with 2,000 achievements in one chapter, more than any player has.</summary>
public static class AchievementBenchmarks
{
    const int Count = 2000, Fighting = 28501, Hunting = 28601, First = 90_000;

    [Measure("achievements")]
    public static void MeasureAchievements()
    {
        using var field = new PlayedField("meadow");
        var goals = MainDataManager.questMgr!;
        Give(goals);

        var opening = PlayedField.OpenScreen(() =>
        {
            VLTabManager.setTabMenu("QUEST", "Achieve");
            MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        }, () => World.Find("UI Root (Quest)/Achieve/Goals/List/View/Grid").OrNull() is { Children.Count: > 0 } grid
            && grid.Children[0].ActiveSelf);
        Bench.Within("achievements: the screen opens", opening, 100);

        // The achievement screen stays open during the next measurements, so that the time for updating it counts too.
        var pushed = 0;
        Bench.Beside("achievements: a push of progress among 2,000",
            () => 1000 * Bench.Work(() => goals.checkAchivementUpdate(First + pushed++ % Count, pushed), 20), 6,
            Yardstick.Steps, "µs");
        Bench.Beside("achievements: a push of a finished one among 2,000", () => 1000 * Bench.Work(() =>
        {
            goals.checkAchivementDone(First + pushed++ % Count, 1);
            // The client also makes this call for each finished achievement, so measure both together.
            goals.getAchievementDoneList();
        }, 20), 4, Yardstick.Steps, "µs");
    }

    static void Give(QuestDataManager goals)
    {
        var records = goals.getAchieveList()!;
        for (var i = 0; i < Count; i++)
            records.Add(new()
            {
                ACHIEVEMENT_IDX = First + i, ACHIEVE_ORDER = 1, ACHIEVE_TYPE = "ACHIEVEMENT", ACHIEVE_STATUS = "DOING",
                CATEGORY_IDX = Fighting, SUB_CATEGORY_IDX = Hunting,
                ACHIEVEMENT = new()
                {
                    ACHIEVEMENT_IDX = First + i, ORDER = 1, TYPE = "ACHIEVEMENT", CATEGORY_IDX = Fighting, SUB_CATEGORY_IDX = Hunting,
                    TITLE = $"업적 {i}", SUB_TITLE = "많이 하기", GOAL = 100_000, SORT_IDX = 1000 + i, ACHIEVE_SPRITE = "Sword",
                },
            });
        goals.setUserAchievement(null);
    }
}
