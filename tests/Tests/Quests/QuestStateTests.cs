using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Quests;

/// <summary>Tests how the client handles the quests that the server sends, with small test tables.</summary>
public sealed class QuestStateTests : GameTest
{
    const int Main = 7, Side = 8, Daily = 9, Board = 10;
    const long Day = 24 * 60 * 60, Now = 1_900_000_000;

    readonly List<string> heard = [];

    static QuestDataManager Quests => MainDataManager.questMgr!;
    static rk.Quest Row(int quest, int order = 1) => MainDataProvider.getQuestProvider()!.getQuestInfo(quest, order)!;

    static string Record(int quest, int order, string type, string status, long begun = 0, long reset = 0) => $$"""
        {"QUEST_IDX":{{quest}},"QUEST_ORDER":{{order}},"QUEST_TYPE":"{{type}}","QUEST_STATUS":"{{status}}","S_AT":{{begun}},"BEF_RS_AT":{{reset}}}
        """;

    public QuestStateTests()
    {
        TimerUtil.setServerTime(Now);
        TestTables.Use(
            """
            QUEST:QUEST_SEQ,QUEST_IDX,QUEST_ORDER,QUEST_TYPE,DP_TYPE,QUEST_TITLE,NPC_IDX,PROCESS_TYPE,PROCESS_TARGET_IDX,LOC_TARGET_IDX,PRE_QUEST1_IDX
            1,7,1,MAIN,1,하나,5,NPC,5,1,0
            2,7,2,MAIN,1,둘,5,STAGE,1,1,0
            3,7,3,MAIN,1,셋,5,NPC,5,1,0
            4,8,1,SUB,5,부탁,5,STAGE,1,1,7
            5,9,1,DAILY,6,매일,5,STAGE,1,1,0
            6,10,1,REPEAT,4,판,6,STAGE,1,1,0
            """,
            "QUEST_CONDITION:QUEST_IDX,QUEST_ORDER,CONDITION_TYPE,CONDITION_IDX,CONDITION_VALUE,GOAL,CHECK_TYPE;7,2,MOB,11,갓,5,CHECK",
            "STAGE:STAGE_IDX,STAGE_NAME,STAGE_TYPE,FIELD_TYPE;1,들,NORMAL,MMO",
            "NPC:NPC_IDX,NPC_NAME;5,옥이;6,판",
            "TRY_CNT:TRY_CNT_IDX,KEY_TYPE,CNT;1,REPEAT_QUEST,5",
            "SETTING:SETTING_KEY,SETTING_VALUE;MAX_OWN_REPEAT_QUEST_CNT,3");
        foreach (var name in (string[])["onLoadQuestList", "onQuestListUpdate", "onQuestConditionUpdate", "onQuestDone"])
            Quests.setVoidDelegate(name, () => heard.Add(name));
    }

    void Load(string records, string rewarded = "", bool isFirst = false)
    {
        Quests.loadUserQuest(null, isFirst, false);
        Server.Answer("quest.get_user_quest", $"\"_0\":[{records}],\"_1\":[{rewarded}]");
    }

    [Fact]
    public void The_first_load_has_an_event_of_its_own_and_a_quest_is_known_once()
    {
        Load(Record(Main, 2, "MAIN", "OPEN"), $"{Main},{Side},{Board},99", isFirst: true);
        Load(Record(Main, 2, "MAIN", "OPEN"), $"{Side}");
        Assert.Equal(["onLoadQuestList", "onQuestListUpdate"], heard);
        Assert.Equal([(Main, "OPEN"), (Side, "REWARD_DONE")],
            Quests.getAllQuestList()!.Select(held => (held.QUEST_IDX, held.QUEST_STATUS!)));
        Assert.Equal(["REWARD_DONE", "OPEN", "CLOSED"], Enumerable.Range(1, 3).Select(step => Row(Main, step).QUEST_STATUS));
        Assert.Equal("MAIN", Quests.getQuestTypeByStage(1));
        Quests.loadUserQuest(null, false, false);
        Server.Answer("quest.get_user_quest", error: 1018);
        Assert.Equal(2, Quests.getAllQuestList()!.Count);   // After the error, the previous quests are still there.
    }

