namespace Larkfield.Tests.Startup;

/// The first minute of a new player, drawn step by step into build/pictures. Look at them when you have changed a scene of the start.
public sealed class FirstMinuteTests() : StartTest(draws: true)
{
    const string Town = "UI_Default_Town/UI Root (Town)/00_Basic/";

    [Fact]
    public void From_the_splash_into_the_town()
    {
        Scenes.Load("Splash");
        Step(70, 0.04);
        Save("01-film");
        UntilShown("Splash/Sign");
        Step(30, 0.04);
        Save("02-sign");
        UntilShown("PublisherPages/TermsPage");
        Step(20, 0.04);
        Save("03-terms");
        Click("PublisherPages/TermsPage/Window/Agree");
        UntilShown(Detailed);
        Step(20, 0.04);
        Save("04-download");
        Click(Detailed + "/Body/Window/Ok");
        UntilWorldIsChosen();
        Step(20, 0.04);
        Save("06-world");
        Click("ServerScript/UI/Login/World/Recommended");
        UntilShown("ServerScript/UI/Login/Worlds");
        Step(20, 0.04);
        Save("07-worlds");
        Click("ServerScript/UI/Login/Worlds/Window/Ok");
        Click("ServerScript/UI/Login/World/Enter");
        UntilShown("UserNameInputPopup");
        Step(10, 0.04);
        TypeHangul("새벽별");
        Save("08-name");
        Click("UserNameInputPopup/Window/Ok");
        UntilShown(ServerQuestion);
        Step(10, 0.04);
        Save("09-confirm");
        Click(ServerQuestion + "/Body/Window/Ok");
        Until(() => IsInTown, "town");
        Step(40, 0.04);
        Save("10-town");
        Assert.Equal(("새벽별", "10,000", "100"), (Read(Town + "TopLeft/Status/Player/Name"), Read(Town + "TopCenter/Gold/Text"), Read(Town + "TopCenter/Gems/Text")));
        Assert.True(Shown("broot/HeroTraveller") != null);
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception || l.Level == LogLevel.Error && l.Text.Contains("There is no"));
    }
}
