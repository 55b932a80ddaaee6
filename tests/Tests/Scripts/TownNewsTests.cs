using Larkfield.Tests.State;

namespace Larkfield.Tests.Scripts;

public sealed class TownNewsTests : WorldGameTest
{
    [Fact]
    public void The_lantern_of_the_town_opens_the_news()
    {
        SignIn();
        Step(30);
        Click("00_Basic/TopLeft/News");
        Step(30);
        Until(() => Read("LanternNews/Window/Headline") == "다리가 다시 열렸습니다", "The news");
    }
}
