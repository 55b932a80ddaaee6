using Larkfield.LocalWorld;

namespace Larkfield.Tests.Startup;

/// What stays when the player comes again: after a return to the title, and after the program was started anew.
public sealed class ReturnTests : StartTest
{
    const string Hero = "ServerScript/UI/Login/World/Hero", Enter = "ServerScript/UI/Login/World/Enter";

    static void EnterTownAsNew(string name)
    {
        GoToWorlds();
        Name(name);
        Click(ServerQuestion + "/Body/Window/Ok");
        Until(() => IsInTown, "town");
    }

    /// One click from the worlds into the town.
    static void EnterTown(string name)
    {
        UntilWorldIsChosen();
        Assert.Equal(name, Read(Hero));
        Click(Enter);
        Until(() => IsInTown, "town");
    }

    [Fact]
    public void Three_returns_to_the_title_leave_one_of_everything()
    {
        EnterTownAsNew("새벽별");
        var signIns = 0;
        for (var i = 0; i < 3; i++)
        {
            MainSceneItem.QuitApplication();
            Until(() => Shown("Patch").Alive(), "title");
            signIns += LogLines.Count(l => l.Text == "[HVCore] Already SignIn");
            LogLines.Clear();
            EnterTown("새벽별");
        }
        Assert.Equal(0, signIns);
        foreach (var type in (Type[])[typeof(SDKManager), typeof(HVGameObject), typeof(MainDataManager), typeof(MainDataProvider), typeof(KBattleScript), typeof(UICameraDisabler),
            typeof(LoadingIndicatorController), typeof(LoadingController), typeof(PopupManager), typeof(MainSceneItem)])
            Assert.True(1 == World.FindComponents<Component>(includeInactive: true).Count(type.IsInstanceOfType), type.Name);
        Assert.Equal(["TownSquare", "UI_Default_Town"], World.LoadedScenes.Select(s => s.Name));
        Assert.Single(World.FindComponents<Camera>(), c => c.Name == "UI Camera");
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }

    [Fact]
    public void The_second_start_is_one_click()
    {
        EnterTownAsNew("새벽별");
        StartProgram();
        LogLines.Clear();
        Scenes.Load("Patch");
        EnterTown("새벽별");
        Assert.DoesNotContain(LogLines, l => l.Text.StartsWith("[Download] "));
    }

    [Fact]
    public void Another_world_by_its_address_and_certificate()
    {
        using var other = new TestWorld(options => options with { ContentFolder = Path.Combine(Screens.BuiltContent.Root, "build", "content") });
        PlayIn(other.Server);
        EnterTownAsNew("달빛");
        Assert.Contains(other.Server.Progress.Use(p => p.Players.Select(x => x.Name).ToArray()), name => name == "달빛");
        Assert.Empty(Server.Progress.Use(p => p.Players));
    }
}
