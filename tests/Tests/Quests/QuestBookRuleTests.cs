using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Quests;

/// <summary>Tests individual parts of the quest screens, with the game's tables and progress that is set by the
/// test.</summary>
public sealed class QuestBookRuleTests : GameTest
{
    const int Evening = 1001, Mill = 1002, Bread = 2001;

    static QuestDataManager Quests => MainDataManager.questMgr!;

    protected override string[] Layouts =>
    [
        """<Layout name="Panel"><DataMapper class_name="Quest" /><QuestInfoController /></Layout>""",
        """<Layout name="TwoTabs"><QuestTabController OnTab="On" OffTab="Off" /><Object name="On" /><Object name="Off" /></Layout>""",
        """<Layout name="TitleBanner"><QuestTitleController /></Layout>""",
        """
        <Layout name="Tree"><QuestChapterController SqTreeview="." QuestType="MAIN" />
          <VLTreeview DrawLayer="Rows" MainNodePrefName="Node" SubNodePrefName="Node" /><Object name="Rows" /></Layout>
        """,
        """
        <Layout name="Node"><DataMapper class_name="TreeviewNode" /><Sprite width="100" height="30" />
          <Object name="Text"><Label text="" /><PropertyMapper property_name="NodeValue" /></Object></Layout>
        """,
    ];

    public QuestBookRuleTests() => TestTables.UseContent();

    static void Hold(params (int Quest, int Order, string Status)[] held) => Quests.Take(new()
    {
        _0 = [.. held.Select(one => new rk.UserQuest
        {
            QUEST_IDX = one.Quest, QUEST_ORDER = one.Order, QUEST_STATUS = one.Status,
            QUEST_TYPE = one.Quest < 2000 ? "MAIN" : "SUB",
        })],
    }, isFirst: false);

    static SceneObject Copy(string layout)
        => VLAssetManager.Load<SceneObject>(VLAssetManager.SLOT, layout)!.Instantiate(World.Find("UI Root (DontDestroy)"));

    QuestInfoController Panel(int quest, int order = 1)
    {
        var panel = Copy("Panel");
        panel.GetComponent<DataMapper>()!.setData(MainDataProvider.getQuestProvider()!.getQuestInfo(quest, order)!);
        return panel.GetComponent<QuestInfoController>()!;
    }

    string Toast()
    {
        Step(3);
        return Read("ToastAlertPopup").ReplaceLineEndings(" ");
    }

    [Fact]
    public void A_quest_that_waits_for_another_names_it()
    {
        Hold((Evening, 1, "OPEN"));
        Panel(Mill).FindQuestNpc();
        Assert.Equal("[노래가 멈춘 날]을 완료해야만 [방앗간의 손님]을 진행 할 수 있습니다.", Toast());
        Assert.False(PopupManager.isPopupOn());
        Hold((Evening, 1, "REWARD_DONE"));
        Panel(Mill).FindQuestNpc();
        Assert.True(PopupManager.hasPopup("NormalConfirmPopup"));
    }

    [Fact]
    public void The_main_button_does_only_what_can_be_done()
    {
        Hold((Evening, 2, "CLOSED"));
        Panel(Evening, 2).doQuest();
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("quest."));
        Hold((Evening, 2, "DONE"));
        // The panel shows the quest's first step. Its button must still act on the second one, which the player has
        // reached.
        var panel = Panel(Evening, 1);
        panel.doQuest();
        Assert.Equal($"quest.quest_receive_reward {Evening} 2", Server.Calls[^1]);
        Server.Answer("quest.quest_receive_reward", "\"_0\":false", error: 8001, text: "no");
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("quest.get_user_quest"));
        panel.doQuest();   // The button must work again after a rejected call.
        Assert.Equal(2, Server.Calls.Count(call => call.StartsWith("quest.quest_receive_reward")));
    }

    [Fact]
    public void Side_quests_are_turned_like_pages()
    {
        var others = MainDataProvider.getQuestProvider()!.getList("SUB").Select(quest => quest.QUEST_IDX).Distinct().Take(3).ToArray();
        Hold([.. others.Select(quest => (quest, 1, "OPEN"))]);
        var panel = Panel(others[0]);
        panel.PrevSubQuest();
        Assert.Equal(others[^1], panel.GetComponent<DataMapper>()!.getData<rk.Quest>()!.QUEST_IDX);
        panel.NextSubQuest();
        Assert.Equal(others[0], panel.GetComponent<DataMapper>()!.getData<rk.Quest>()!.QUEST_IDX);
    }

    [Fact]
    public void Chapters_stand_in_a_tree_and_tabs_follow_what_is_going_on()
    {
        Hold();
        var tabs = Copy("TwoTabs");
        Assert.Equal((false, true), (tabs.Find("On")!.ActiveSelf, tabs.Find("Off")!.ActiveSelf));
        tabs.GetComponent<QuestTabController>()!.OffTabClick();
        Assert.Equal("현재 수행중인 퀘스트가 없습니다.", Toast());
        Hold((Evening, 1, "OPEN"));
        tabs.SetActive(false);
        tabs.SetActive(true);
        Assert.True(tabs.Find("On")!.ActiveSelf);

        var tree = Copy("Tree");
        Step(2);
        Assert.Equal("끝나지 않는 저녁, 옛숲의 메아리, 안개 나루, 그날 아침, 동녘 성",
            string.Join(", ", tree.Find("Rows")!.Children.Select(row => row.GetComponentBelow<Label>()!.text)));
        Assert.Contains("setFirst", Errors);

        var banner = Copy("TitleBanner");
        Step(29, 0.1);
        Assert.True(banner.Alive());
        Step(8, 0.1);
        Assert.False(banner.Alive());
    }

    [Fact]
    public void The_book_tells_no_more_than_has_happened()
    {
        Hold((Evening, 2, "OPEN"));
        var quest = MainDataProvider.getQuestProvider()!.getQuestInfo(Evening, 1)!;
        Assert.Contains("등불에는 기름이", quest.STORY_SO_FAR);
        Assert.DoesNotContain("투덜이들", quest.STORY_SO_FAR);
        Assert.Equal(("북문을 지나 종달벌로 나갑니다.", "OPEN", ""), (quest.CURRENT_STEP.PURPOSE, quest.BOOK_STATUS, quest.BOOK_LOCK));
        var next = MainDataProvider.getQuestProvider()!.getQuestInfo(Mill, 1)!;
        Assert.Equal(("", "CLOSED", "노래가 멈춘 날 이야기 다음에 이어집니다."), (next.STORY_SO_FAR, next.BOOK_STATUS, next.BOOK_LOCK));
        Assert.Contains("업적", next.OPENS.Select(opened => opened.NAME));
        Assert.Equal(2, next.BOOK_REWARDS.Count(reward => reward.REWARD_TYPE is "GLD" or "HERO_EXP"));
    }
}
