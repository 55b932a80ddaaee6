using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// The challenges in the whole game, against the real server.
public sealed class TrialPlayTests() : PlayTest(draws: true)
{
    const string Root = "UI_Challenge2/UI Root (Challenge)/";

    static void Open()
    {
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        UntilShown("UI_Challenge2");
        Step(10);
    }

    [Fact]
    public void Look()
    {
        Enter("veteran");
        Open();
        Play(1);
        for (var i = 1; i <= 6; i++)
        {
            Click(Root + "Tab" + i);
            Play(1);
            Save("Trial" + i);
        }
        Click(Root + "Retrieve");
        Play(1);
        Save("TrialRetrieve");
    }
}
