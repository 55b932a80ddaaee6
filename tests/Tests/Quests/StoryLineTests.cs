using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests that the story's next step is always in the quest list, and that a click on it works from any
/// stage.</summary>
public sealed class StoryLineTests : QuestPlayTest
{
    const int Story = 1013, Square = 1, Town = 1001, GuildTown = 1401, TwoSides = 1301;

    void GoTo(int stage, int quest = Story)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage && Slot(quest).Alive(), $"stage {stage}");
        Play(1.5);
    }

    [Fact]
    public void It_leads_out_of_every_stage_where_one_can_stay()
    {
        Enter("quest:1013:4");
        var stages = Server.Tables.Of<rk.Stage>("STAGE").Where(stage => stage.FIELD_TYPE is "MMO" or "LOBBY"
            || stage.STAGE_TYPE is "ESCORT" or "GUILD_TOWN").Select(stage => stage.STAGE_IDX).Where(stage => stage != Town).ToList();
        Assert.Contains(GuildTown, stages);
        Assert.Contains(TwoSides, stages);
        foreach (var stage in stages)
        {
            GoTo(stage);
            Picture($"story-line-{stage}");
            Assert.True(Slot(Story)!.Transform.LocalScale.X == 1, $"The story isn't in the list of stage {stage}.");
            Assert.All(QuestList.QuestDic!.Values, row => Assert.True(row.Transform.LocalScale.X == 0
                || row.Transform.LocalPosition.Y <= Slot(Story)!.Transform.LocalPosition.Y, $"{row.Name} stands above the story."));
            if (stage is GuildTown or TwoSides)
                GoOnFromTheBook();
            else
                ClickOn(Slot(Story)!.Object);
            PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Town, $"way from {stage} to the town", 120);
            Play(1);
            // Stop the hero here. Otherwise he would talk to the NPC Bori (보리) and so finish the quest step.
            KBattleScript.s_instance!.TakeOver();
        }
    }

    // The square is a lobby. The door of a field leads there, and so do some matches.
    [Theory]
    [InlineData(Square)]
    [InlineData(GuildTown)]
    public void Errands_and_the_heros_own_quest_lead_out_of_places_without_people_too(int stage)
    {
        const int Flowers = 20102;
        Enter("veteran");
        Server.Call<RC.quest.recieve_quest_res>(UserSeq, Flowers, 1);
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
        PlayUntil(() => Slot(Flowers).Alive(), "errand");
        var own = QuestList.QuestDic!.Keys.First(quest => Slot(quest).OrNull()?.main_quest?.QUEST_TYPE == "HERO");
        foreach (var quest in (int[])[Flowers, own])
        {
            GoTo(stage, quest);
            Assert.Equal(1, Slot(quest)!.Transform.LocalScale.X);
            Picture($"quest-{quest}-from-{stage}");
            Slot(quest)!.dododo();
            PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx != stage, $"way out for {quest}", 60);
            // Stop the hero here. Otherwise, this quest could lead him out again before the next one is clicked.
            KBattleScript.s_instance!.TakeOver();
        }
    }

    // The quest must lead the hero to the rival camp, without stopping to fight the monsters on the way.
    [Fact]
    public void Who_is_to_beat_the_other_side_is_led_to_its_camp()
    {
        const int GreetTheMoon = 26001, GreetTheSun = 26003;
        Enter("quest:1013:4");
        GoTo(TwoSides);
        var rivals = MainDataProvider.getNpcProvider()!.getListByStage(TwoSides)
            .Find(npc => npc.CAMP_ID > 0 && npc.CAMP_ID != KBattleScript.campId())!;
        var quest = rivals.CAMP_ID == 1002 ? GreetTheMoon : GreetTheSun;
        Server.Call<RC.quest.recieve_quest_res>(UserSeq, quest, 1);
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
        PlayUntil(() => Slot(quest).Alive(), "errand");
        Play(1);
        Slot(quest)!.dododo();
        var camp = KBattleScript.FindSpotInStage(TwoSides, rivals.SPOT_NAME)!.Value;
        const float sight = 28;
        PlayUntil(() => System.Numerics.Vector3.Distance(Hero.displayPosition, camp) < sight, "the other side", 60);
    }

    void ComeToRidingLesson()
    {
        const int Wood = 1003, Lesson = 5;
        Enter("quest:1003:4");
        GoTo(Wood, Wood);
        ClickSlot(Wood);
        PlayStory(Wood, Lesson);
        PlayUntil(() => Shown("TUTORIAL_RIDE") != null, "lesson");
    }

    [Fact]
    public void The_story_goes_on_after_the_lesson_about_riding_which_comes_only_once()
    {
        ComeToRidingLesson();
        Play(1);
        Click("Button_Ride/Ride");
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt", 20);

        // The player knows the button now, also when the hero has got off.
        PlayUntil(() => Hero.x.RIDING != 0, "rider");
        KBattleScript.s_instance!.SetAutoAttack(PlayerAutoMode.MANUAL, stopTracking: true);
        Click("Button_Ride/Ride");
        PlayUntil(() => Hero.x.RIDING == 0, "walker");
        PopupManager.showTutorial("TUTORIAL_RIDE");
        Play(0.5);
        Assert.Null(Shown("TUTORIAL_RIDE"));
    }

    [Fact]
    public void The_lesson_about_riding_does_not_hold_the_hero_for_good()
    {
        ComeToRidingLesson();
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt", 15);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_next_quest_leads_a_hero_on_after_the_reward_unless_the_player_has_taken_over(bool takesOver)
    {
        const int Crows = 1004, Crow = 2006, Next = 1005;
        Enter("quest:1004:6");
        ClickSlot(Crows);
        PlayUntil(() => IsInField && ServerHero.Target is MonsterUnit { Kind.Row.MOB_IDX: Crow }, "hunt", 60);
        if (takesOver)
            Assert.True(KBattleScript.s_instance!.TakeOver());
        PlayUntil(() =>
        {
            Nearest(Crow)?.Lose(10000, ServerHero);
            return Saved(Crows).Status == QuestLog.Done;
        }, "end of the quest");
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward");
        Play(1);
        Click("QuestInfo/Window/Done/Take");
        PlayUntil(() => Slot(Next).Alive(), "next quest");
        Play(3);
        Assert.Equal((!takesOver, !takesOver), (Slot(Next)!.IS_FOCUSED(), KBattleScript.s_instance!.IsAutoTracking()));
    }

    [Fact]
    public void Each_step_is_told_before_it_leads_away_and_only_once()
    {
        const int Verse = 1002;
        Enter("quest:1002:2");
        PlayUntil(() => Shown("StoryTaleToast/Strip/Text") != null, "tale");
        Picture("story-tale");
        ClickSlot(Verse);
        PlayStory(Verse, 3);
        PlayUntil(() => Shown("StoryTaleToast/Strip/Text") != null && Slot(Verse)!.IS_FOCUSED(), "next tale");
        Assert.Equal("돌 틈의 노래", Read("StoryTaleToast/Strip/Title"));
        // The hero must not walk on before the player has had time to read the text about the story.
        Assert.False(KBattleScript.s_instance!.IsAutoTracking());
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt", 12);
        Assert.Null(Shown("StoryTaleToast"));
    }

    // Otherwise, the hero would stand there for seconds without a visible reason.
    [Fact]
    public void After_a_hunt_the_next_step_is_told_before_the_hero_puts_his_weapon_away()
    {
        const int Verse = 1002, Stag = 2012;
        Enter("quest:1002:4");
        PlayOn(Verse, () => IsInField && ServerHero is { IsInBattle: true, Target: MonsterUnit { Kind.Row.MOB_IDX: Stag } }, "hunt");
        Nearest(Stag).Lose(100_000, ServerHero);
        PlayUntil(() => Saved(Verse) == (5, QuestLog.Open), "end of the hunt", 5);
        PlayUntil(() => Shown("StoryTaleToast/Strip/Text") != null, "tale", 2);
        Picture("tale-after-hunt");
        Assert.True(KBattleScript.getSelectedUnitObject()!.isBattleMode);
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "way to the next goal", 6);
    }

    // In each of these quests, a step sends the hero to another field in a different way. The next step must begin when
    // he arrives.
    [Theory]
    [InlineData(1001, 2)]
    [InlineData(1003, 2)]
    [InlineData(1012, 2)]
    [InlineData(1008, 4)]
    public void Who_was_sent_to_another_field_goes_on_there(int quest, int order)
    {
        Enter($"quest:{quest}:{order}");
        ClickSlot(quest);
        PlayUntil(() =>
        {
            if (World.FindComponents<QuestDialogueController>().Any(scene => scene.Object.ActiveInHierarchy))
                ClickAt(new(640, 400));   // continues the dialogue
            return IsInField && Slot(quest).OrNull()?.main_quest?.QUEST_ORDER == order + 1;
        }, "next step", 90);
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt", 20);
    }

    // In step 2 of this quest, the player combines crystals. Once he has, he needs no tutorial for that, even if the step
    // opens the screen before the tutorial can be offered. The last case is a feature for which no quest has asked.
    [Theory]
    [InlineData("1006:2", "COMPOSECRYSTAL", false, true)]
    [InlineData("1006:2", "COMPOSECRYSTAL", true, false)]
    [InlineData("1006:3", "COMPOSECRYSTAL", false, false)]
    [InlineData("1013:4", "MAIN_RETRIEVE", false, true)]
    public void Nobody_is_offered_a_lesson_for_what_he_has_just_done(string step, string feature, bool doesItNow, bool isOffered)
    {
        Enter("quest:" + step);
        Play(1);
        var toast = PopupManager.ToastPopup("ContentsOpenPopup", 1)!;
        toast.GetComponent<OpenTutorialController>()!.setTypeInfo([new() { TYPE = feature, NAME = "새 기능" }]);
        if (doesItNow)
        {
            ClickSlot(1006);
            PlayUntil(() => Shown("UI_Compose") != null && !toast.Alive(), "cauldron");
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Brewed(0)));
            PlayUntil(() => MainDataManager.questMgr!.IsStoryErrandDone, "end of the errand");
            PressBack();
        }
        Play(4);
        Assert.Equal(isOffered, PopupManager.hasPopup("TutorialConfirmPopup"));
    }

    // An NPC who takes no gifts must show his quests instead of the page for gifts.
    [Theory]
    [InlineData(3002, true)]
    [InlineData(3004, false)]
    public void Who_is_to_give_something_finds_the_gifts_first(int npc, bool takesGifts)
    {
        Enter("quest:1002:6");
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(npc));
        PlayUntil(() => Shown("UI_NPC2") != null, "neighbour");
        Play(1);
        Assert.Equal(takesGifts, Shown("About/Likes") != null);
        Assert.Equal(takesGifts, Shown("Gifts/Bag/Choose/Hand") != null);
        Assert.Equal(!takesGifts, Shown("Quests/View/Grid/NpcQuestSlot") != null);
    }

    // The hero's first weapon has no socket for the crystal. The story gives him one that has, again if he has lost it. A
    // rare find has two sockets, and only the first takes any crystal.
    [Theory]
    [InlineData(0)]
    [InlineData(14101)]
    public void Hands_lead_to_a_weapon_with_a_socket_to_its_first_socket_and_to_the_best_crystal(int find)
    {
        const int Crystals = 1006, Given = 12101, Best = 10412;
        const string Screen = "UI Root (HeroEquip)/";
        Enter("quest:1006:3");
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(UserSeq);
            var bag = player.Get<Bag>();
            foreach (var worn in bag.Items.Where(item => item.ItemIdx == Given && bag.IsWorn(item)).ToList())
                bag.TakeOff(player.MainHero!, null, worn);
            while (bag.CountOf(Given) > 0)
                player.Pay(Goods.Item(Given));
            if (find != 0)
                player.Grant(Goods.Item(find), new("TEST"));
            player.Grant(Goods.Item(Best), new("TEST"));
        });
        ClickSlot(Crystals);
        Follow(Screen + "Gear/Socket/Hand", $"WeaponWithSocket-{find}");
        Follow(Screen + "Gear/Socket/Hand", $"Socket-{find}");
        Follow(Screen + "Gear/Socket/Hand", $"Crystal-{find}");
        Follow("NormalConfirmPopup2/Body/Window/Ok/Ask/Hand", $"SetCrystal-{find}");
        PlayUntil(() => MainDataManager.questMgr!.IsStoryErrandDone, "end of the errand", 10);
        Assert.Contains(Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Bag>().Items.ToList()),
            item => item is { ItemIdx: Best, ParentSeq: > 0 });
    }

    [Fact]
    public void Hands_lead_to_something_to_offer_on_the_market_and_to_the_buttons_that_offer_it()
    {
        const string Page = "UI Root (Trade)/Sale";
        Enter("quest:1008:6");
        ClickSlot(1008);
        PlayUntil(() => Shown(Page) != null, "market");
        Click("UI Root (Trade)/SearchTab");
        Follow("SaleTab/Ask/Hand", "offer-page");
        Click(Page + "/Bag/WEAPONTab");   // There the page opens for whoever comes from the menu.
        Follow(Page + "/ToOffer/Hand", "offer-kind");
        Follow(Page + "/ToOffer/Hand", "offer-thing");
        Follow(Page + "/ToOffer/Hand", "offer-price");
        Follow("TradeRegistConfirmPopup/Window/Ok/Ask/Hand", "offer-last");
        PlayUntil(() => MainDataManager.questMgr!.IsStoryErrandDone, "end of the errand", 10);
    }

    [Fact]
    public void While_a_lesson_points_at_something_no_other_hand_does()
    {
        const string Store = "UI Root (Store)/", WayBack = Store + "Top/Back/Done/Hand", Step = "TUTORIAL_STORE/Summon/";
        Enter("quest:1002:6");
        MainSceneItem.LoadScenes("UI_Store", true, null, true);
        PlayUntil(() => Shown(Store + "Summons") != null, "shop");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new GaveGifts(3001, 10)));
        PlayUntil(() => Shown(WayBack) != null, "way back");
        var lesson = PopupManager.showTutorialPopup("TUTORIAL_STORE")!;
        Play(0.2);
        lesson.GetComponent<TutorialController>()!.GeScene(lesson.Find("Summon")!);
        PlayUntil(() => Shown(Step + "Bubble/Skip") != null, "lesson");
        Play(1);
        Picture("lesson-with-one-hand");
        Assert.Null(Shown(WayBack));
        // The button to skip the lesson must not cover the tabs of the shop.
        Assert.True(Shown(Step + "Bubble/Skip")!.Transform.Position.Y < Shown(Step + "Bubble")!.Transform.Position.Y);
        lesson.Destroy();
        PlayUntil(() => Shown(WayBack) != null, "way back after the lesson");
    }

    [Fact]
    public void The_hand_rests_on_a_waiting_reward_before_it_leads_out_of_the_screen()
    {
        const string Page = "UI Root (Quest)/", WayBack = Page + "Top/Back/Done/Hand", Taken = "AchieveReceivePopup/Window/Ok";
        const int Meadow = 1002;
        Enter("quest:1002:6");
        Server.Store.Use(tx =>
        {
            for (var fallen = 0; fallen < 10; fallen++)
                tx.GetPlayer(UserSeq).Did(new Killed(Capling, Meadow));
            tx.GetPlayer(UserSeq).Did(new GaveGifts(3001, 10));
        });
        MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        PlayUntil(() => Shown(WayBack) != null, "way back");
        Click(Page + "AchieveTab");
        Play(1);
        Follow(() => World.FindComponents<RewardHand>().Select(reward => reward.hand).FirstOrDefault(hand => hand.Alive()),
            "hand-on-reward");
        PlayUntil(() => Shown(Taken) != null, "reward", 5);
        Play(0.5);
        Click(Taken);
        Play(1.5);
        Follow(WayBack, "hand-after-reward");
        PlayUntil(MainSceneItem.IsHome, "field", 5);
    }

    [Fact]
    public void The_hand_also_puts_on_the_first_seal_before_it_leads_out_of_the_screen()
    {
        const string Page = "UI Root (HeroSeal)/", Made = "UniquePassiveResultPopup/Window/Ok";
        Enter("quest:1015:2");
        MainSceneItem.LoadScenes("UI_Hero_Seal", true, null, true);
        PlayUntil(() => Shown(Page + "Selected/Recipe/Can/Make") != null, "recipe");
        Play(0.5);
        Click(Page + "Selected/Recipe/Can/Make");
        PlayUntil(() => Shown(Made) != null, "seal", 10);
        Play(1);
        Click(Made);
        Follow(() => World.FindComponent<FirstSealHand>().OrNull()?.hand, "hand-on-seal");
        PlayUntil(() => MainDataManager.unitMgr!.getEquippedUniqPassive() != null, "worn seal", 5);
        Follow(Page + "Top/Back/Done/Hand", "hand-after-seal");
    }

    // The player may have opened it by a second click on a screen that was closing.
    [Fact]
    public void A_hand_leads_out_of_a_window_that_the_story_does_not_need()
    {
        const int Verse = 1002;
        Enter("quest:1002:2");
        ClickSlot(Verse);
        PlayStory(Verse, 3);
        PlayUntil(() => Shown("StoryTaleToast/Strip/Text") != null && Slot(Verse)!.IS_FOCUSED(), "tale");
        PopupManager.showPopup("MyDetailPopup");
        Follow("MyDetailPopup/Window/Close/TapHand", "window-way-out");
        PlayUntil(() => Shown("MyDetailPopup") == null, "field", 3);
    }

    // The best weapon comes from a summon in the shop. The forge lists the worn one below a whole bag of better ones.
    [Fact]
    public void A_new_weapon_is_offered_in_the_field_and_the_forge_works_on_the_worn_one()
    {
        const int Best = 14101, Sold = 15101;
        Enter("quest:1004:5");
        MainSceneItem.LoadScenes("UI_Store", true, null, true);
        PlayUntil(() => Shown("UI Root (Store)/Summons") != null, "shop");
        Server.Store.Use(tx =>
        {
            for (var i = 0; i < 45; i++)
                tx.GetPlayer(UserSeq).Grant(Goods.Item(Best), new("SUMMON"));
        });
        MainDataManager.itemMgr!.OfferBetterGear(((int[])[Sold, Best])
            .Select(idx => new rk.UserItem { ITEM_IDX = idx, ITEM = MainDataProvider.getItemProvider()!.getInfo(idx) }));
        PressBack();
        PlayUntil(() => Shown("Better/Wear") != null, "offer", 10);
        Assert.Equal(Best, Shown("Better/Wear")!.GetComponentAbove<LootItemInfoController>()!.Transform.Bound<rk.LootItem>()!.VALUE);
        ClickSlot(1004);
        Follow("LEVELUP/Guide/Hand", "forge-weapon");
        PlayUntil(() => MakeComposeParent.mainTarget.ITEM_SEQ != 0, "choice", 5);
        Assert.NotEqual(Best, MakeComposeParent.mainTarget.ITEM_IDX);

        // The player hasn't answered the offer yet, so he still finds it after the screen, and in the next field.
        PressBack();
        PlayUntil(() => Shown("Better/Wear") != null, "offer after the forge", 10);
        GoTo(1002, 1004);
        PlayUntil(() => Shown("Better/Wear") != null, "offer in the next field", 10);
    }

    // Each change costs gold, and the item's options for good. So the hand first takes what the hero wears off the anvil, where
    // it may still lie from another mode.
    [Fact]
    public void The_errand_in_the_forge_spares_worn_gear_and_once_it_is_done_its_button_is_no_longer_golden()
    {
        const string Mode = "UI Root (Make)/CHANGE/", Go = Mode + "Anvil/Work/Go/On", Result = "ItemRandOptResultPopup/Window/Ok";
        Enter("quest:1015:4");
        ClickSlot(1015);
        PlayUntil(() => Shown(Mode + "Guide/Hand") != null, "forge");
        ClickOn(World.FindComponents<SmeltItemSlotController>().First(slot => slot.Object.ActiveInHierarchy
            && slot.Transform.Bound<rk.InvenSlot>() is { USER_ITEM: { IN_EQUIP_SET: true, IS_AVAIL: true } }).Object);
        PlayUntil(() => Shown(Go) != null, "worn weapon");
        Follow(Mode + "Guide/Hand", "options-worn");
        PlayUntil(() => MakeComposeParent.mainTarget.ITEM_SEQ == 0, "empty anvil", 5);
        Follow(Mode + "Guide/Hand", "options-item");
        PlayUntil(() => Shown(Go) != null, "button");
        Play(0.5);
        Assert.Equal("ButtonGold", Shown(Go)!.GetComponent<Sprite>()!.spriteName);
        Follow(Mode + "Guide/Hand", "options-change");
        PlayUntil(() => Shown(Result) != null, "result", 10);
        Play(1);
        Click(Result);
        PlayUntil(() => Shown("UI Root (Make)/Top/Back/Done/Hand") != null, "way back", 10);
        Picture("options-done");
        Assert.Equal("ButtonBlue", Shown(Go)!.GetComponent<Sprite>()!.spriteName);
    }

    [Fact]
    public void The_hand_in_the_forge_leads_to_a_locked_piece_so_that_the_player_learns_why_it_does_not_fit()
    {
        const int Ancient = 16121;
        const string Hand = "UI Root (Make)/FUSION/Guide/Hand", Alert = "NormalAlertPopup/Body/Message";
        Enter("quest:1018:4");
        Server.Store.Use(tx =>
        {
            var bag = tx.GetPlayer(UserSeq).Get<Bag>();
            var piece = bag.Items.Single(item => item.ItemIdx == Ancient);
            piece.IsLocked = true;
            bag.Changed(piece);
        });
        ClickSlot(1018);
        foreach (var choice in (string[])["weapon", "sealed", "locked"])
            Follow(Hand, "fusion-" + choice);
        PlayUntil(() => Shown(Alert) != null, "reason", 5);
        Assert.Contains("잠금", Read(Alert));
    }

    // The story gives crystals for a good chance. Who chooses another mode, or a crystal without a second of its grade, is led
    // back.
    [Fact]
    public void Hands_lead_back_to_the_cauldron_and_fill_it()
    {
        const int Lone = 10414;
        const string Screen = "UI Root (Compose)/", Guide = Screen + "CRYSTAL/Guide/Hand";
        Enter("quest:1006:2");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Item(Lone), new("TEST")));
        ClickSlot(1006);
        PlayUntil(() => Shown(Guide) != null, "cauldron", 40);
        Click(Screen + "RUNETab");
        Follow(Screen + "CRYSTALTab/Guide/Hand", "cauldron-tab");
        PlayUntil(() => Shown(Guide) != null, "cauldron");
        ClickOn(World.FindComponents<SmeltItemSlotController>().First(slot => slot.Object.ActiveInHierarchy
            && slot.Transform.Bound<rk.InvenSlot>()?.ITEM_IDX == Lone).Object);
        Follow(Guide, "cauldron-lone");
        PlayUntil(() => MakeComposeParent.mainTarget.ITEM_SEQ == 0, "empty cauldron", 5);
        for (var crystal = 1; crystal <= 4; crystal++)
            Follow(Guide, $"cauldron-{crystal}");
        Follow(Guide, "cauldron-full");
        PlayUntil(() => Shown("NormalConfirmPopup2") != null, "question", 5);
        Assert.Contains("80%", Read("NormalConfirmPopup2/Body/Message"));
    }

    [Fact]
    public void A_hand_leads_back_to_the_tab_with_the_gifts()
    {
        const string Bag = "UI Root (Npc)/Gifts/Bag/", Guide = Bag + "Choose/Hand";
        Enter("quest:1002:6");
        ClickSlot(1002);
        PlayUntil(() => Shown(Guide) != null, "gifts", 40);
        Click(Bag + "GearTab");
        PlayUntil(() => Shown(Bag + "Materials") == null, "gear", 5);
        Follow(Guide, "gift-tab");
        PlayUntil(() => Shown(Bag + "Materials") != null, "gifts", 5);
    }

    [Fact]
    public void A_hand_leads_back_to_the_tab_with_the_requests()
    {
        const string About = "UI Root (Npc)/About/", Request = About + "Quests/View/Grid/NpcQuestSlot";
        Enter("quest:1003:6");
        ClickSlot(1003);
        PlayUntil(() => Shown(Request) != null, "requests", 40);
        Click(About + "LikesTab");
        PlayUntil(() => Shown(Request) == null, "likes", 5);
        Follow(About + "QuestsTab/Guide/Ask/Hand", "request-tab");
        PlayUntil(() => Shown(Request) != null, "requests", 5);
    }

    // Clicks on what the hand points at. There must be no other.
    void Follow(string path, string picture) => Follow(() => Shown(path), picture);

    void Follow(Func<SceneObject?> find, string picture)
    {
        PlayUntil(() => find() is { ActiveInHierarchy: true }, picture);
        Play(0.5);
        Picture(picture);
        var hand = find()!;
        Assert.Equal([hand], World.FindComponents<StoryHand>().Select(other => other.hand)
            .Where(other => other is { ActiveInHierarchy: true }));
        ClickAt(EventCamera.ToPixels(hand.Transform.ToWorld(new(-24, 20, 0)), hand.Layer));
    }

    [Fact]
    public void The_story_stays_selected_on_its_way_to_the_guild_s_town()
    {
        Enter("member");
        var story = MainDataManager.questMgr!.getMainQuestList()[0].QUEST_IDX;
        ClickSlot(story);
        Slot(story)!.EnterGuildTown();
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == GuildTown, "guild's town");
        PlayUntil(() => Slot(story).OrNull()?.IS_FOCUSED() == true, "lead", 5);
    }

    [Fact]
    public void A_screen_that_the_player_has_left_does_not_open_again_in_the_next_field()
    {
        const int Hammer = 1004, Meadow = 1002;
        Enter("quest:1004:5");
        ClickSlot(Hammer);
        PlayUntil(() => Shown("UI_Make") != null, "forge");
        Play(1);
        PressBack();
        GoTo(Meadow, Hammer);
        Play(1);
        Assert.True(MainSceneItem.IsHome());
    }

    [Fact]
    public void A_question_holds_the_hero_and_follows_him_to_the_next_field()
    {
        const int Meadow = 1002;
        const string Question = "TutorialConfirmPopup/Window/Cancel";
        Enter("quest:1013:4");
        ClickSlot(Story);
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "walk");
        TutorialPopupController.Offer("도감", "TUTORIAL_MAIN_COLLECT");
        Play(2);
        Assert.False(KBattleScript.s_instance!.IsAutoTracking());
        GoTo(Meadow);
        PlayUntil(() => Shown(Question) != null, "question", 10);
        ClickOn(Shown(Question)!);
        Play(1);
        Assert.Null(Shown(Question));
    }

    // A quest step can open a screen while enemies are near. They must not attack the hero then.
    [Fact]
    public void No_foe_attacks_who_looks_at_a_screen_that_a_step_has_opened()
    {
        const int WearTheSheep = 1003, Wood = 1003;
        Enter("quest:1003:4");
        GoTo(Wood, WearTheSheep);
        ClickSlot(WearTheSheep);
        PlayUntil(() => Shown("UI_Hero_Equip") != null && ServerHero.IsInScene, "bag");
        PressBack();
        PlayUntil(() => !ServerHero.IsInScene, "field");
    }

    void GoOnFromTheBook()
    {
        const string GoOn = "UI Root (Quest)/Quest/MainPages/Right/Go/Button";
        MainSceneItem.LoadScenes("UI_Quest", true, null, true);
        PlayUntil(() => Shown(GoOn) != null, "quest book");
        Play(1);
        Click(GoOn);
    }
}
