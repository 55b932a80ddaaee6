using Larkfield.Tests.Items;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Screens;

/// <summary>Opens popups that an advanced player can reach with one click on a screen, and saves a screenshot of each.
/// This finds texts that are too long only with real content. Popups that need a fight, a purchase or another player
/// are covered by other tests.</summary>
public sealed class EveryPopupTests() : BagPlayTest(draws: true)
{
    const string Field = "UI_Default_Battle/UI Root (Battle)/", MapClose = "WorldMap/Screen/Front/Close";

    // The buttons of each screen, which may be on any of its tabs, and the popups that they open.
    static readonly (string Screen, (string Button, string Popup)[] Popups)[] all =
    [
        ("", [
            (Field + "BattleMode/TopLeft/Status/Face", "ProfilePopup"),
            (Field + "BattleMode/TopRight/Exit", "ExitStagePopup"),
            (Field + "02_MiniMap/TopRight/MiniMap/Picture", "WorldMapInfo2"),
            (Field + "02_MiniMap/TopRight/MiniMap/Place/HasChannels/Channel", "ChannelPopup"),
            (Field + "Field/BottomLeft/Buttons/Friends", "FriendsInfo"),
            (Field + "Field/BottomLeft/Chat/Quiet", "ChatRoot")]),
        ("UI_Post", [("Window/List/View/Grid/PostSlot", "PostReceivePopup"), ("Window/All", "PostReceiveAllPopup")]),
        ("UI_Hero", [("Tabs/Stone", "AwStonePopup"), ("Page/Card/Titles", "UnitTitleListPopup")]),
        ("UI_Hero_Skill", [("Points/Buy", "AddSkillPointPopup")]),
        ("UI_Hero_Seal", [("Selected/Recipe/Can/Make", "UniquePassiveResultPopup")]),
        ("UI_Hero_Equip", [
            ("Gear/Bag/Room/More", "CostConfirmPopup"), ("Gear/Bag/Sort", "ItemSortPopup"),
            ("Gear/Bag/Sell", "AutoSellPopup2")]),
        ("UI_Quest", [
            ("Achieve/Laurels/Road", "LaurelRoadPopup"),
            ("Achieve/Goals/List/View/Grid/MedalCard/Reward1", "AchieveRewardPopup")]),
        ("UI_Collection", [("Region/Album/View/Grid/RegionStamp/Go/Button", "TraceConfirmPopup")]),
        ("UI_Store", [
            ("Summons/Ways/SummonWare", "SummonInfoPopup"), ("Cash/Money/Products/Grid/CashWare", "CashBuyPopup"),
            ("Cash/Money/Notice/Refund", "CashProductRefundInfoPopup"),
            ("Goods/Shelf/View/Grid/StoreWare", "ProductBuyPopup")]),
        ("UI_Raid", [
            ("DungeonNormal/FullParty/Show", "FullPartyRewardPopup"),
            ("DungeonNormal/Ask/Rewards/View/Grid/ModeReward", "DropRoutePopup"),
            ("DungeonNormal/Ask/Idle/Advertise", "ModeAdvertPopup")]),
        ("UI_Challenge2", [("Retrieve", "RetrievePopup")]),
        ("UI_PVP2", [
            ("Arena/Skill", "DuelLevelPopup"), ("Arena/Ask/League/Ranking", "TotalRankingPopup"),
            ("Arena/Ask/League/Reward", "RankingRewardPopup")]),
        ("UI_GUILD", [
            ("Own/Home/Info/Left/Donate", "GuildDonationPopup"), ("Own/Home/Info/Left/Donors", "GuildDonorsPopup"),
            ("Own/Home/Info/Right/Attendance/Rewards", "GuildAttRewardListPopup"),
            ("Own/Home/Info/Right/Places/Entries/Skills", "GuildSkillPopup"),
            ("Own/Home/Info/Right/Places/Entries/Goals", "GuildGoalsPopup"),
            ("Own/Home/Members/List/View/Grid/GuildMemberSlot", "GuildMemberInfoPopup"),
            ("Own/Home/Manage/Emblem", "GuildEmblemListPopup"),
            ("Own/Home/Manage/Rules/Appoint", "AppointSubGuildLeaderPopup")]),
    ];

    // Popups that stay open after the first press of the back key, because they have several pages, or because the
    // offer of a tutorial lies in front of them.
    static readonly string[] openAfterBack = ["PostReceiveAllPopup", "GuildSkillPopup"];

    readonly List<string> faults = [];

    [Fact]
    public void Nothing_is_cut_off_or_lies_over_another_text_in_a_popup()
    {
        Enter("lord");
        Play(3);
        ChecksShow = false;   // Don't stop at the first fault, because this test collects them all.
        foreach (var (screen, popups) in all)
        {
            var left = popups.ToList();
            if (screen == "")
            {
                Look(left);
                continue;
            }
            MainSceneItem.LoadScenes(screen, true, null, true);
            PlayUntil(() => MainSceneItem.peek_scene() == screen && !LoadingController.GetActiveLoadingController(), screen);
            Settle();
            var tabs = World.FindComponents<VLTab>().Where(tab => tab.IsActiveAndEnabled).Select(tab => tab.Object.Path).ToList();
            Look(left);
            foreach (var tab in tabs.Skip(1).TakeWhile(_ => left.Count > 0).Where(tab => Shown(tab) != null))
            {
                Click(tab);
                Settle();
                Look(left);
            }
            faults.AddRange(left.Select(missing => $"{screen}: {missing.Button} is not on show"));
            MainSceneItem.UnloadAllUI();
            PlayUntil(() => IsInField && MainSceneItem.sceneStack.Count <= 1, $"way back from {screen}");
        }
        ChecksShow = true;
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    // Opens the popups whose buttons are visible now, and checks that they have no visible faults. Removes them from
    // the list, so that each is opened only once.
    void Look(List<(string Button, string Popup)> popups)
    {
        foreach (var (button, name) in popups.Where(popup => Shown(popup.Button) != null).ToList())
        {
            popups.Remove((button, name));
            Click(button);
            Settle();
            Play(0.8);
            if (Shown(name) == null)
                faults.Add($"{button} doesn't open {name}");
            faults.AddRange(ShowCheck.FindAll().Select(fault => $"{name}: {fault}"));
            Save("popup-" + name);
            PopupManager.ToastAlert("우편함으로 보냈습니다.");
            Play(0.3);
            faults.AddRange(ShowCheck.FindAll().Select(fault => $"{name}: {fault}"));
            PopupManager.listToast[^1].Destroy();
            PressBack();
            Play(0.3);
            if (Shown(name) != null && !openAfterBack.Contains(name))
                faults.Add($"The back key doesn't close {name}");
            PopupManager.close(true);
            Play(0.3);
            if (Shown(MapClose) != null)
                // Close the map, because the popup about a place on the map stays open as long as the map.
                Click(MapClose);
            Play(0.3);
        }
    }
}
