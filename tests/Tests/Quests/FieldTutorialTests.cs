using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the tutorials that wait for an action in the field, on the real HUD. Each saves a
/// screenshot.</summary>
public sealed class FieldTutorialTests : QuestPlayTest
{
    protected override bool HasGearLesson => true;

    static SceneObject Open(string name) => PopupManager.showTutorialPopup(name)!;

    [Fact]
    public void Walking_about_ends_the_first_one_and_standing_still_does_not()
    {
        Enter("meadow");
        Play(1);
        var tutorial = Open("TUTORIAL_MOVE");
        Play(2);
        Picture("TutorialMove");
        Assert.NotNull(Shown("Walk/Bubble"));
        var question = PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?", () => { });
        Play(0.2);
        // The tutorial's speech bubble is hidden, because it would cover the confirmation popup.
        Assert.Null(Shown("Walk/Bubble"));
        PopupManager.close(question);
        Play(0.2);
        Assert.NotNull(Shown("Walk/Bubble"));
        Click("MiniMap/Picture");
        Play(0.2);
        Assert.Null(Shown("Walk/Bubble"));
        PressBack();
        Play(0.2);
        Assert.NotNull(Shown("Walk/Bubble"));
        const string corner = "UI Root (Battle)/BattleMode/TopRight/";
        Click(corner + "Menu");
        Play(0.3);
        Assert.NotNull(Shown(corner + "Fold"));
        PressBack();
        Play(0.2);
        Assert.Equal((null, false), (Shown(corner + "Fold"), PopupManager.isPopupOn()));
        Assert.True(tutorial.Alive());
        Hold(Key.W, 1.2);
        Assert.NotNull(Shown("Further/Bubble"));   // tells him that he does it right
        Hold(Key.S, 1.2);
        Assert.True(tutorial.Alive());
        Hold(Key.A, 2.5);
        Assert.False(tutorial.Alive());
    }

    [Fact]
    public void The_attack_button_ends_the_second_and_strikes_too()
    {
        Enter("meadow");
        Face(Capling);
        var tutorial = Open("TUTORIAL_SKILL");
        Play(1);
        Picture("TutorialSkill");
        Assert.True(MainDataManager.userInfoMgr!.IS_TUTORIAL_PLAYING);
        var hand = World.Find("Button_Skill_Normal/Focus")!.GetComponent<Panel>()!;
        Assert.Equal(1, hand.alpha);
        var question = PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?", () => { });
        Play(0.3);
        Picture("TutorialSkillAsked");
        Assert.Equal(0, hand.alpha);   // Popups hide the pointing hand, because it would be drawn above them.
        PopupManager.close(question);
        Tap(Key.Space);
        Assert.False(tutorial.Alive());
        Assert.False(MainDataManager.userInfoMgr.IS_TUTORIAL_PLAYING);
        Assert.Null(World.Find("TutorialArrow").OrNull());
    }

    [Fact]
    public void Who_says_yes_to_a_second_one_gets_it_after_the_first()
    {
        Enter("meadow");
        var first = Open("TUTORIAL_SKILL");
        TutorialPopupController.Offer("지도", "TUTORIAL_MAP");
        Play(0.5);
        World.FindComponent<TutorialPopupController>()!.StartTutorial();
        Play(1);
        Assert.Equal((true, null), (first.Alive(), Shown("TUTORIAL_MAP")));
        first.Destroy();
        PlayUntil(() => Shown("TUTORIAL_MAP") != null, "second lesson", 2);
    }

