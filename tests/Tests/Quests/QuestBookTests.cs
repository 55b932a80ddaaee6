using Larkfield.LocalWorld;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the quest book against the real server. Each view is saved as a screenshot.</summary>
public sealed class QuestBookTests : QuestPlayTest
{
    const string Book = "UI Root (Quest)/Quest/", Pages = Book + "MainPages/";

    void Open(string state)
    {
        Enter(state);
        MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        PlayUntil(() => Shown(Pages + "Left/Quests/View/Grid/QUEST_1001") != null
            || Shown(Pages + "Left/Quests/View/Grid") is { Children.Count: > 0 }, "book");
        Play(1);
    }

    [Fact]
    public void It_opens_at_the_players_place()
    {
        Open("quest:1005");
        Picture("BookOpen");
        Assert.Equal("옛숲의 메아리", Read(Pages + "Left/Name"));
        Click(Pages + "Chapters/View/Grid/CHAPTER_1");
        Play(1);
        Picture("BookChapter1");
        Assert.Equal("끝나지 않는 저녁", Read(Pages + "Left/Name"));
        Click(Pages + "Chapters/View/Grid/CHAPTER_5");
        Play(1);
        Picture("BookChapter5");
        Click(Book + "Doing");
        Play(1);
        Picture("BookDoing");
        Click(Book + "Hero");
        Play(1);
        Picture("BookHero");
        Click(Book + "Sub");
        Play(1);
        Picture("BookSub");
    }

    [Fact]
    public void It_counts_along_while_the_hero_hunts()
    {
        Open("quest:1008:5");
        var step = Shown(Pages + "Right")!.GetComponent<DataMapper>()!.getData<rk.Quest>()!.CURRENT_STEP!;
        var condition = step.CONDITIONS.First(condition => condition.CHECK_TYPE == "CHECK");
        condition.SetKey(step);
        MainDataManager.questMgr!.setQuestConditionInfo($"{MainDataManager.unitMgr!.getMainUnit().HERO_IDX}_{condition.KEY}", 1);
        Assert.StartsWith($"1/{condition.GOAL}", Read(Pages + "Right/Now/Progress"));
    }

    // The table lists a sword, and the server gives each hero the weapon of his own class.
    [Fact]
    public void It_promises_the_weapon_that_the_hero_will_get()
    {
        Enter("quest:1009:102");
        var quest = MainDataProvider.getQuestProvider()!.getQuestInfo(1009, 6)!;
        foreach (var rewards in (List<rk.Reward>[])[quest.QUEST_CALC_REWARD_LIST, quest.TOTAL_QUEST_CALC_REWARD_LIST])
            Assert.Equal("옹이뿔 망치", Assert.Single(rewards, reward => reward.IS_ITEM_TYPE).DP_NAME);
    }

    [Fact]
    public void The_end_of_the_story_is_no_quest_in_progress()
    {
        Open("quest:1018:6");
        Assert.Equal("OPEN", Saved(1018).Status);
        Assert.NotNull(Shown(Pages + "Chapters/View/Grid/CHAPTER_5/On/Face"));
        Assert.Null(Shown(Pages + "Chapters/View/Grid/CHAPTER_5/Now/Dot"));
        Assert.DoesNotContain(MainDataManager.questMgr!.getOpenQuestRows(), step => step.QUEST_IDX == 1018);
    }

