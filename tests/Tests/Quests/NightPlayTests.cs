namespace Larkfield.Tests.Quests;

/// The prologue as a new player lives it: by keys and by clicks on what is on show.
public class NightPlayTests : QuestPlayTest
{
    const int Night = 1000;

    /// Does the one thing that the screen asks for.
    void Act()
    {
        if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
            ClickAt(new(640, 300));
        else if (World.FindComponents<MovieScreen>().Any() || World.FindComponents<CutSceneManager>().Any())
            return;   // watched to their ends
        else if (World.FindComponents<MoveTutorial>().Any())
            Hold(Key.W, 1);
        else if (World.FindComponents<SkillTutorial>().Any())
            Tap(Key.Space);
        else if (World.FindComponents<RideTutorial>().Any())
            Click("Button_Ride/Ride");
        else if (!PopupManager.isPopupOn() && Slot(Night) is { } slot && !slot.IS_FOCUSED() && slot.Transform.LocalScale.X == 1)
            ClickOn(slot.Object);
    }

    [Theory]
    [InlineData(101)]
    [InlineData(102)]
    [InlineData(103)]
    public void The_night_leads_from_the_meadow_to_the_town(int hero)
    {
        Enter($"night:1:{hero}");
        var next = 0.0;
        PlayUntil(() =>
        {
            if (Clock.RealTime >= next && IsInField)
            {
                Act();
                next = Clock.RealTime + 1.5;
            }
            return Saved(Night).Status == "REWARD_DONE";
        }, $"morning; at {Saved(Night)}", 260);
        Play(4);
        Assert.Equal(1001, MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX);
        Assert.Equal((1, "OPEN"), Saved(1001));
    }
}