    // A tutorial explains buttons of the field. So it must open neither below a screen nor between two fields.
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public void One_that_waits_for_another_opens_when_the_field_is_in_view(bool isAskedByQuest, bool isOnTheWay)
    {
        const int Ride = 21904, Town = 1001;
        Enter("meadow");
        Play(1);
        var first = Open("TUTORIAL_SKILL");
        if (isAskedByQuest)
            NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, Ride, () => { }, "TUTORIAL");
        else
        {
            TutorialPopupController.Offer("몽실", "TUTORIAL_RIDE");
            World.FindComponent<TutorialPopupController>()!.StartTutorial();
        }
        Play(0.5);
        if (isOnTheWay)
        {
            MainDataManager.userInfoMgr!.EnterField(MainDataProvider.getStageProvider()!.getInfo(Town)!, null, false, 0);
            PlayUntil(LoadingController.isLoadingStatus, "way to the town");
            first.Destroy();
        }
        else
        {
            MainSceneItem.LoadScenes("UI_Post", true, null, false);
            first.Destroy();
            Play(2);
            Assert.Null(Shown("TUTORIAL_RIDE"));
            MainSceneItem.UnloadUI();
        }
        PlayUntil(() => Shown("TUTORIAL_RIDE") != null, "second tutorial");
        Assert.False(LoadingController.isLoadingStatus());
        Assert.NotNull(Shown("Button_Ride/Ride"));
        Assert.DoesNotContain(LogLines, line => line.Text.StartsWith("CRASHED", StringComparison.Ordinal));
    }

    [Fact]
    public void The_ride_button_ends_the_third_when_the_hero_is_up()
    {
        Enter("meadow");
        Play(1);
        var tutorial = Open("TUTORIAL_RIDE");
        Play(1);
        Picture("TutorialRide");
        Click("Button_Ride/Ride");
        Play(2);
        Assert.True(tutorial.Alive());
        Play(1.5);
        Assert.False(tutorial.Alive());
    }

    [Fact]
    public void The_first_ride_goes_on_for_a_while()
    {
        Enter("night:4");
        PlayInNight(() => World.FindComponents<RideTutorial>().Any(), "sheep", 60);
        Click("Button_Ride/Ride");
        Play(5);
        Assert.Equal((4, "OPEN"), Saved(Night));
        Picture("TutorialGallop");
        Hold(Key.W, 1);
        Assert.Equal((4, "OPEN"), Saved(Night));
        PlayNight();
    }

    [Fact]
    public void Taps_on_the_quest_alone_lead_from_the_first_step_to_the_ride()
    {
        Enter("night:1");
        PlayUntil(() =>
        {
            if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
                ClickAt(new(640, 300));
            else if (Slot(Night) is { } slot && slot.Alive() && slot.Object.ActiveInHierarchy && !slot.IS_FOCUSED())
                ClickOn(slot.Object);
            Play(0.5);
            return World.FindComponents<RideTutorial>().Any();
        }, "ride", 120);
    }

    [Fact]
    public void A_tap_on_the_quest_mounts_and_rides_for_him()
    {
        Enter("night:4");
        PlayInNight(() => World.FindComponents<RideTutorial>().Any(), "sheep", 60);
        ClickSlot(Night);
        Play(0.3);
        ClickOn(Slot(Night)!.Object);   // A second tap on the quest must not make the hero dismount.
        PlayUntil(() => World.FindComponents<MoveTutorial>().Any(), "ride", 20);
        Assert.NotEqual(0, Hero.x.RIDING);
        PlayUntil(() => Saved(Night).Order == 5, "end of the ride", 20);
    }

    [Fact]
    public void An_offer_waits_until_the_player_stands_and_holds_the_monsters()
    {
        const string Question = "TutorialConfirmPopup/Window";
        Enter("meadow");
        Play(1);
        Input.Post(new(InputKind.KeyDown, Key: Key.W));
        Play(0.5);
        TutorialPopupController.OfferInPeace("도감", "TUTORIAL_MAIN_COLLECT");
        Play(2);
        Assert.Null(Shown(Question));
        Input.Post(new(InputKind.KeyUp, Key: Key.W));
        PlayUntil(() => Shown(Question) != null && ServerHero.IsInScene, "question", 3);
    }

    // A found match closes all popups, long before the field changes.
    [Fact]
    public void An_offer_that_other_code_has_closed_is_made_again_until_the_player_answers()
    {
        const string Question = "TutorialConfirmPopup";
        Enter("meadow");
        Play(1);
        TutorialPopupController.OfferInPeace("도감", "TUTORIAL_MAIN_COLLECT");
        Play(0.5);
        PopupManager.close(isAll: true);
        PlayUntil(() => Shown(Question) != null, "question again", 3);
        Play(0.5);
        PressBack();
        Play(2);
        Assert.Null(Shown(Question));

        // This one explains a window, which closes as well.
        TutorialPopupController.Offer("길드 스킬", "TUTORIAL_GUILD_SKILL", isAboutField: false);
        Play(0.5);
        PopupManager.close(isAll: true);
        Play(2);
        Assert.Null(Shown(Question));
    }

    [Fact]
    public void The_story_goes_on_although_nobody_heeds_the_third()
    {
        const int forest = 1003, story = 1003;
        Enter("quest:1003:5");
        MainDataManager.userInfoMgr!.EnterField(MainDataProvider.getStageProvider()!.getInfo(forest)!, null, false, 0);
        PlayUntil(() => World.FindComponents<RideTutorial>().Any(), "tutorial", 30);
        Play(3);
        if (!Slot(story)!.IS_FOCUSED())
            ClickSlot(story);
        PlayUntil(() => Saved(story).Order == 6, "scarecrows", 120);
        PlayUntil(() => !MainSceneItem.IsHome(), "request", 60);
        Assert.Null(Shown("TUTORIAL_RIDE"));
    }

    [Fact]
    public void A_screen_over_the_third_leaves_no_hand_behind()
    {
        Enter("meadow");
        Play(1);
        var tutorial = Open("TUTORIAL_RIDE");
        Play(1);
        Assert.NotNull(Hand());
        Click("Button_Ride/Ride");
        MainSceneItem.LoadScenes("UI_Hero_Skill", true, null, false);
        Play(5);
        MainSceneItem.UnloadUI();
        Play(1);
        Assert.False(tutorial.Alive());
        Assert.Null(Hand());

        static SceneObject? Hand() => World.Find("Button_Ride").OrNull()?.Find("Focus").OrNull();
    }

    [Fact]
    public void A_beginners_first_good_find_is_put_on_with_one_tap()
    {
        Enter("fresh");
        Find();
        PlayUntil(() => Shown("T_Wear") != null, "hand on the button");
        Play(6);   // The tutorial's hint must not disappear by itself.
        Picture("TutorialWear");
        var question = PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?", () => { });
        // The tutorial must not skip this step, because the button is only covered by a dialog.
        Play(3);
        Picture("TutorialWearAsked");
        Assert.Equal(0, Shown("T_Wear")!.GetComponent<Widget>()!.FinalAlpha);
        Click("NormalConfirmPopup/Body/Window/Cancel");
        Play(0.2);
        Assert.False(question.Alive());
        Click("Better/Wear");
        PlayUntil(() => MainDataManager.itemMgr!.getItemList()
            .Exists(item => item is { ITEM_IDX: RareSword, SETTING_IDX_LIST: [_, ..] }), "sword on the hero");
        Assert.Null(Shown("TUTORIAL_WEAR"));
        Assert.False(MainDataManager.userInfoMgr!.IS_TUTORIAL_PLAYING);
    }

    const int RareSword = 13101;

    void Find() => Server.Store.Use(tx => BattleFacts.Loot(tx.GetPlayer(UserSeq), Goods.Item(RareSword), new("FIELD")));

    // The list of quests offers the same, and the player may be quicker there than the tutorial.
    [Fact]
    public void Who_has_put_on_his_first_good_find_is_not_asked_to_do_so()
    {
        Enter("fresh");
        Find();
        PlayUntil(() => Shown("TUTORIAL_WEAR") != null, "tutorial");
        World.FindComponent<QuestBestEquipController>()!.doQuest();
        Play(2);
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => ServerHero.Sheet.Gear.Contains(RareSword) && Shown("Better/Wear") == null, "sword on the hero");
        Play(0.2);
        Assert.Null(Shown("TUTORIAL_WEAR"));
    }

    [Fact]
    public void A_bubble_about_the_main_quest_stands_beside_it()
    {
        Enter("quest:1001");
        PlayUntil(() => MainQuest() != null, "main quest in the list");
        var step = new SceneObject("Step", World.Find("UI Root (Battle)"), active: false);
        step.AddComponent<HeroDialogue>().desc = "여기!";
        step.AddComponent<QuestTouchTutorial>();
        step.SetActive(true);
        Play(1.5);
        var bubble = step.GetComponent<HeroDialogue>()!.heroDialogueUI!;
        Assert.Equal(MainQuest()!.Transform.Position.Y, bubble.Transform.Position.Y, 0.01);
        step.Destroy();

        static SceneObject? MainQuest()
            => MainDataManager.questMgr!.GetNewQuestManager().OrNull()?.getMainQuestObject().OrNull();
    }
}
