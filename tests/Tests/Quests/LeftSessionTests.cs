using Larkfield.LocalWorld;

namespace Larkfield.Tests.Quests;

/// <summary>Tests that leaving the game doesn't finish what is in progress: nothing is reported to the server, nothing
/// opens over the title screen, and the next start works.</summary>
public sealed class LeftSessionTests : QuestPlayTest
{
    static void ReturnToTitle()
    {
        MainSceneItem.QuitApplication();
        Until(() => Shown("Patch") != null && !MainDataManager.instance.Alive(), "title");
    }

    // Completing this tutorial completes the quest step. Closing it by leaving the game must not count as completing
    // it.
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

    // Restarts the program at ten different moments, as after power failures. The story must continue from the same
    // step and give its reward only once.
    [Fact]
    public void The_night_survives_ten_kills()
    {
        const int Reward = 500;
        Enter("night:1");
        var gold = Gold;
        var moments = new Queue<(string Name, Func<bool> IsNow)>(
        [
            ("opening", () => IsTalking), ("walk", IsShown<MoveTutorial>), ("first fight", IsShown<SkillTutorial>),
            ("next step", () => Now == 3), ("sheep", () => Now == 4 && IsTalking), ("ride", IsShown<RideTutorial>),
            ("cut scene", IsShown<CutSceneManager>), ("owl", () => Now == 6 && IsTalking), ("movie", IsShown<MovieScreen>),
            ("fall", () => Now == 7),
        ]);
        var next = 0.0;
        PlayUntil(() =>
        {
            if (moments.TryPeek(out var moment) && moment.IsNow())
            {
                moments.Dequeue();
                var before = Now;
                StartProgram();
                SignInAgain();
                Assert.True(Now == before || before == 7, moment.Name);
                next = 0;
            }
            else if (Clock.RealTime >= next && IsInField)
            {
                ActInNight();
                next = Clock.RealTime + 1.5;
            }
            return Saved(Night).Status == "REWARD_DONE";
        }, "morning", 400);
        Play(2);
        Assert.Empty(moments);
        Assert.Equal(gold + Reward, Gold);
        Assert.Equal((1, "OPEN"), Saved(1001));
    }

    // When the player loses a stage, the server sets the quest back to its first step in that stage.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_lost_stage_is_begun_again(bool byBackKey)
    {
        Enter("night:6");
        PlayUntil(() => IsTalking, "owl");
        Play(1);
        PressBack();
        PlayUntil(() => !IsTalking, "fight");
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            player.Did(new StageEnded(player.Stage, new(false, 60, 0, 0, 0, 1)));
        });
        PlayUntil(() => PopupManager.isPopupOn(), "bad news");
        Picture("quest-fail");
        if (byBackKey)
            PressBack();
        else
            Click("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Now == 5 && IsInField && IsShown<CutSceneManager>(), "cut scene before the fight");
    }

    long Gold => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GLD"));
    int Now => Saved(Night).Order;
    static bool IsTalking => World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy);
    static bool IsShown<T>() where T : Component => World.FindComponents<T>().Count > 0;
}
