using System.Diagnostics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Startup;

/// <summary>Base class for tests that go from the first scene into the game like a player. They use the built content,
/// a local server over real sockets and a simulated publisher. All saved data is kept in a folder of the test. Paths
/// refer to visible objects.</summary>
public abstract class StartTest : EngineTest
{
    protected const string Question = "Patch/Confirm", Detailed = "Patch/Confirm2", Alert = "Patch/Alert",
        ServerAlert = "ServerScript/Alert", ServerQuestion = "ServerScript/Confirm";

    readonly string savePath = VLAssetBundleManager.AssetBundleSavePath, baseUrl = VLAssetBundleManager.DefaultBaseURL;
    readonly byte[] certificate = Cert.connectCert;
    readonly bool draws;
    readonly NoonTime time = new();

    protected string Folder { get; } = Directory.CreateTempSubdirectory("larkfield-start-").FullName;
    protected TestWorld Outside { get; }
    protected LocalWorldServer Server => Outside.Server;
    protected TestSwitches Switches => Server.Switches;

    /// <summary>Changes the server information that the client receives.</summary>
    protected Action<rk.ServerInfo>? Announce;

    /// <summary>The interval at which a full game server admits players from its queue.</summary>
    protected virtual TimeSpan QueueStep => TimeSpan.FromSeconds(0.4);

    /// <summary>Changes the server's options. Called before the constructor of the derived class.</summary>
    protected virtual WorldOptions Change(WorldOptions options) => options;

    protected StartTest(bool draws = false)
    {
        Outside = new(options => Change(options with
        {
            ContentFolder = Path.Combine(BuiltContent.Root, "build", "content"),
            Time = time,
            ServerInfo = info => Announce?.Invoke(info),
            QueueLength = 3,
            QueueStep = QueueStep,
        }));
        this.draws = draws;
        if (draws)
        {
            SharedWindow.Resume();
            // draw only for screenshots; otherwise nearly all of the time would be spent on frames that nobody sees
            Renderer.Current!.IsPaused = true;
            Screen.Display = new(1920, 1080);
        }
        ChecksShow = true;
        StartProgram();
    }

    /// <summary>Restarts the program: everything that isn't stored in a file is lost.</summary>
    protected void StartProgram()
    {
        EndProgram();
        World.Reset();
        Clock.SetWallClock(() => time.GetUtcNow().ToLocalTime());
        KeyValueStore.Open(Path.Combine(Folder));
        Larkfield.Platform.DataFolder = Folder;
        VLAssetBundleManager.AssetBundleSavePath = Path.Combine(Folder, "content");
        PublisherSdk.Install(Path.Combine(Folder, "publisher"));
        ProgramContent.Open(Path.Combine(BuiltContent.Root, "build", "content"));
        PlayIn(Server);
    }

    protected static void PlayIn(LocalWorldServer world)
    {
        VLAssetBundleManager.DefaultBaseURL = world.ContentAddress;
        Cert.connectCert = File.ReadAllBytes(world.CertificateFile);
    }

    static void EndProgram()
    {
        StaticState.Reset(Moment.Exit);
        BuiltContent.Close();
        Log.ToConsole = true;
    }

