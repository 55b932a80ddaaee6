using System.IO.Compression;
using System.Text.Json.Nodes;
using Larkfield.ContentBuilder;
using Larkfield.LocalWorld;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Assets;

/// <summary>Tests how the built content reaches the player: from a real server to the client's folder and onto the
/// screen.</summary>
public sealed class ContentRoadTests : EngineTest
{
    readonly string root = Directory.CreateTempSubdirectory("road").FullName;
    readonly TestWorld server;
    readonly Screen screen = new();
    readonly Host host;

    LocalWorldServer world => server.Server;
    string Folder => Path.Combine(root, "client", "content");

    sealed class Host : Component;

    sealed class Screen : IDownloadView
    {
        public readonly List<string> Numbers = [];
        public float FileProgress, TotalProgress;
        public long TotalDownloadedSize { get; set; }
        public void ShowFileNumber(string text) => Numbers.Add(text);
        public void ShowFileProgress(float value) => FileProgress = value;
        public void ShowTotalProgress(float value, string text) => TotalProgress = value;
    }

    public ContentRoadTests()
    {
        Bundles.Reset();
        VLAssetBundleManager.AssetBundles.Clear();
        VLAssetBundleManager.commitHash = "";
        TypeTable.Add(typeof(ProgramVersion).Assembly);
        Write("content.xml", """<Content version="1.0" builtIn="pieces" />""");
        Write("pieces/Box.xml", """<Layout name="Box" />""");
        Write("scenes/A.xml", """<Scene name="A"><Object name="InA" use="Slot" /></Scene>""");
        foreach (var scene in "BCD")
            Write($"scenes/{scene}.xml", $"""<Scene name="{scene}"><Object name="In{scene}" /></Scene>""");
        Write("scenes_ui/UI_Default.xml", """<Scene name="UI_Default"><Object name="Main" /></Scene>""");
        Write("prefabs/slots/Slot.xml", """<Layout name="Slot"><Object name="Box" use="Box" at="5 0" /></Layout>""");
        Write("stream/intro.bin", "moving pictures");
        Write("stream/unitui.db", "a table");
        Write("lua/Long.lua", string.Concat(Enumerable.Range(0, 4000).Select(i => $"print({i})\n")));
        Assert.Empty(new ContentBuild(Path.Combine(root, "content"), Path.Combine(root, "build"), root).Run());

        server = new(options => options with { ContentFolder = Path.Combine(root, "build") });
        VLAssetBundleManager.DefaultBaseURL = world.ContentAddress;
        VLAssetBundleManager.AssetBundleSavePath = Folder;
        ProgramVersion.Forget();
        Bundles.OpenBuiltIn(Path.Combine(root, "build", ContentBuild.BuiltInFile));
        host = new SceneObject("Host").AddComponent<Host>();
    }

    public override void Dispose()
    {
        server.Dispose();
        base.Dispose();
        Bundles.Reset();
        VLAssetBundleManager.AssetBundles.Clear();
        Directory.Delete(root, true);
    }

