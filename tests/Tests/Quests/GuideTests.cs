using Larkfield.LocalWorld;
using Larkfield.Tests.Hud;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the hints that suggest improvements to the player, such as better gear, against the real server. Each
/// view is saved as a screenshot.</summary>
public sealed class GuideTests : HudPlayTest
{
    const string Card = "MyDetailPopup/Window/", LevelUp = "LevelUpGuidePopup/Window/";

    const int Candle = 10003;

    [Fact]
    public void The_heros_card_leads_to_all_that_makes_stronger()
    {
        Enter("quest:1011");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Item(Candle, 2), new("TEST")));
        Play(2);
        Picture("GuideSlots");
        Click("05_00_LEVEL_UP_GUIDE/Slot");
        PlayUntil(() => Shown("NormalAlertPopup2") != null || Shown("NormalAlertPopup") != null, "word on his power");
        Play(0.5);
        PressBack();
        Play(0.5);
        Picture("GuideCard");
        Click(Card + "Ways/Growth");
        PlayUntil(() => Shown(Card + "Growth") != null, "growth page");
        Play(0.5);
        Picture("GuideGrowth");
        Click(Card + "Growth/Close");
        Click(Card + "Ways/Folk");
        Play(0.5);
        Picture("GuideFolk");
        Click(Card + "Folk/Close");
        Click(Card + "Ways/LevelUp");
        Play(1);
        Picture("GuideHunt");
        Click(LevelUp + "ModesTab");
        Play(0.5);
        Picture("GuideModes");
        Click(LevelUp + "RepeatTab");
        Play(0.5);
        Picture("GuideRepeat");
        Click(LevelUp + "ContentsTab");
        Play(0.5);
        Picture("GuideContents");
        const string candle = LevelUp + "Contents/View/Grid/Light/";
        bool IsLit() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<Boosters>().ExpUntil > tx.Now);
        var held = Shown(candle + "Name")!.GetComponent<Label>()!.text;
        Click(candle + "Go");
        PlayUntil(() => Shown("UseBoostItemPopup/Body/Window/Ok") != null, "question");
        Play(0.5);
        Picture("GuideCandle");
        Click("UseBoostItemPopup/Body/Window/Ok");
        PlayUntil(IsLit, "light");
        Play(1);
        Assert.NotEqual(held, Shown(candle + "Name")!.GetComponent<Label>()!.text);
        Assert.StartsWith("29:5", Shown(candle + "Left")!.GetComponent<Label>()!.text, StringComparison.Ordinal);
        Picture("GuideCandleLit");
    }

    [Fact]
    public void The_level_guide_leads_to_the_board_and_nothing_covers_the_way()
    {
        const int Board = 3006;
        const string BoardLine = "05_15_REPEAT_GUIDE/Slot";
        Enter("quest:1011");
        PlayUntil(() => Shown(BoardLine) != null, "line of the board");
        PopupManager.showPopup("MyDetailPopup");
        Play(1);
        if (Shown("NormalAlertPopup2") != null || Shown("NormalAlertPopup") != null)
            PressBack();
        Play(0.5);
        Click(Card + "Ways/LevelUp");
        Play(1);
        Click(LevelUp + "RepeatTab");
        PlayUntil(() => Shown(LevelUp + "Repeat/View/Grid/LevelUpQuestSlot/Go") != null, "quests of the board");
        Play(0.5);
        Click(LevelUp + "Repeat/View/Grid/LevelUpQuestSlot/Go");
        Play(0.5);
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "walk");
        Assert.Empty(PopupManager.list);
        PlayUntil(() => SelectedNpc.Row?.NPC_IDX == Board && Shown("UI_NPC2") != null, "board");
        Play(1);
        Picture("GuideBoard");
        Click("NpcQuestSlot");
        PlayUntil(() => Shown("QuestInfo/Window/New/Accept") != null, "errand");
        Click("QuestInfo/Window/New/Accept");
        Play(1);
        PressBack();
        PlayUntil(() => MainSceneItem.IsHome(), "field");
        Assert.Null(Shown(BoardLine));
    }

    [Fact]
    public void A_new_hero_is_told_who_can_go_on_with_the_story_and_what_he_himself_can_hunt()
    {
        const int Story = 1014, Wizard = 103;
        Enter($"quest:{Story}");
        var heroes = MainDataManager.unitMgr!;
        heroes.setLeaderUnit(heroes.getInfoByHero(Wizard)!, false, true);
        PlayUntil(() => IsInField && ServerHero.Sheet.HeroIdx == Wizard && !MainDataManager.IsLoading(), "other hero");
        Play(2);
        Assert.Equal("1", Read("HeroCard/Level/Text"));
        Assert.True(TraceUtil.BeginTraceSpot(Hero.displayPosition.X + 8, Hero.displayPosition.Z));
        MainDataManager.questMgr!.GetNewQuestManager()!.GetQuestCtrl(Story)!.dododo();
        Play(0.5);
        Assert.True(KBattleScript.s_instance!.IsAutoTracking());
        Picture("GuideTooLow");
        Assert.Contains(World.FindComponents<ToastAlertMsg>(),
            toast => toast.MsgLabel!.text == "22레벨에 이어집니다. 지금은 하람이 이어 갈 수 있습니다.");
        PopupManager.showPopup("LevelUpGuidePopup");
        Play(1);
        Picture("GuideNewHero");
        Assert.Equal("갓동이", Read(LevelUp + "Hunt/View/Grid/LevelUpMobSlot/Name"));

        // The bosses and the quests' monsters of these levels aren't there, or too strong.
        Assert.Equal("금빛 옹이뿔, 허수아비, 독갓", PreyAt(7));
        Assert.Equal("밤까마귀, 이끼뿔", PreyAt(10));
        Assert.Equal("밤까마귀, 이끼뿔", PreyAt(13));
        Assert.Equal("", PreyAt(16));

        string PreyAt(int level)
        {
            heroes.MAIN_UNIT!.LEVEL = level;
            return string.Join(", ", MainDataManager.questMgr!.getLevelupGuideMobList().Select(place => place.MONSTER!.MOB_NAME));
        }
    }

    [Fact]
    public void The_level_guide_tells_a_beginner_what_opens_the_missions_and_the_shop()
    {
        Enter("quest:1001");
        PopupManager.showPopup("LevelUpGuidePopup");
        Play(1);
        Click(LevelUp + "ContentsTab");
        Assert.Equal("[메인 퀘스트]방앗간의 손님 퀘스트를 마치면 열립니다.", Answer("Mission"));
        Assert.Equal("[메인 퀘스트]구르는 빵집 퀘스트를 마치면 열립니다.", Answer("Booster"));

        string Answer(string row)
        {
            Click($"{LevelUp}Contents/View/Grid/{row}/Go");
            Play(0.5);
            var answer = Read("ToastAlertPopup/Body/Text");
            PlayUntil(() => Shown("ToastAlertPopup") == null, "end of the message");
            return answer;
        }
    }

    // No portals lead out of there.
    [Fact]
    public void The_level_guide_also_leads_from_the_guilds_town_to_the_fields()
    {
        const int Meadow = 1002;
        Enter("member");
        MainDataManager.userInfoMgr!.EnterGuild(false, null);
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_TYPE == "GUILD_TOWN" && IsInField, "guild's town");
        Play(1);
        MainDataManager.unitMgr!.MAIN_UNIT!.LEVEL = 1;
        PopupManager.showPopup("LevelUpGuidePopup");
        Play(1);
        Click(LevelUp + "Hunt/View/Grid/LevelUpMobSlot/Go");
        Play(0.5);
        Click("TraceConfirmPopup/Body/Window/Ok");
        PlayUntil(() => KBattleScript.CurrentStageIdx == Meadow && KBattleScript.s_instance!.IsAutoTracking(), "hunt");
    }

    [Fact]
    public void Whoever_reads_the_guide_is_paid_once()
    {
        long Gold() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Balance("GLD"));
        Enter("town");
        Assert.True(IsMarkedInMenu());
        PopupManager.showPopup("MyDetailPopup");
        Play(1);
        if (Shown("NormalAlertPopup2") != null || Shown("NormalAlertPopup") != null)
            PressBack();
        Play(0.5);
        var gold = Gold();
        Assert.NotNull(Shown(Card + "Ways/Kit/Gift/Icon"));
        Click(Card + "Ways/Kit");
        PlayUntil(() => Shown("PublisherPages/GuidePage") != null, "guide");
        Play(0.5);
        Picture("GuideBook");
        Click("PublisherPages/GuidePage/Window/Close");
        PlayUntil(() => Shown("GuideKitReceivePopup") != null, "thanks");
        Play(0.5);
        Picture("GuideThanks");
        Click("GuideKitReceivePopup/Window/Ok");
        PlayUntil(() => Shown(Card + "Ways/Kit/Gift/Icon") == null, "end of the offer");
        Assert.Equal(gold + 500, Gold());

        Click(Card + "Ways/Kit");
        PlayUntil(() => Shown("PublisherPages/GuidePage") != null, "guide");
        Play(0.5);
        Click("PublisherPages/GuidePage/Window/Close");
        Play(1);
        Assert.False(PopupManager.hasPopup("GuideKitReceivePopup"));
        PopupManager.close(isAll: true);
        Assert.False(IsMarkedInMenu());

        bool IsMarkedInMenu()
        {
            PopupManager.showPopup("GameMenu");
            Play(0.5);
            var isMarked = Shown("GameMenu/Window/Hero/Entries/Guide/Dot/Dot") != null;
            PopupManager.close("GameMenu");
            return isMarked;
        }
    }

    [Fact]
    public void A_weakened_hero_is_led_to_the_healer()
    {
        const string slot = "05_01_REBIRTH_DEBUFF_GUIDE/Slot";
        Enter("quest:1003");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Revive(isFree: true));
        PlayUntil(() => Shown(slot) != null, "way to the healer");
        Play(1);
        Picture("GuideHealer");
        Click(slot);
        PlayUntil(() => Shown("RebirthDebuffPopup") != null, "offer");
        Click("RebirthDebuffPopup/Body/Window/Ok");
        PlayUntil(() => Shown(slot) == null, "cure");
    }

    [Fact]
    public void A_members_reward_is_told_of_until_it_is_taken()
    {
        const string slot = "05_03_VIP_GUIDE/Slot";
        Enter("town");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<VipCard>().Add(10_000));
        PlayUntil(() => Shown(slot) != null, "word on the reward");
        Play(1);   // Wait until the list has moved the slot to its final position.
        Click(slot);
        Play(1);
        Picture("GuideMembers");
        Click("MembersPopup/Window/Reward/Take");
        PlayUntil(() => Shown(slot) == null, "end of it");
    }

    [Fact]
    public void The_stage_map_tells_what_a_quest_wants_there_and_leads_to_it()
    {
        const string quests = "WorldMapInfo2/Body/Info/Quests/";
        Enter("quest:1002:3");
        Click("MiniMap/Picture");
        Click("WorldMap/Screen/Stage/Back");
        Click("WorldMap/Screen/Area/Places/1002");
        Click("WorldMapInfo2/Body/Info/QuestsTab");
        Play(0.5);
        Picture("MapQuests");
        Click(quests + "View/Grid/QUEST_000");
        Play(0.5);
        Picture("MapQuest");
        Assert.Equal(Read(quests + "View/Grid/QUEST_000/Name"), Read(quests + "About/Name"));
        Click(quests + "About/Back");
        Assert.Null(Shown(quests + "About"));
        Click(quests + "View/Grid/QUEST_000");
        Click(quests + "About/Go");
        PlayUntil(() => MainDataManager.questMgr!.GetNewQuestManager()!.IS_SELECTED_CHASING(), "walk");
        Assert.False(PopupManager.isPopupOn());
    }

    [Fact]
    public void Better_gear_is_told_of_until_it_is_worn_and_only_to_a_hero_who_has_some()
    {
        const string Slot = "05_06_BEST_EQUIP_GUIDE/Slot";
        const int AncientNecklace = 16621;   // It is only a material, so nobody can wear it.
        Enter("rider");   // In the starting state "rider", the bag contains a better coat for hero 101.
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(Goods.Item(AncientNecklace), new("TEST")));
        PlayUntil(() => Shown(Slot) != null, "word on better gear");
        var heroes = MainDataManager.unitMgr!;
        Play(heroes.getInfoByHero(103)!);
        Assert.Null(Shown(Slot));
        Play(heroes.getInfoByHero(101)!);
        PlayUntil(() => Shown(Slot) != null, "word on better gear");
        // The guide slot for better gear lies below the quests, so scroll down to it.
        const int belowQuests = 150;
        Shown(Slot)!.GetComponentAbove<ScrollView>()!.MoveRelative(new(0, belowQuests, 0));
        Click(Slot);
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Slot) == null, "end of it");

        void Play(rk.UnitInfo hero)
        {
            heroes.setLeaderUnit(hero, false, true);
            PlayUntil(() => IsInField && ServerHero.Sheet.HeroIdx == hero.HERO_IDX && !MainDataManager.IsLoading(), "other hero");
            this.Play(2);
        }
    }
}
