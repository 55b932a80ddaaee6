using Larkfield.LocalWorld;
using Larkfield.Tests.Quests;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the quests from the town's notice board that are completed by winning a challenge dungeon.</summary>
public sealed class TrialQuestTests : QuestPlayTest
{
    const int Quest = 25202, Training = 1202;

    [Fact]
    public void A_note_on_the_board_leads_to_its_challenge_and_is_done_by_a_win()
    {
        const string enter = "UI_Challenge2/UI Root (Challenge)/Training/Ask/Open/Enter";
        Enter("quest:1011");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Accept(Quest));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        ClickSlot(Quest);
        PlayUntil(() => Shown(enter) != null, "challenge");
        Click(enter);
        PlayUntil(() => IsInField && MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == Training, "stage");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new StageEnded(Training, new(true, 60, 0, 0, 0, 0))));
        PlayUntil(() => Saved(Quest).Status != "OPEN", "end of the quest");
    }
}
