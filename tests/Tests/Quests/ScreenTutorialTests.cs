using Larkfield.Tests.Hud;

namespace Larkfield.Tests.Quests;

/// <summary>Plays the tutorials that explain the game's screens, by tapping on whatever they highlight. Each step is
/// saved as a screenshot.</summary>
public sealed class ScreenTutorialTests : HudPlayTest
{
    [Theory]
    [InlineData("town", "TUTORIAL_MAP", 2)]
    [InlineData("town", "TUTORIAL_STORE", 5)]
    [InlineData("meadow", "TUTORIAL_ACHIEVEMENT", 4)]
    [InlineData("town", "TUTORIAL_MAIN_TRADE", 6)]
    [InlineData("meadow", "TUTORIAL_MAIN_COLLECT", 5)]
    [InlineData("town", "TUTORIAL_COMPOSECOLLECTION", 5)]
    [InlineData("town", "TUTORIAL_COMPOSECRYSTAL", 3)]
    public void Whatever_it_points_at_works(string state, string name, int steps)
    {
        Enter(state);
        Play(1);
        var home = MainSceneItem.peek_scene();
        var tutorial = PopupManager.showTutorialPopup(name)!;
        var taken = 0;
        while (tutorial.Alive() && taken < 9)
        {
            PlayUntil(() => Pointed(tutorial) != null, $"step {taken + 1}", 20);
            Play(0.6);   // Enter works only after the player could read
            Picture($"{name}-{++taken}");
            if (name == "TUTORIAL_MAIN_TRADE" && Pointed(tutorial)!.EndsWith("T_Back"))
                PressBack();   // does the same as a tap on the highlighted button
            else if (name == "TUTORIAL_COMPOSECRYSTAL")
                Press(Key.Enter);   // presses its golden button
            else
                Click(Pointed(tutorial)!);
            Play(0.4);
        }
        Picture($"{name}-end");
        Assert.Equal(steps, taken);
        Assert.Equal(name == "TUTORIAL_COMPOSECOLLECTION", World.Find("TutorialEndPopup").Alive());
        Assert.DoesNotContain(Errors, error => error.Contains("PASS NEXT"));
        if (name == "TUTORIAL_ACHIEVEMENT")
            Assert.NotNull(Shown("UI Root (Quest)/AchieveTab/On"));   // The tab that the tutorial has opened stays marked.
        // The tutorials with "MAIN" in their names must end on the screen where they began.
        if (name.Contains("MAIN"))
            Assert.Equal(home, MainSceneItem.peek_scene());
        MainSceneItem.UnloadAllUI(true, true);
        PlayUntil(MainSceneItem.IsHome, "field");
        Play(0.5);
        Assert.Null(Shown("BattleMode/TopRight/Fold"));   // The menu would cover the field.
    }

    // The player has unfolded the menu for the lesson, which now points at something in it.
    [Fact]
    public void Who_goes_on_with_a_lesson_after_all_still_has_the_menu_open()
    {
        const string Lesson = "TUTORIAL_STORE/", Entry = Lesson + "Menu/T_Store";
        Enter("town");
        Play(1);
        var lesson = PopupManager.showTutorialPopup("TUTORIAL_STORE")!;
        PlayUntil(() => Pointed(lesson) != null, "first note");
        lesson.GetComponent<TutorialController>()!.GeScene(lesson.Find("Unfold")!);
        PlayUntil(() => Shown(Lesson + "Unfold/T_Menu") != null, "menu");
        Click(Lesson + "Unfold/T_Menu");
        PlayUntil(() => Shown(Entry) != null, "entry");
        Play(0.5);
        Click(Lesson + "Menu/Bubble/Skip");
        PlayUntil(() => Shown("TutorialClosePopup/Panel/Window/Cancel") != null, "question");
        Play(0.5);
        Click("TutorialClosePopup/Panel/Window/Cancel");
        Play(0.5);
        Click(Entry);
        PlayUntil(() => Shown("UI Root (Store)") != null, "shop");
    }

    // It says that one summon a day costs nothing.
    [Fact]
    public void The_lesson_in_the_shop_leaves_out_a_summon_that_is_no_longer_free()
    {
        const string Ware = "UI Root (Store)/Summons/Ways/SummonWare";
        Enter("town");
        MainSceneItem.LoadScenes("UI_Store", true, null, true);
        PlayUntil(() => Shown(Ware) != null, "shop");
        MainDataManager.userInfoMgr!.SummonProduct(Shown(Ware)!.Transform.Bound<rk.Product>()!, 0, _ => { });
        PlayUntil(() => Shown(Ware + "/Wait") != null, "time until the next one");
        var lesson = PopupManager.showTutorialPopup("TUTORIAL_STORE")!;
        Play(0.2);
        lesson.GetComponent<TutorialController>()!.GeScene(lesson.Find("Summon")!);
        Assert.False(lesson.Alive());
    }

    // Returns the path of the object that the tutorial wants the player to tap.
    static string? Pointed(SceneObject tutorial)
    {
        foreach (var step in tutorial.Children.Where(child => child.ActiveSelf))
            if (step.Name == "Bubble")
                return $"{tutorial.Name}/Bubble/Next";
            else if (step.GetComponent<TutorialTimer>().Alive())
                return step.Find("Bubble") is { ActiveSelf: true } ? $"{tutorial.Name}/{step.Name}/Tap" : null;
            else if (step.Children.FirstOrDefault(child => child.Name.StartsWith("T_")) is { ActiveSelf: true } proxy)
                return $"{tutorial.Name}/{step.Name}/{proxy.Name}";
        return null;
    }
}