    public override void Dispose()
    {
        base.Dispose();
        EndProgram();
        KeyValueStore.Open(null);
        (VLAssetBundleManager.AssetBundleSavePath, VLAssetBundleManager.DefaultBaseURL, Cert.connectCert) =
            (savePath, baseUrl, certificate);
        if (draws)
            SharedWindow.Pause();
        Screen.Display = null;
        Outside.Dispose();
        Directory.Delete(Folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    // --- Playing the game like a player: looking, waiting, clicking and typing

    protected static SceneObject? Shown(string path) => World.Find(path).OrNull();

    /// <summary>Returns the height of a widget's upper or lower edge on the screen.</summary>
    protected static float EdgeOf(string path, bool isUpper)
    {
        var widget = Shown(path)!.GetComponent<Widget>()!;
        return widget.Transform.ToWorld(isUpper ? widget.LocalBounds.Max : widget.LocalBounds.Min).Y;
    }

    /// <summary>Runs frames until a condition is true. Game time passes several times faster than real time, to shorten
    /// films and pauses. The game pauses while it waits for the server or for assets, so that it doesn't time out. Fails
    /// when `seconds` have passed both in the game and in reality: on a busy machine, few frames fit into a
    /// minute.</summary>
    protected static void Until(Func<bool> isSo, string what, double seconds = 60)
    {
        const double frame = 0.04;
        // The longest time to wait for a reply. If one takes longer, the test holds it back on purpose, so don't wait for
        // any others.
        var patience = TimeSpan.FromSeconds(3);
        var (since, played, waits) = (Stopwatch.GetTimestamp(), 0.0, true);
        for (; !isSo(); played += frame)
        {
            Assert.True(played < seconds || Stopwatch.GetElapsedTime(since).TotalSeconds < seconds,
                $"Still no {what}. On show: {string.Join(", ", World.LoadedScenes.Select(s => s.Name))}; {TextsOnShow()}");
            Step(1, frame);
            Thread.Sleep(4);
            waits = waits && SpinWait.SpinUntil(() => !Bundles.IsReading && !(Session.vsession?.OpenCalls > 0), patience);
        }
    }

    protected static void UntilShown(string path) => Until(() => Shown(path) != null, path);

    static string TextsOnShow()
        => string.Join(" | ", World.FindComponents<Label>().Where(l => l.text.Length > 1)
            .Select(l => l.text.ReplaceLineEndings(" ")).Take(40));

    protected static string Read(string path)
    {
        if (Shown(path) is { } o && o.GetComponentBelow<Label>() is { } label)
            return WeftText.StripSymbols(label.ShownText);
        throw new ArgumentException($"There is no text {path}; {TextsOnShow()}");
    }

    protected static void Click(string path)
    {
        UntilShown(path);
        Step(8, 0.04);   // wait for an opening animation
        UntilShown(path);   // The object may have been created anew during the animation, so wait for it again.
        CheckShow();
        var o = Shown(path)!;
        var box = o.GetComponent<BoxCollider>() is { } collider ? new Bounds(collider.center, collider.size)
            : Bounds.OfWidgets(o, o.Transform);
        var at = EventCamera.ToPixels(o.Transform.ToWorld(box.Center), o.Layer);
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Step();
        Input.Post(new(InputKind.PointerUp, at));
        Step(2);
    }

    /// <summary>Types Korean text like a Korean input method, which already shows a syllable while its letters are
    /// being typed.</summary>
    protected internal static void TypeHangul(string text)
    {
        foreach (var syllable in text)
        {
            Input.Post(new(InputKind.Composition, Text: syllable.ToString()));
            Step();
            Input.Post(new(InputKind.Composition, Text: ""));
            Input.Post(new(InputKind.Text, Text: syllable.ToString()));
            Step();
        }
    }

    protected static void PressBack() => Press(Key.Escape);

    protected static void Press(Key key)
    {
        Input.Post(new(InputKind.KeyDown, Key: key));
        Step();
        Input.Post(new(InputKind.KeyUp, Key: key));
        Step();
    }

    /// <summary>Installs the built content. This saves the time for downloading it in tests of other
    /// features.</summary>
    protected static void InstallContent() => BuiltContent.Install(VLAssetBundleManager.AssetBundleSavePath);

    /// <summary>Starts the game with a player who is already in the starting state `state`, like `./play --start STATE
    /// --open NAME`. Returns the player's id.</summary>
    protected long StartAs(string state = "fresh", string? open = null)
    {
        long userSeq = 0;
        InstallContent();
        QuickStart.Begin(pid => userSeq = StartingStates.Make(Server, state, pid), open);
        Until(() => !QuickStart.IsRunning || QuickStart.Fault != null, "game", seconds: 180);
        Assert.Null(QuickStart.Fault);
        return userSeq;
    }

    /// <summary>Loads the scene `first`, by default the title, and continues to the world selection. Accepts the terms
    /// and the download on the way.</summary>
    protected static void GoToWorlds(string first = "Patch")
    {
        Scenes.Load(first);
        Until(() => Shown("PublisherPages/TermsPage") != null || Shown(Detailed) != null
            || Shown("ServerScript/UI/Login/World") != null, "terms");
        if (Shown("PublisherPages/TermsPage") != null)
            Click("PublisherPages/TermsPage/Window/Agree");
        Until(() => Shown(Detailed) != null || Shown("ServerScript/UI/Login/World") != null, "download");
        if (Shown(Detailed) != null)
            Click(Detailed + "/Body/Window/Ok");
        UntilWorldIsChosen();
    }

    protected static void UntilWorldIsChosen()
        => Until(() => Shown("ServerScript/UI/Login/World/Hero") != null && Read("ServerScript/UI/Login/World/Hero") != "",
            "world");

    /// <summary>Enters a name for the new hero.</summary>
    protected static void Name(string name)
    {
        Click("ServerScript/UI/Login/World/Enter");
        UntilShown("UserNameInputPopup");
        Step(3);
        TypeHangul(name);
        Click("UserNameInputPopup/Window/Ok");
    }

    /// <summary>Chooses the hero that is selected at first. A new player can't continue without a hero.</summary>
    protected static void ChooseHero()
    {
        Click("Choice/Info/Begin");
        Click("NormalConfirmPopup/Body/Window/Ok");
    }

    /// <summary>Whether the player is in the lobby or the first town.</summary>
    protected static bool IsInTown
        => (Shown("UI_Default_Town") != null || KBattleScript.CurrentStageIdx == Larkfield.LocalWorld.Places.FirstTown)
            && Shown("MAINBATTLE") != null && !LoadingController.GetActiveLoadingController();

    /// <summary>Saves a screenshot to build/pictures.</summary>
    protected static void Save(string name)
    {
        var file = Path.Combine(BuiltContent.Root, "build", "pictures", $"start-{name}.png");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Assert.True(Screenshot.Save(file));
        CheckShow();
        if (ChecksShow && ShowCheck.FindHidden() is [_, ..] faults)
            Assert.Fail(string.Join('\n', faults));
    }
}
