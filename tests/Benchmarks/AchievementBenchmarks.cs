using System.Diagnostics;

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

        // Open the screen once before measuring, because the first time compiles the code and reads the layouts.
        Open();
        MainSceneItem.UnloadAllUI();
        for (var i = 0; i < 10; i++)
            PlayedField.StepClient();
        Bench.Within("achievements: the screen opens", Open(), 100, "ms");

        // The achievement screen stays open during the next measurements, so that the time for updating it counts too.
        var pushed = 0;
        Bench.Within("achievements: a push of progress among 2,000",
            1000 * Bench.Best(() => goals.checkAchivementUpdate(First + pushed++ % Count, pushed), 200), 1000, "µs");
        Bench.Within("achievements: a push of a finished one among 2,000", 1000 * Bench.Best(() =>
        {
            goals.checkAchivementDone(First + pushed++ % Count, 1);
            // The client also makes this call for each finished achievement, so measure both together.
            goals.getAchievementDoneList();
        }, 200), 1000, "µs");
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

    // Returns the processing time in milliseconds of all frames until the screen shows the first achievement. Drawing
    // isn't included.
    static double Open()
    {
        VLTabManager.setTabMenu("QUEST", "Achieve");
        var watch = Stopwatch.StartNew();
        MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        var spent = watch.Elapsed.TotalMilliseconds;
        while (true)
        {
            spent += PlayedField.StepClient().Milliseconds;
            if (World.Find("UI Root (Quest)/Achieve/Goals/List/View/Grid").OrNull() is { Children.Count: > 0 } grid
                && grid.Children[0].ActiveSelf)
                return spent;
        }
    }
}