    [Fact]
    public void Who_has_no_quest_is_told_so_each_time_and_reads_the_story()
    {
        Open("quest:1005");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Held.Clear());
        MainDataManager.questMgr!.loadUserQuest(null, true, true);
        PlayUntil(() => MainDataManager.questMgr.getAllOpenQuestList2().Count == 0, "end of the quests");
        for (var click = 1; click <= 2; click++)
        {
            Click(Book + "Doing");
            PlayUntil(() => Shown("ToastAlertPopup/Body/Text") != null, $"word after click {click}");
            Assert.Equal("현재 수행중인 퀘스트가 없습니다.", Read("ToastAlertPopup/Body/Text"));
            PlayUntil(() => Shown(Pages + "Left") != null, "story");
            PopupManager.CloseToast();
            Play(0.5);
        }
    }

    [Fact]
    public void A_quest_that_was_given_up_is_none_in_progress()
    {
        const string Doing = Book + "DoingPages/", Rows = Doing + "Left/Quests/View/Grid";
        int[] errands = [2001, 20101, 20102, 20103, 20301, 20302, 20303, 20304, 20305];
        Enter("quest:1013");
        foreach (var errand in errands)
            Server.Call<RC.quest.recieve_quest_res>(UserSeq, errand, 1);
        MainDataManager.questMgr!.loadUserQuest(() => MainSceneItem.LoadScenes("UI_Quest", true, null, true), false, true);
        Click(Book + "Doing");
        PlayUntil(() => Shown(Rows) is { Children.Count: > 0 }, "list");
        var rows = Shown(Rows)!.Children.Count;
        Play(1);
        Picture("BookDoingMany");
        ClickOn(Shown(Rows)!.Children[2]);
        Click(Doing + "Right/GiveUp/Button");
        PlayUntil(() => Shown(Doing + "Right/Ask/Button") != null, "end");
        Assert.Equal(rows - 1, Shown(Rows)!.Children.Count(row => row.ActiveSelf));
    }

    [Fact]
    public void A_quest_that_was_given_up_stays_selected_and_its_chapter_loses_the_dot()
    {
        const int Bread = 2001;
        const string Errands = Book + "SubPages/", Row = "Left/Quests/View/Grid/QUEST_2001", Dot = "Chapters/View/Grid/CHAPTER_1/Now/Dot";
        Enter("quest:1005");
        Server.Call<RC.quest.recieve_quest_res>(UserSeq, Bread, 1);
        MainDataManager.questMgr!.loadUserQuest(() => MainSceneItem.LoadScenes("UI_Quest", true, null, true), false, true);
        Click(Book + "Sub");
        PlayUntil(() => Shown(Errands + "Right/GiveUp/Button") != null && Shown(Errands + Row) != null, "errand");
        Play(1);
        Assert.NotNull(Shown(Errands + Dot));
        Click(Errands + "Right/GiveUp/Button");
        PlayUntil(() => Shown(Errands + "Right/Ask/Button") != null, "end");
        Assert.Equal((true, false), (Shown(Errands + Row + "/On/Face") != null, Shown(Errands + Dot) != null));
    }

    [Fact]
    public void A_reward_taken_in_the_book_brings_the_next_quest_and_tells_once_what_it_opens()
    {
        var news = new HashSet<SceneObject>();   // what was announced as open: the errand board
        Enter("quest:1003:7");
        PlayUntil(() => Slot(1003).Alive(), "first slot");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Finish(1003, 7));
        MainDataManager.getQuestDataManager()!.loadUserQuest(null, false, true);
        Play(1);
        long Gold() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GLD"));
        var gold = Gold();
        MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        PlayUntil(() => Shown(Pages + "Right/Take/Button") != null, "reward in the book");
        Play(0.5);
        Picture("BookReward");
        Click(Pages + "Right/Take/Button");
        PlayUntil(() => Saved(1003).Status == QuestLog.RewardDone, "reward");
        Watch(1);
        Assert.True(Gold() > gold);
        Assert.NotNull(Shown(Pages + "Right/Over"));
        PressBack();
        PlayUntil(() => Slot(1004).Alive(), "next quest in the field");
        Assert.False(Slot(1003).Alive());
        Watch(8);
        Assert.Single(news);

        void Watch(double seconds)
        {
            for (; seconds > 0; seconds -= 0.1)
            {
                Play(0.1);
                if (World.Find("ContentsOpenPopup").OrNull() is { } popup)
                    news.Add(popup);
            }
        }
    }
}