    void Write(string path, string text)
    {
        path = Path.Combine(root, "content", path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    void Initialize(string? manifestUrl = null)
    {
        var called = 0;
        VLAssetBundleManager.Initialize(host, manifestUrl, () => called++);
        StepUntil(() => called > 0);
        Assert.Equal(1, called);
    }

    int Download(int? firstCount = null)
    {
        var files = VLAssetBundleManager.DownloadAssetBundleInfo();
        VLAssetBundleManager.InitCodeDownload();
        var run = host.StartRoutine(VLAssetBundleManager.DownloadAssetBundlesUseMotiveWebRequest(screen, files,
            firstCount ?? files.Count, 1000));
        StepUntil(() => !run.IsRunning);
        return VLAssetBundleManager.GetCodeDownload();
    }

    static string Hash(string bundle) => VLAssetBundleManager.ResourceAssetBundleInfos[bundle].hash!;

    [Fact]
    public void An_empty_folder_fills_and_the_next_start_fetches_nothing()
    {
        Initialize();
        var files = VLAssetBundleManager.DownloadAssetBundleInfo();
        Assert.Equal(["intro.bin", "lua", "prefabs", "scenes", "scenes_ui", "unitui.db"], files.Select(f => f.name));
        Directory.CreateDirectory(Path.Combine(Folder, "sub"));
        File.WriteAllText(Path.Combine(Folder, "stale"), "from an earlier version");
        Assert.Equal(0, Download());
        Assert.Equal(6, VLAssetBundleManager.GetCountDownload());
        Assert.Equal(["1 / 6", "6 / 6"], [screen.Numbers[0], screen.Numbers[5]]);
        Assert.Equal(files.Sum(f => f.size), screen.TotalDownloadedSize);
        Assert.All(files,
            f => Assert.True(VLAssetBundleManager.CheckFile(Path.Combine(Folder, f.hash + (f.isStreaming ? f.ext : "")),
                f.hash!, true)));
        Assert.Equal(7, Directory.GetFiles(Folder).Length);   // the six assets and the manifest

        world.Dispose();
        Initialize();
        Assert.True(VLAssetBundleManager.IsInitialized());
        Assert.Empty(VLAssetBundleManager.DownloadAssetBundleInfo());
        Assert.EndsWith(".db", VLAssetBundleManager.GetAssetBundleStreamingPath("unitui.db"));
    }

    [Fact]
    public void After_a_broken_download_only_the_missing_files_are_fetched()
    {
        Initialize();
        var path = $"/content/ab/android/{ServerInfoConfController.ClientVersion}/{Hash("prefabs")}";
        world.Switches.Next(new() { Method = path + ".pack", ErrorCode = 404 });
        world.Switches.Next(new() { Method = path, Body = "something else" });
        Assert.Equal(-10, Download());
        Assert.Equal(2, VLAssetBundleManager.GetCountDownload());
        Assert.False(File.Exists(Path.Combine(Folder, Hash("prefabs"))));
        Assert.Equal(["prefabs", "scenes", "scenes_ui", "unitui.db"],
            VLAssetBundleManager.DownloadAssetBundleInfo().Select(f => f.name));

        world.Switches.Next(new() { Method = path + ".pack", ErrorCode = 500 });
        Assert.Equal(10500, Download(6));

        var done = screen.TotalDownloadedSize;
        screen.Numbers.Clear();
        Assert.Equal(0, Download(6));
        Assert.Equal("3 / 6", screen.Numbers[0]);
        Assert.True(screen.TotalDownloadedSize > done && done > 0);
        Assert.Empty(Directory.GetFiles(Folder, "*.part"));
    }

    [Theory]
    [InlineData("../../outside", ".pack", "a")]
    [InlineData("HASH", "/../../outside", "a")]
    [InlineData("HASH", ".db/../../../outside", "a")]
    [InlineData("HASH", "", "a")]
    [InlineData("", ".db", "a")]
    [InlineData("HASH", ".db", "")]
    public void A_hostile_manifest_counts_as_unreadable(string hash, string ext, string name)
    {
        hash = hash.Replace("HASH", new string('a', 64));
        world.Switches.Next(new()
        {
            Method = "/content/manifest/evil.txt",
            Body = $$"""{"introFileInfo":{"name":"i","hash":"{{new string('b', 64)}}","ext":".mp4","size":5},"filesInfos":[{"name":"f","hash":"{{new string('c', 64)}}","size":5}],"streamFileInfos":[{"name":"{{name}}","hash":"{{hash}}","ext":"{{ext}}","size":5}]}""",
        });
        Initialize(world.ContentAddress + "/manifest/evil.txt");
        Assert.False(VLAssetBundleManager.IsInitialized());
        Assert.Empty(Directory.GetFiles(Folder));
        Assert.Empty(VLAssetBundleManager.DownloadAssetBundleInfo());
    }

    // Serves a changed manifest under its usual name, as a server might do.
    void ServeChangedManifest(Action<JsonNode> change)
    {
        var manifest = JsonNode.Parse(File.ReadAllText(Directory.GetFiles(Path.Combine(root, "build", "manifest")).Single()))!;
        change(manifest);
        world.Switches.Next(new() { Body = manifest.ToJsonString() });
    }

    static JsonNode Bundle(JsonNode manifest, string name)
        => manifest["filesInfos"]!.AsArray().First(b => (string?)b!["name"] == name)!;

    static void Depend(JsonNode manifest, string bundle, string on)
        => Bundle(manifest, bundle)["dependenciesInfos"] = new JsonArray(new JsonObject { ["name"] = on });

    const int Unusable = -1;

    static readonly Dictionary<string, (Action<JsonNode> Change, int Code)> BadManifests = new()
    {
        ["a dead base address"] = (manifest => manifest["baseurl"] = "http://127.0.0.1:1/content", VLPluginManager.NO_ANSWER),
        ["a circle of dependencies"] = (manifest =>
        {
            Depend(manifest, "scenes", on: "prefabs");
            Depend(manifest, "prefabs", on: "scenes");
        }, Unusable),
        ["sizes whose sum overflows"] = (manifest => Bundle(manifest, "lua")["size"] = long.MaxValue, Unusable),
        ["the right hash with too large a size"] = (manifest => Bundle(manifest, "lua")["size"] = 1_000_000, -10),
        ["the right hash with too small a size"] = (manifest => Bundle(manifest, "lua")["size"] = 10, VLPluginManager.TOO_LARGE),
    };

    public static TheoryData<string> Faults => [.. BadManifests.Keys];

    [Theory]
    [MemberData(nameof(Faults))]
    public void A_bad_manifest_fails_and_is_gone_at_the_next_start(string fault)
    {
        ServeChangedManifest(BadManifests[fault].Change);
        Initialize();
        Assert.Equal(BadManifests[fault].Code, VLAssetBundleManager.IsInitialized() ? Download() : Unusable);

        Initialize();
        Assert.Equal(0, Download());
        Assert.True(VLAssetBundleManager.LoadAssetBundle("scenes", false));
    }

    [Fact]
    public void A_packed_file_is_not_unpacked_beyond_its_size()
    {
        Initialize();
        using (var bomb = new BrotliStream(File.Create(Path.Combine(root, "build", "ab", Hash("lua") + ".pack")),
            CompressionLevel.Fastest))
            bomb.Write(new byte[64 << 20]);
        var size = VLAssetBundleManager.ResourceAssetBundleInfos["lua"].size;
        var download = new NativeDownloadURL($"{world.ContentAddress}/ab/android/1.0.0/{Hash("lua")}",
            Path.Combine(Folder, "lua"), size);
        StepUntil(() => download.isDone);
        Assert.InRange(download.receivedBytes, 0, size);
        Assert.Equal(VLPluginManager.TOO_LARGE, Download());
        Assert.Empty(Directory.GetFiles(Folder, "*.part"));
    }

    // A broken gateway can send such a manifest. If the client saved it, it would never ask for the real one again.
    [Theory]
    [InlineData("{}")]
    [InlineData("null")]
    [InlineData("""{"filesInfos":[null]}""")]
    public void A_manifest_that_names_nothing_is_not_kept(string body)
    {
        world.Switches.Next(new() { Body = body });
        Initialize();
        Assert.False(VLAssetBundleManager.IsInitialized());
        Initialize();
        Assert.True(VLAssetBundleManager.IsInitialized());
    }

    [Theory]
    [InlineData("/manifest/")]
    [InlineData("/manifest/..")]
    [InlineData("/manifest/a?b=..\\..\\c")]
    [InlineData("/manifest/gone.txt")]
    public void A_manifest_address_without_a_plain_name_or_an_answer_gives_none(string path)
    {
        Initialize(world.ContentAddress + path);
        Assert.False(VLAssetBundleManager.IsInitialized());
        Assert.Empty(Directory.GetFiles(Folder));
        Initialize();
        Assert.True(VLAssetBundleManager.IsInitialized());
    }

    [Fact]
    public void Templates_and_scenes_come_out_of_their_bundles()
    {
        Assert.Null(VLAssetManager.Load<SceneObject>(VLAssetManager.SLOT, "Slot"));
        Assert.True(VLAssetManager.LoadAsync<SceneObject>(VLAssetManager.SLOT, "Slot").isDone);
        Initialize();
        // the bundle that contains the slots hasn't been downloaded yet
        Assert.Null(VLAssetManager.Load<SceneObject>(VLAssetManager.SLOT, "Slot"));
        Assert.Equal(0, Download());

        var parent = new SceneObject("Parent");
        parent.Transform.LocalPosition = new(100, 0, 0);
        var slot = VLAssetManager.InstantiateLLToParentLocalPos<SceneObject>(VLAssetManager.SLOT, "Slot", parent.Transform,
            new(1, 2, 0), false)!;
        Assert.Equal((new(101, 2, 0), false), (slot.Transform.Position, slot.ActiveSelf));
        Assert.Null(VLAssetManager.LoadAsync<SceneObject>(VLAssetManager.PREFAB, "Slot").asset);
        Assert.Equal(["Long"], VLAssetBundleManager.GetAllAssetNames("lua")!);
        VLAssetManager.Load<SceneObject>(VLAssetManager.MENU, "Nothing");
        VLAssetManager.Load<SceneObject>(VLAssetManager.SLOT, "Nothing");
        VLAssetManager.LoadAsync<SceneObject>(VLAssetManager.SLOT, "Nothing");
        Assert.Single(Errors, e => e == "There is no asset with name \"Nothing\" in prefabs");

        Load("A", "B", "D");
        Assert.Equal(["A", "B", "D"], LoadedNames);
        var (a, b) = (World.Find("InA"), World.Find("InB"));
        Load("A", "B", "C");
        Assert.Equal(["A", "B", "C"], LoadedNames);
        Assert.True(a.Alive() && b.Alive() && !World.Find("InD").Alive());
        Assert.Equal("A", World.ActiveScene.Name);

        var heard = 0;
        VLSceneManager.addOnSceneLoadDone(() => heard++);
        VLSceneManager.addOnSceneLoadDone(() => heard += 100);
        VLSceneManager.LoadSceneOnDoneEvent("UI_Default", LoadSceneMode.Single);
        Step(3);
        VLSceneManager.LoadSceneOnDoneEvent("D", LoadSceneMode.Additive);
        Step(3);
        Assert.Equal(1, heard);
        Assert.Equal(["UI_Default", "D"], LoadedNames);
        VLSceneManager.Clear();

        static void Load(string main, params string[] others)
        {
            var load = VLSceneManager.LoadScenesAsync2(main, others, null);
            StepUntil(() => !load.IsRunning);
        }
    }

    [Fact]
    public void A_main_scene_is_loaded_once_and_a_loader_puts_its_template_in_the_place_of_its_children()
    {
        Initialize();
        Download();
        var load = VLSceneManager.LoadScenesAsync("A", ["B"], null);
        StepUntil(() => !load.IsRunning);
        Assert.Equal(["A", "B"], LoadedNames);
        Assert.False(VLSceneManager.LoadScenesAsync("A", ["C"], null).IsRunning);

        var loaders = new[] { 6, 12, -1 }.Select(kind =>
        {
            var loader = new SceneObject("Old", new SceneObject("Place")).Parent!.AddComponent<VLPrefabLoader>();
            (loader.prefabName, loader.selectPT) = ("Slot", (VLPrefabLoader.prefabType)kind);
            return loader;
        }).ToList();
        Step();
        Assert.Equal(["A", "B"], LoadedNames);
        Assert.Equal("Slot", Assert.Single(loaders.SelectMany(loader => loader.Object.Children)).Name);
        Assert.Equal(2, Errors.Count(e => e == "No Prefab : Slot"));
        VLSceneManager.Clear();
    }

    static IEnumerable<string> LoadedNames => World.LoadedScenes.Select(s => s.Name);

    [Fact]
    public void A_damaged_script_bundle_is_fetched_again()
    {
        Initialize();
        Download();
        Assert.Empty(VLAssetBundleManager.DownloadAssetBundleInfo());
        Damage();
        Assert.Equal("lua", Assert.Single(VLAssetBundleManager.DownloadAssetBundleInfo()).name);
        Download();
        Damage();
        Assert.Null(VLAssetManager.Load<TextAsset>(VLAssetManager.LUA, "Long"));
        Assert.Equal("lua", Assert.Single(VLAssetBundleManager.DownloadAssetBundleInfo()).name);

        void Damage()
        {
            var path = Path.Combine(Folder, Hash("lua"));
            File.WriteAllBytes(path, new byte[new FileInfo(path).Length]);
        }
    }
}
