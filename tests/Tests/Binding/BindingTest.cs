using System.Text;
using Larkfield.Tests.StaticData;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Binding;

/// For tests of what layouts show of the game's data. Layouts may use the game's components; slot templates and state managers are
/// the test's own.
///
///     Slots("""<Layout name="Row"><DataMapper />…</Layout>""");
///     Manage(new Shop());
public abstract class BindingTest : ScreenTest
{
    const string Templates = "prefabs";
    readonly List<string> slots = [];

    protected BindingTest()
    {
        TypeTable.Add(typeof(DataMapper).Assembly);
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Step();
    }

    public override void Dispose()
    {
        if (VLAssetBundleManager.AssetBundles.Remove(Templates, out var bundle))
            foreach (var name in slots)
                bundle.assetBundle.Load<SceneObject>(name).Destroy();   // the last one is kept for lists
        MainDataManager.Clear();
        Session.vsession = null;
        TestTables.Forget();
        MenuChangeChecker.ClearChecker();
        PopupManager.Clear(true);
        DontDestroyObject.objectRegistered.Clear();
        base.Dispose();
        MainDataManager.instance = null;
        GC.SuppressFinalize(this);
    }

    /// Templates for the slots of lists, as XML. Once a test.
    protected void Slots(params string[] layouts)
    {
        var files = layouts.Select(xml => new BundledFile(new LayoutFile("slot.xml", xml).Name + ".xml", "layout", Encoding.UTF8.GetBytes(xml))).ToArray();
        slots.AddRange(files.Select(f => Path.GetFileNameWithoutExtension(f.Path)));
        VLAssetBundleManager.AssetBundles[Templates] = new(new Bundle(Templates, files,
            (type, name) => type == typeof(SceneObject) ? FindTemplate(name) : FindAsset(type, name)));
    }

    /// The game's popups, for screens that open some, with those of the test. In place of `Slots`.
    protected void Popups(params string[] layouts)
    {
        var folder = Path.Combine(Screens.BuiltContent.Root, "content", Templates, "popup");
        Slots([.. Directory.EnumerateFiles(folder, "*.xml").Select(File.ReadAllText), .. layouts]);
        Template("PersistentUI").Instantiate();
        Step();
    }

    /// What toasts tell the player.
    protected static IEnumerable<string> Toasts => PopupManager.listToast.Where(t => t.Alive()).Select(t => t.GetComponent<ToastAlertMsg>()!.MsgLabel!.text);

    protected static T Manage<T>(T manager) where T : DataManager
    {
        MainDataManager.DataManagers[typeof(T).Name] = manager;
        return manager;
    }

    /// What the labels below an object say, in their order.
    protected static string Texts(SceneObject o) => string.Join("|", o.GetComponentsBelow<Label>().Select(l => l.text));
}
