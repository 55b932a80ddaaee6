using Larkfield.Tests.Hud;

namespace Larkfield.Tests.Quests;

/// What points a hero at something to grow by, against the real server. Each view leaves a picture.
public sealed class GuideTests : HudPlayTest
{
    const string Card = "MyDetailPopup/Window/", LevelUp = "LevelUpGuidePopup/Window/";

    [Fact]
    public void The_heros_card_leads_to_all_that_makes_stronger()
    {
        Enter("quest:1011");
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
    }
}
