using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// Matched modes, played from the selector to the way home.
public sealed class ModePlayTests() : PlayTest(draws: true)
{
    const string Page = "UI_Raid/UI Root (Raid)/DungeonNormal/";

    static void Open(string screen)
    {
        MainSceneItem.LoadScenes(screen, true, null, true);
        UntilShown(screen);
        Step(10);
    }

    [Fact]
    public void The_selector_shows_what_waits_below_the_mill()
    {
        Enter("veteran");
        Open("UI_Raid");
        Step(30);
        Save("ModeDungeon");
        Assert.Equal("왕갓", Read(Page + "Name"));
    }
}
