using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// <summary>Plays a dungeon with dolls, and saves screenshots.</summary>
public sealed class ModePlayTests() : PlayTest(draws: true)
{
    const string Page = "UI_Raid/UI Root (Raid)/DungeonNormal/";
    const int Mill = 25101;

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time, HasTownsfolk = true };
    protected override void OnWorldStep() => time.Advance();

    void Press(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);   // Waits, because a popup that has just closed may still receive clicks.
        Click(path);
    }

    // Kills all monsters, because the rest of the battle would take minutes. Always returns false, for use in a
    // condition.
    bool Sweep()
    {
        foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.IsAlive).ToList())
            foe.Lose(foe.Hp, ServerHero);
        return false;
    }

    // Checks that the question which has just come up is heard. The player has only seconds to answer it.
    static void AssertRings() => Assert.Contains(SoundOutput.Sounds, sound => sound.Clip.Name == "Alarm");

    [Fact]
    public void Dolls_come_along_into_a_dungeon()
    {
        Enter("quest:1006");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        Press(Page + "Ask/Idle/Ways");
        Play(1);
        Save("ModeDungeon");
        Press(Page + "Ask/Idle/Match");
        Play(2);
        Save("ModeWaiting");
        Press("UI_Raid/UI Root (Raid)/Top/Back");
        PlayUntil(() => Shown("UI_Raid") == null, "town");
        Play(0.5);
        Save("ModeWaitingInTown");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match");
        AssertRings();
        PressBack();   // was meant for the screen that the match has closed, so it doesn't decline
        Play(1.5);
        Save("ModeFound");
        PlayUntil(() => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == 1101, "dungeon");
        for (var i = 0; i < 40 && !IsInField; i++)
        {
            Play(0.05);
            if (i % 8 == 7)
                Save("ModeLoading" + i / 8);
        }
        PlayUntil(() => IsInField, "field");
        // The hero starts to fight automatically, because of the default options.
        PlayUntil(() => ServerHero.Kills > 0, "first blow");
        Save("ModeTracked");
        MainDataManager.getQuestDataManager()!.GetNewQuestManager()!.GetQuestCtrl(1006)!.dododo();
        Assert.True(MainSceneItem.IsHome());   // Clicking the quest starts the battle instead of opening a screen.
        PlayUntil(() => ServerHero.Field.Heroes.Count == 4 && ServerHero.Field.Heroes.Sum(hero => hero.Kills) > 2, "fight");
        Assert.Equal(3, Shown("Field/TopLeft/Party")!.Children.Count(slot => slot.ActiveSelf));
        Save("ModeFight");
        PlayUntil(() => World.FindComponents<HeroMarks>().Exists(marks => marks.ring!.ActiveSelf), "ring around the player's hero");
        Assert.All(MainDataManager.getQuestDataManager()!.GetNewQuestManager()!.Object.Children
                .Where(line => line.GetComponent<GuideSlot>() is { IsShown: true }),
            // The lines of the quest list must be hidden during the fight.
            line => Assert.Equal(System.Numerics.Vector3.Zero, line.Transform.LocalScale));
        if (Shown("ExitStagePopup") == null)
            MainUIManager.instance!.ExitStage(null);
        ServerHero.Lose(ServerHero.Hp, null);
        PlayUntil(() => Shown("FallenPopup") != null, "word that the others fight on");
        Assert.Null(Shown("ExitStagePopup"));
        Play(2);
        Save("ModeFallen");
        Assert.True(KBattleScript.s_instance!.camCon!.currentUnit is ZUnitObject { isDead: false, x.USER_SEQ: var watched }
            && watched != UserSeq);
        PlayUntil(() => Shown("ModeResultPopup") != null || Sweep(), "victory");
        Play(1);
        Save("ModeResult");
    }

    [Fact]
    public void A_reward_that_a_found_match_closes_comes_again_outside()
    {
        const string Reward = "QuestInfo/Window/Done/Take";
        const int Errand = 20303, Flower = 2020, Wood = 1003, Wanted = 5;
        Enter("quest:1006");
        Change(player => player.Get<QuestLog>().Accept(Errand));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        Press(Page + "Ask/Idle/Match");
        Press("UI_Raid/UI Root (Raid)/Top/Back");
        for (var i = 0; i < Wanted; i++)
            Change(player => player.Did(new Gathered(Flower, Wood)));
        PlayUntil(() => Shown(Reward) != null, "reward", 5);
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match");
        Assert.Null(Shown(Reward));
        PlayUntil(() => IsInDungeon, "dungeon");
        PlayUntil(() => ServerHero.Kills > 0, "fight");
        Assert.Null(Shown(Reward));
        MainUIManager.instance!.ExitStageNoConfirm();
        PlayUntil(() => !IsInDungeon && IsInField, "town");
        PlayUntil(() =>
        {
            if (!MainSceneItem.IsHome())
                PressBack();   // closes the screen from which he has entered
            return Shown(Reward) != null;
        }, "reward again", 10);
    }

    [Fact]
    public void Who_can_hold_no_more_of_something_is_told_before_an_entry_is_spent()
    {
        Enter("quest:1006");
        Change(player => player.Grant(new("FRP", 9999), new("TEST")));
        PlayUntil(() => MainDataManager.getUserInfoDataManager()!.getUserResource("FRP") is { IS_OVER: "Y" }, "full purse");
        Play(1);
        PopupManager.close(isAll: true);
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        PlayUntil(() => Shown("ResourceMaxPopup/Body/Message") != null, "warning");
        Play(0.5);
        Save("ModeFullPurse");
        Assert.Contains("우정포인트", Read("ResourceMaxPopup/Body/Message"));
    }

    [Fact]
    public void Entries_are_bought_company_is_sought_and_a_wait_is_taken_back_in_town()
    {
        const string ok = "/Body/Window/Ok", waiting = "TopCenter/Waiting/Sign";
        Enter("quest:1006");
        Change(player => player.Grant(new("GM1", 100), new("TEST")));
        Change(player => player.Entries(Mill).Use(3));
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        PlayUntil(() => Shown(Page + "Ask/Entries") != null && Read(Page + "Ask/Entries") == "0 / 3", "counter");
        Press(Page + "Ask/Idle/Match");
        Press("NormalAlertPopup" + ok);
        foreach (var price in new[] { 5, 10 })
        {
            Press(Page + "Ask/Empty/Charge");
            PlayUntil(() => Shown("TryCountRefillPopup") != null, "offer");
            Play(0.5);
            Save("ModeCharge");
            Assert.Equal($"{price}", Read("TryCountRefillPopup/Body/Window/Price/Amount"));
            Press("TryCountRefillPopup" + ok);
            PlayUntil(() => Read(Page + "Ask/Entries") == "1 / 3" && Shown("TryCountRefillPopup") == null, "entry");
            if (price == 5)
                Change(player => player.Entries(Mill).Use());
            PlayUntil(() => price != 5 || Read(Page + "Ask/Entries") == "0 / 3", "counter");
        }

        string ClockOnCard() => Shown(Page + "Modes/ModeCard/Waiting")!.GetComponent<Label>()!.text;
        Press(Page + "Ask/Idle/Match");
        PlayUntil(() => ClockOnCard() != "", "clock");
        Press(Page + "Ask/Waiting/Cancel");
        PlayUntil(() => ClockOnCard() == "", "end of the clock");
        Press(Page + "Ask/Idle/Match");
        PlayUntil(() => Shown(Page + "Ask/Waiting/Cancel") != null, "wait");
        Press("UI_Raid/UI Root (Raid)/Top/Back");
        Press(waiting + "/Cancel");
        PlayUntil(() => Shown(waiting) == null, "end of the wait");
        Play(8);
        Assert.Null(Shown("MatchingResultPopup"));

        Change(player => player.Did(new WonInFullParty("MILL_CELLAR")));
        Play(1);   // Waits until the notification has been shown.
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        PlayUntil(() => Shown(Page + "FullParty/Done/Take") != null, "reward to take");
        Save("ModeFullPartyDone");
        Press(Page + "FullParty/Done/Take");
        PlayUntil(() => Shown("AchieveReceivePopup") != null, "reward");
        Play(0.5);
        Save("ModeFullPartyReward");
        Press("AchieveReceivePopup/Window/Ok");
        PlayUntil(() => Shown(Page + "FullParty/Done/Take") == null, "taken goal");

        Press("UI_Raid/UI Root (Raid)/Tab2");
        PlayUntil(() => Shown("DungeonHard/Ask/Idle/Closed") != null, "reason");
        Play(0.5);
        Save("ModeClosed");
        Assert.Contains("마치면 열립니다", Read("DungeonHard/Ask/Idle/Closed/Why"));
        Assert.Null(Shown("DungeonHard/Ask/Idle/Match"));

        Press("UI_Raid/UI Root (Raid)/Tab1");
        Press(Page + "Ask/Idle/Advertise");
        Play(0.5);
        Save("ModeAdvert");
        Press("ModeAdvertPopup/Window/Own");
        PlayUntil(() => Shown("ModeAdvertPopup") == null, "advert");
        Play(0.5);
        Save("ModeAdvertSent");
        PlayUntil(() => Shown("TimerConfirmPopup2") != null, "answer", seconds: 8);
        AssertRings();
        Play(0.5);
        Save("ModeAdvertAnswer");
    }

    [Fact]
    public void A_party_of_five_goes_as_it_is_and_talks_on_afterwards()
    {
        static bool IsIn(VoiceTalkType room) => VoiceTalkDataManager.currentTalkRoom.talkType == room;
        Enter("party");
        MainDataManager.voiceTalkMgr!.JoinVoiceTalkRoom(VoiceTalkType.Party, VoiceTalkDataManager.PartyTag, false, false);
        PlayUntil(() => IsIn(VoiceTalkType.Party), "party's room");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        Press(Page + "Ask/Idle/Direct");
        PlayUntil(() => Shown("MatchingResultPopup") != null, "match");
        Play(1);
        Save("ModeFive");
        PlayUntil(() => IsInDungeon, "dungeon");
        PlayUntil(() => ServerHero.Field.Heroes.Count == 5, "party");
        PlayUntil(() => Shown("TopCenter/Timer/Plate/Time") != null, "begin");
        PlayUntil(() => World.FindComponents<PartyUserController>().Count == 4, "list of companions");
        Save("ModeFiveFight");
        PlayUntil(() => IsIn(VoiceTalkType.Mode), "room of the fight");
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        PlayUntil(() => Shown("FriendsInfo/Window/Party/Info/List/View/Grid/PartyMemberSlot") != null, "members");
        // The button for removing members is hidden during a battle.
        Assert.Null(Shown("PartyMemberSlot/Others/OutOfModes"));
        PopupManager.close(isAll: true);

        PlayUntil(() => Shown("ModeResultPopup") != null || Sweep(), "victory");
        PopupManager.close(isAll: true);
        // Leave the dungeon in the same way as the HUD's exit button.
        MainUIManager.instance!.ExitStageNoConfirm();
        PlayUntil(() => !IsInDungeon && IsInField && IsIn(VoiceTalkType.Party), "party's room again");
    }

    [Fact]
    public void Who_starts_the_program_again_goes_on_inside_unless_it_took_too_long()
    {
        Enter("quest:1006");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        Press(Page + "Ask/Idle/Direct");
        PlayUntil(() => Server.Store.Use(tx => tx.GetPlayer(UserSeq).Match()?.Entered.Count > 0) == true, "entry");
        Assert.NotEqual(1101, Server.Battles.HeroOf(UserSeq)?.Field.Stage.Idx);
        StartProgram();   // The first time while the dungeon loads, so that nobody has been in it yet.
        SignInAgain();
        Assert.True(IsInDungeon);
        PlayUntil(() => Shown("TopCenter/Timer/Plate/Time") != null, "begin");
        var (field, half) = (ServerHero.Field, ServerHero.HpMax / 2);
        ServerHero.Lose(ServerHero.Hp - half, null);
        StartProgram();
        SignInAgain();
        Assert.True(IsInDungeon);
        Assert.Same(field, ServerHero.Field);
        Assert.InRange(ServerHero.Hp, 1, half + half / 2);   // The hero recovers a little, but isn't fully healed.
        Assert.Equal((Mill, 1),
            (MainDataManager.matchMgr!.MATCHED_MODE!.MODE_IDX, MainDataManager.partyMgr!.MODE_PARTY!.PARTY_MEMBER_CNT));
        Assert.Contains(MainDataManager.questMgr!.getStageQuestList()!, quest => quest.QUEST!.QUEST_TYPE == "STAGE");

        StartProgram();
        Change(player => player.GoOffline());
        for (var left = Absences.Longest * 20 + 40; left > 0; left--)
        {
            time.Advance();
            Server.Battles.Step();
        }
        SignInAgain();
        Assert.False(IsInDungeon);
        Change(player => Assert.Null(player.Match()));
        // The player has used up only one attempt, for starting the dungeon. Returning to it was free.
        Change(player => Assert.Equal(2, player.Entries(Mill).Left));
    }

    bool IsInDungeon => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == 1101 && IsInField;
    void Change(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    [Fact]
    public void The_selector_tells_all_about_each_kind_of_mode()
    {
        Enter("veteran");
        MainSceneItem.LoadScenes("UI_Raid", true, null, true);
        PlayUntil(() => Shown(Page + "Ask/Rewards/View/Grid/ModeReward") != null, "rewards");
        Play(4);   // Waits until the login's toasts have disappeared.
        foreach (var (number, tab) in ((string[])["던전", "정예 던전", "고대 던전", "토벌대", "정예 토벌대"]).Index())
        {
            Press($"UI_Raid/UI Root (Raid)/Tab{number + 1}");
            Play(0.6);
            Save("ModeTab" + number);
        }
        Press("UI_Raid/UI Root (Raid)/Tab1");
        var rewards = Shown(Page + "Ask/Rewards/View/Grid")!.GetComponentsBelow<ModeMonsterRWSlotController>();
        foreach (var kind in rewards.DistinctBy(slot => slot.Bound<rk.Item>()!.IS_EQUIP_ITEM).ToList())
        {
            kind.ShowRewardPopup();
            Play(0.4);
            Save("Mode" + kind.popupname);
            PopupManager.close(true);
        }
        foreach (var button in (string[])["FullParty/Show", "Ask/Idle/Advertise"])
        {
            Press(Page + button);
            Play(0.4);
            Save("ModePopup" + button.Split('/')[^1]);
            PopupManager.close(true);
        }
    }
}
