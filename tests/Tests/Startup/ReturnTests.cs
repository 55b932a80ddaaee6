using System.Runtime.CompilerServices;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Startup;

/// <summary>Tests what is kept after a return to the title, and after a restart of the program.</summary>
public sealed class ReturnTests : StartTest
{
    const string Hero = "ServerScript/UI/Login/World/Hero", Enter = "ServerScript/UI/Login/World/Enter";

    static void EnterTownAsNew(string name)
    {
        GoToWorlds();
        Name(name);
        Click(ServerQuestion + "/Body/Window/Ok");
        ChooseHero();
        Until(() => IsInTown, "town");
    }

    // Enters the town from the world selection with a single click.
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
        Assert.True(KBattleScript.getSelectedUnit().Alive());
        var first = Census();
        for (var i = 0; i < 3; i++)
        {
            MainSceneItem.QuitApplication();
            UntilShown("Patch");
            EnterTown("새벽별");
            Assert.Equal(first, Census());
        }
        foreach (var type in (Type[])[typeof(SDKManager), typeof(HVGameObject), typeof(MainDataManager),
            typeof(MainDataProvider), typeof(KBattleScript), typeof(UICameraDisabler),
            typeof(LoadingIndicatorController), typeof(LoadingController), typeof(PopupManager), typeof(MainSceneItem)])
            Assert.True(1 == World.FindComponents<Component>(includeInactive: true).Count(type.IsInstanceOfType), type.Name);
        Assert.Equal(["TownSquare", "UI_Default_Battle"], World.LoadedScenes.Select(s => s.Name));
        Assert.Single(World.FindComponents<Camera>(), c => c.Name == "UI Camera");
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }

    [Fact]
    public void Nothing_holds_a_session_that_has_ended()
    {
        StartAs("fresh");
        var sessions = new List<(string Name, WeakReference Part)[]>();
        for (var i = 0; i < 3; i++)
        {
            sessions.Add(WatchSession());
            MainSceneItem.QuitApplication();
            UntilShown("Patch");
            EnterTown(StartingStates.PlayerName);
        }
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        // Caches may still hold objects of the first or last session. All objects of the middle one must be gone.
        Assert.Empty(sessions[1].Where(watched => watched.Part.IsAlive).Select(watched => watched.Name));
    }

    // Must not be inlined, because references on the caller's stack could keep the objects alive.
    [MethodImpl(MethodImplOptions.NoInlining)]
    static (string, WeakReference)[] WatchSession()
    {
        object[] parts = [MainDataManager.instance!, MainDataProvider.instance!, Session.vsession!, KBattleScript.s_instance!,
            KBattleScript.getSelectedUnit()!, Shown("UI_Default_Town")!];
        return [.. parts.Select(part => (part.GetType().Name, new WeakReference(part)))];
    }

    // Lists the root objects and counts the components of each type, to show what is left of a session.
    static string[] Census()
    {
        Step(30, 0.04);
        var all = World.FindComponents<Component>(includeInactive: true);
        return [.. all.Select(c => c.GetType().Name)
            .Concat(all.Select(c => c.Object).Where(o => o.Parent == null).Distinct().Select(o => "/" + o.Name))
            .CountBy(name => name).Select(n => $"{n.Key} {n.Value}").Order()];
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

    // During maintenance, the client checks the whitelist before the sign-in, so it must still know the account code.
    [Fact]
    public void A_player_who_comes_again_during_maintenance_has_an_account_code()
    {
        GoToWorlds();
        var code = SDKManager.GetPID();
        StartProgram();
        Announce = info => (info.NOTIFY_YN, info.NOTIFY_MESSAGE) = ("y", "점검");
        Scenes.Load("Patch");
        UntilShown(Detailed);
        Assert.Equal($"[ 계정 코드 : {code} ]", Read(Detailed + "/Body/Window/Sub"));
    }

    [Fact]
    public void Another_world_by_its_address_and_certificate()
    {
        using var other = new TestWorld(
            options => options with { ContentFolder = Path.Combine(Screens.BuiltContent.Root, "build", "content") });
        PlayIn(other.Server);
        EnterTownAsNew("달빛");
        Assert.Contains(other.Server.Store.Use(tx => tx.All<LocalWorld.Player>().ToList()), player => player.Name == "달빛");
        Assert.Empty(Server.Store.Use(tx => tx.All<LocalWorld.Player>().ToList()));
    }
}