    // A finished daily quest is offered again after its reset time.
    [Theory]
    [InlineData(Now - 2 * Day, Now - 2 * Day, true)]
    [InlineData(Now - 60, Now - 60, false)]
    [InlineData(Now - 120, Now - 60, true)]
    public void An_npc_offers_what_can_be_taken(long begun, long reset, bool isDailyOffered)
    {
        Load(Record(Daily, 1, "DAILY", "REWARD_DONE", begun, reset));
        Assert.Equal(isDailyOffered ? [Daily] : [], Quests.getQuestListByNpc("5").Select(quest => quest.QUEST_IDX));
        Load(Record(Main, 3, "MAIN", "DONE"));
        // Offered, because the quest that it requires is finished.
        Assert.Contains(Quests.getQuestListByNpc("5"), quest => quest.QUEST_IDX == Side);
    }

    [Fact]
    public void Counts_grow_or_begin_anew()
    {
        foreach (var (told, stored) in ((int, int)[])[(7, 7), (5, 7), (0, 0), (2, 2)])
        {
            Quests.setQuestConditionInfo("1_MAIN_7_2_MOB_갓", told);
            Assert.Equal(stored, Quests.getQuestConditionInfo("1_MAIN_7_2_MOB_갓"));
        }
        Quests.setQuestConditionDone("x", 1);
        Quests.setQuestConditionDone("42", 2);
        Assert.Equal((2, -1), (Quests.getQuestDone(42), Quests.getQuestDone(7)));
        Assert.Equal([.. Enumerable.Repeat("onQuestConditionUpdate", 4), "onQuestDone"], heard);
    }

    [Fact]
    public void What_the_server_would_refuse_is_not_sent_and_what_it_refuses_can_be_tried_again()
    {
        List<string> done = [];
        Load(string.Join(',', Enumerable.Repeat(Record(Board, 1, "REPEAT", "OPEN"), 3)));
        Quests.receiveQuest(Row(Board), () => done.Add("accepted"));
        Assert.False(Server.HasOpen("quest.recieve_quest"));
        Assert.Equal("지역 퀘스트는 동시에 3개 만 보유할 수 있습니다.", PopupManager.listToast[^1].GetComponentBelow<Label>()!.text);

        Load(Record(Main, 2, "MAIN", "OPEN"));
        Quests.receiveQuest(Row(Board), () => done.Add("accepted"));
        Server.Answer("quest.recieve_quest", error: 1018, text: "안 됩니다.");
        Server.Answer("quest.get_user_quest", $"\"_0\":[{Record(Main, 2, "MAIN", "OPEN")}]");

        Quests.QuestDone(Main, 2, () => done.Add("done"), () => done.Add("refused"));
        Server.Answer("quest.quest_done", error: 1018, text: "안 됩니다.");
        Server.Answer("quest.get_user_quest", $"\"_0\":[{Record(Main, 2, "MAIN", "OPEN")}]");
        Assert.Equal(["refused"], done);

        // The call fails, but the quest list shows that the step is done. That must count as a success.
        Quests.QuestDone(Main, 2, () => done.Add("done"), () => done.Add("refused"));
        Server.Answer("quest.quest_done", error: 1018);
        Server.Answer("quest.get_user_quest", $"\"_0\":[{Record(Main, 3, "MAIN", "OPEN")}]");
        Assert.Equal(["refused", "done"], done);
    }

    // A callback for an NPC's arrival can register another one. That must wait for the NPC's next arrival.
    [Fact]
    public void An_npc_can_be_sent_on_when_it_arrives()
    {
        List<int> arrived = [];
        Quests.AddNpcMoveDone("a", () =>
        {
            arrived.Add(1);
            Quests.AddNpcMoveDone("a", () => arrived.Add(3));
        });
        Quests.AddNpcMoveDone("a", () => arrived.Add(2));
        Quests.NpcMoveDone("a");
        Assert.Equal([1, 2], arrived);
        Quests.NpcMoveDone("a");
        Quests.NpcMoveDone("a");
        Assert.Equal([1, 2, 3], arrived);
    }

    [Fact]
    public void Titles_and_places_in_the_list_follow_the_kind()
    {
        Assert.Equal(("[메인]하나", "[메인] 하나", "[모드]부탁", "부탁", "[일일]", "[분쟁]매일"),
            (Row(Main).DP_QUEST_TITLE, Row(Main).DP_QUEST_SLOT_TITLE, Row(Side).DP_QUEST_TITLE, Row(Side).DP_QUEST_SLOT_TITLE,
                Row(Daily).DP_QUEST_TYPE_NAME, Row(Daily).DP_QUEST_TITLE));
        rk.UserQuest held = new() { QUEST_IDX = 55, QUEST_TYPE = "REPEAT", QUEST_ORDER = 1 };
        Assert.Equal("40_REPEAT_QUEST_INFO__55", held.QUEST_SLOT_NAME);
        Assert.Equal("0000001", Row(Main).QUEST_SEQ_STR);
    }
}
