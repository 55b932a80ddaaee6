using Larkfield.Tests.Items;

namespace Larkfield.Tests.Screens;

/// <summary>Checks that Escape closes only what was opened last, and nothing below it.</summary>
public sealed class OneLevelTests() : BagPlayTest(draws: true)
{
    void Open(string button, string layer)
    {
        Click(button);
        PlayUntil(() => Shown(layer) != null, layer);
        Settle();
        Play(0.4);
    }

    void Back(string layer, string? below)
    {
        PressBack();
        Play(0.4);
        Assert.Null(Shown(layer));
        Assert.True(below == null ? !PopupManager.isPopupOn() : Shown(below) != null, $"{layer} took {below} along, or left more");
    }

    [Fact]
    public void Escape_closes_lists_and_pages_before_the_popups_they_belong_to()
    {
        Enter("veteran");
        Play(2);
        Open("MiniMap/People", "MiniMap/NpcList");
        Save("people-of-the-town");
        Back("MiniMap/NpcList", null);

        Open("Field/BottomLeft/Chat/Quiet", "ChatRoot/Window/Normal");
        Open("ChatRoot/Window/Normal/Emoticon", "ChatRoot/Window/Emoticons");
        Back("ChatRoot/Window/Emoticons", "ChatRoot");
        Open("ChatRoot/Window/Normal/Channel", "ChatRoot/Window/Channels");
        Back("ChatRoot/Window/Channels", "ChatRoot");
        Back("ChatRoot", null);

        PopupManager.showPopup("GameMenu", isFirst: true);
        Play(0.6);
        Open("GameMenu/Window/Hero/Entries/Guide", "MyDetailPopup/Window/Ways");
        Open("MyDetailPopup/Window/Ways/Growth", "MyDetailPopup/Window/Growth");
        Save("growth-page");
        Back("MyDetailPopup/Window/Growth", "MyDetailPopup");
        Open("MyDetailPopup/Window/Ways/LevelUp", "LevelUpGuidePopup");
        Save("level-up-guide");
        Back("LevelUpGuidePopup", "MyDetailPopup");
        Back("MyDetailPopup", null);

        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
        PlayUntil(() => Shown("Gear/Bag/Sell") != null, "bag");
        Open("Gear/Bag/Sell", "AutoSellPopup2");
        Open("AutoSellPopup2/Window/Conditions", "AutoSellPopup2/Window/FilterLayer");
        Back("AutoSellPopup2/Window/FilterLayer", "AutoSellPopup2");
    }

    [Fact]
    public void The_menus_entry_for_the_party_opens_its_tab()
    {
        Enter("veteran");
        Play(1);
        PopupManager.showPopup("GameMenu", isFirst: true);
        Play(0.6);
        Open("GameMenu/Window/Folk/Entries/Party", "FriendsInfo/Window/Party");
        Save("party-tab");
    }
}
