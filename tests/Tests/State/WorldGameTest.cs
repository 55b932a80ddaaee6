using System.Diagnostics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Base class for tests of the client with a local server and the game's own tables and layouts. Game time
/// stands still while the network is working, and advances only with `Step`.</summary>
public abstract class WorldGameTest : GameTest
{
    readonly int networkSleep = SocketManager.NETWORK_THREAD_SLEEP_MILLISEC;

    private protected readonly TestWorld Local = new(options => options with { ContentFolder = BuiltContent.Folder });
    protected long UserSeq { get; private set; }

    static MainDataManager Hub => MainDataManager.instance!;

    protected override string[] Layouts =>
    [
        """<Scene name="Patch"><Object name="Title"><QuietTitle /></Object></Scene>""",
        """<Scene name="TownSquare"><Object name="Main Camera"><Camera /></Object></Scene>""",
    ];

    protected static bool IsAtTitle => World.ActiveScene.Name == "Patch";

    protected WorldGameTest()
    {
        Session.vsession = null;
        Cert.connectCert = File.ReadAllBytes(Local.Server.CertificateFile);
        SocketManager.NETWORK_THREAD_SLEEP_MILLISEC = 1;
        UserSeq = Local.CreatePlayer();
        Change(player =>
        {
            player.Heroes[0].IsLeader = true;
            // the lobby loads faster than a town with NPCs
            player.Get<BattleState>().LastOpenField = Local.Server.Places.Lobby;
        });
    }

    public override void Dispose()
    {
        base.Dispose();
        SocketManager.NETWORK_THREAD_SLEEP_MILLISEC = networkSleep;
        Local.Dispose();
    }

    /// <summary>Runs frames until a condition is true.</summary>
    protected static void Until(Func<bool> done, string what = "It")
    {
        var since = Stopwatch.StartNew();
        while (!done())
        {
            Assert.True(since.Elapsed < Patience.Limit, $"{what} didn't happen");
            Step(1, 0.0001);
            Thread.Sleep(1);
        }
    }

    /// <summary>Connects to the test's server, signs the player in and enters the lobby.</summary>
    protected void SignIn()
    {
        TestTables.UseContent();
        // Otherwise, loading the first field would destroy the tables.
        MainDataProvider.instance!.Object.GetOrAddComponent<DontDestroyObject>();
        var (host, port) = (Local.Server.ProxyAddress.Split(':')[0], Local.Server.Proxy.Port);
        var isThere = false;
        Hub.Connect(host, port, (ok, error) =>
        {
            Assert.True(ok, error);
            Hub.load(() => RC.user.cipher_login(Session.vsession!, UserSeq, "", 1, "tester", "", "", (reply, refusal) =>
            {
                Assert.Null(refusal);
                Session.vsession!.userInfo = reply.info;
                MainDataManager.unitMgr!.loadUnitList(() => Hub.loadUser(() =>
                {
                    Hub.IsLoadedUIDefault = true;
                    MainDataManager.userInfoMgr!.EnterFirst(false, () => isThere = true, true);
                }));
            }));
        });
        Until(() => isThere && !LoadingController.isLoadingStatus(), "The login");
        Step(30);
    }

    /// <summary>Changes the player's data on the server.</summary>
    protected void Change(Action<Player> change) => Local.Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    protected void Push(Push push) => Local.Server.Push(push, UserSeq);
}

/// <summary>A title scene that clears the session like the real one, but does nothing else.</summary>
public sealed class QuietTitle : PatchScript
{
    protected override void OnStarted() { }
    protected override void OnUpdate() { }
    protected override void OnFocus(bool hasFocus) { }
}
