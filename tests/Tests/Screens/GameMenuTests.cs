using Larkfield.Tests.Items;

namespace Larkfield.Tests.Screens;

public sealed class GameMenuTests() : BagPlayTest(draws: true)
{
    const string All = "UI Root (Town)/00_Basic/BottomCenter/MainMenu/MainMenu/All", Window = "GameMenu/Window/";

    void OpenMenu()
    {
        Click(All);
        PlayUntil(() => Shown(Window + "Hero/Entries/Bag") != null, "menu");
        Play(1);
    }

    [Fact]
    public void The_menu_leads_to_a_screen_and_says_when_a_closed_one_opens()
    {
        Enter("fresh");
        Play(1);
        Save("menu-bar");
        OpenMenu();
        Save("menu");
        Click(Window + "Hero/Entries/Rune/Locked");
        PlayUntil(() => World.FindComponents<Label>().Exists(label => label.text.Contains("10레벨에 열립니다")), "toast");

        Click(Window + "Hero/Entries/Bag");
        PlayUntil(() => Shown("UI_Hero_Equip") != null, "bag");
        Assert.False(PopupManager.isPopupOn());
        Settle();
        PressBack();
        PlayUntil(() => Shown(All) != null, "town");
        OpenMenu();
        Click(Window + "Folk/Entries/Options");
        PlayUntil(() => Shown("OptionPopup") != null, "options");
        Assert.Null(Shown("GameMenu"));
    }
}
