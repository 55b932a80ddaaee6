namespace Larkfield.Tests.Quests;

/// What goes with a session isn't over: nothing is reported, nothing opens over the title, and the next start works.
public sealed class LeftSessionTests : QuestPlayTest
{
    const int Night = 1000;

    static void ReturnToTitle()
    {
        MainSceneItem.QuitApplication();
        Until(() => Shown("Patch") != null && !MainDataManager.instance.Alive(), "title");
    }

    /// The tutorial is the step's work: it would end the step by its own end.
    [Fact]
    public void A_tutorial_that_is_left_is_not_done()
    {
        Enter("night:1");
        PlayUntil(() => World.FindComponent<QuestDialogueController>().Alive(), "opening");
        Play(1);
        PressBack();
        PlayUntil(() => World.FindComponent<MoveTutorial>().Alive(), "tutorial");
        Play(1);
        ReturnToTitle();
        Assert.Null(PopupManager.mineObject);
        Assert.Equal((1, "OPEN"), Saved(Night));
        SignInAgain();
        PlayUntil(() => World.FindComponent<QuestDialogueController>().Alive(), "opening");
    }

    [Fact]
    public void The_story_goes_on_after_a_restart()
    {
        Enter("quest:1002:1");
        PlayStory(1002, 2);
        StartProgram();
        SignInAgain();
        PlayUntil(() => Slot(1002).OrNull()?.main_quest?.QUEST_ORDER == 2, "next step");
    }

    void SignInAgain()
    {
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => !QuickStart.IsRunning || QuickStart.Fault != null, "game", seconds: 180);
        Server.Battles.IsSteppedByHand = true;
        Server.Battles.Inspect(() => 0);
        PlayUntil(() => IsInField, "field");
    }
}
