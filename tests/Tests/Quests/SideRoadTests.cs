using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Quests;

/// <summary>Plays the side quests that become available from main quest 1006 on, by clicking on visible
/// controls.</summary>
public sealed class SideRoadTests : StoryPlayTest
{
    [Theory]
    [InlineData(101, 20401)]
    [InlineData(102, 20402)]
    [InlineData(103, 20403)]
    public void Each_hero_has_a_quest_of_their_own(int hero, int quest)
    {
        Enter($"quest:1013:1:{hero}");
        PlayQuest(quest);
        Picture($"quest-after-{quest}");
    }

    // These surprise quests start by themselves after certain parts of the story.
    [Theory]
    [InlineData(20501)]
    [InlineData(20502)]
    [InlineData(20503)]
    public void A_surprise_is_taken_as_it_comes(int quest)
    {
        Enter("quest:1007");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Rewarded.UnionWith(
            new[] { 20501, 20502, 20503 }.Where(other => other != quest)));
        PlayQuest(1007);
        PlayQuest(quest);
    }

    // `state` is the state in which the server starts, for example the day on which guilds bid for castles.
    [Theory]
    [InlineData("bid-day", 20411)]
    [InlineData("siege-day", 20412)]
    [InlineData("lord", 20413)]
    [InlineData("quest:1016", 20415)]
    public void The_people_of_the_town_send_the_hero_to_what_the_story_has_opened(string state, int quest)
    {
        Enter(state);
        Accept(quest);
        PlayQuest(quest);
    }

    // Guilds apply in one hour and fight in the next.
    [Fact]
    public void A_guild_applies_for_the_realm_battle_and_goes_there()
    {
        const int Courtyard = 20414;
        const string Apply = "UI_PVP2/UI Root (PVP2)/Realm/Ask/Apply";
        Enter("siege-day");
        Accept(Courtyard);
        ClickSlot(Courtyard);
        PlayUntil(() => Shown(Apply) != null, "page");
        Play(1);
        ClickOn(Shown(Apply)!);
        PlayUntil(() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Guild()!.RealmBattleAt > 0), "application");
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromMinutes(61 - tx.Time.Minute)));
        MainSceneItem.QuitApplication();
        Until(() => Shown("Patch") != null && !MainDataManager.instance.Alive(), "title");
        SignInAgain();
        PlayQuest(Courtyard);
    }

    void Accept(int quest)
    {
        Server.Call<quest.recieve_quest_res>(UserSeq, quest, 1);
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
    }
}
