using Larkfield.Tests.State;
using Larkfield.Tests.StaticData;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Screens;

/// <summary>Base class of tests that run the game with its real scenes and a simulated server session. Click, read and
/// press keys as in `ScreenTest`. The paths of objects begin at the root objects of the scenes.</summary>
public abstract class GameTest : ScreenTest
{
    readonly Dictionary<string, LayoutFile> scenes = [];

    /// <summary>The simulated server session, in which the player is already signed in.</summary>
    private protected readonly TestSession Server = new() { userInfo = new() { USER_SEQ = 1, USER_NAME = "종달새" } };

    /// <summary>Additional popups and scenes for the test.</summary>
    protected virtual string[] Layouts => [];

    protected GameTest()
    {
        ProgramContent.DefineNames();
        (Font.Default, Atlas.Default) = BuiltContent.Look();
        ChecksShow = true;
        UI.Destroy();
        World.Find("UI Camera").Destroy();
        StaticState.Reset(Moment.Exit);
        KeyValueStore.Open(null);
        VLAssetBundleManager.ResourceAssetBundleInfos.Clear();
        // The test's own layouts come last, so that they replace those of the content.
        foreach (var name in (string[])["menu", "scenes_ui", "scenes", "prefabs"])
            VLAssetBundleManager.AssetBundles[name] = new(new Bundle(name, FilesOf(name), Elsewhere));
        VLAssetBundleManager.AssetBundles["lua"] = new(new Bundle("lua", ContentLayouts.Scripts, Elsewhere));
        BuiltContent.OpenUnits();
        Scenes.Source = name => scenes.TryGetValue(name, out var file) ? LayoutBuilder.BuildScene(file, this) : null;
        Session.vsession = Server;
        StartGame();
    }

    object? Elsewhere(Type type, string name) => type == typeof(SceneObject) ? FindTemplate(name) : FindAsset(type, name);

    IEnumerable<BundledFile> FilesOf(string folder)
    {
        var own = folder == "prefabs" ? Layouts.Select(text => new ContentLayouts.Source("test.xml", text)) : [];
        foreach (var source in ContentLayouts.In(folder).Concat(own))
            if (source.File.IsScene)
                scenes[source.File.Name] = source.File;
            else
                yield return source.Bundled;
    }

    /// <summary>Creates the objects that exist after the game has started. In the real game, the login scene does
    /// this.</summary>
    protected void StartGame()
    {
        new SceneObject("Hub").AddComponent<MainDataManager>();
        World.Keep(World.Find("Hub")!);
        foreach (var (layout, name) in ((string, string)[])[("UICamera", "UI Camera"),
            ("PersistentUI", "UI Root (DontDestroy)"), ("LoadingIndicator", "LoadingIndicator")])
            Template(layout).Instantiate(prepare: o => o.Name = name);
        Step();
    }

    /// <summary>Destroys the game's objects and resets its static state, as the title screen does when it
    /// opens.</summary>
    protected static void ReturnToTitle()
    {
        foreach (var kept in World.FindComponents<DontDestroyObject>(includeInactive: true))
            if (!kept.GetComponent<UICameraDisabler>().Alive() && !kept.GetComponent<LoadingIndicatorController>().Alive())
                kept.DestoryThis();
        MainDataManager.instance.OrNull()?.Object.Destroy();
        StaticState.Reset(Moment.Title);
    }

    public override void Dispose()
    {
        base.Dispose();
        TestTables.Forget();
        VLAssetBundleManager.AssetBundles.Clear();
        VLAssetBundleManager.ResourceStreamFileInfo.Clear();
    }

    protected static void PressBack()
    {
        Input.Post(new(InputKind.KeyDown, Key: Key.Escape));
        Step();
        Input.Post(new(InputKind.KeyUp, Key: Key.Escape));
        Step();
    }
}
