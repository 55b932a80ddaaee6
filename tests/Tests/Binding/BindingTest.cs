using System.Text;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Binding;

/// <summary>Base class for tests of layouts that show game data. Layouts can use all of the game's components;
/// templates for list slots and data managers are provided by the test.
/// <code><![CDATA[
///     Slots("""<Layout name="Row"><DataMapper />…</Layout>""");
///     Manage(new Shop());
/// ]]></code>
///</summary>
public abstract class BindingTest : ScreenTest
{
    const string Templates = "prefabs";
    DirectoryInfo? folder;

    protected BindingTest()
    {
        ProgramContent.DefineNames();
        MainDataManager.instance = null;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Step();
    }

    public override void Dispose()
    {
        VLAssetBundleManager.AssetBundles.Remove(Templates);
        base.Dispose();
        folder?.Delete(recursive: true);
        MainDataManager.instance = null;
        GC.SuppressFinalize(this);
    }

    /// <summary>Sets the templates for list slots, as XML. Can be called only once per test.</summary>
    protected void Slots(params string[] layouts)
    {
        var files = layouts.Select(xml => new BundledFile(new LayoutFile("slot.xml", xml).Name + ".xml", "layout",
            Encoding.UTF8.GetBytes(xml))).ToArray();
        VLAssetBundleManager.AssetBundles[Templates] = new(new Bundle(Templates, files,
            (type, name) => type == typeof(SceneObject) ? FindTemplate(name) : FindAsset(type, name)));
    }

    /// <summary>Fills tables of the game's static data. Each text consists of a table's name, its columns and its rows,
    /// such as Tables("SETTING: SETTING_KEY,SETTING_VALUE; A,1").</summary>
    protected void Tables(params string[] tables)
    {
        folder ??= Directory.CreateTempSubdirectory("larkfield-binding-");
        new SceneObject("Tables").AddComponent<MainDataProvider>();
        StaticData.StaticDataTest.LoadInto(folder.FullName, tables);
    }

    /// <summary>Makes the game's popups available, together with the test's own layouts. Use this instead of `Slots`
    /// for screens that open popups.</summary>
    protected void Popups(params string[] layouts)
    {
        var folder = Path.Combine(Screens.BuiltContent.Root, "content", Templates);
        var files = ((string[])["popup", "Heroes", "Items"])
            .SelectMany(sub => Directory.EnumerateFiles(Path.Combine(folder, sub), "*.xml"));
        Slots([.. files.Select(File.ReadAllText), .. layouts]);
        Template("PersistentUI").Instantiate();
        Step();
    }

    /// <summary>The texts of the toasts that are currently shown.</summary>
    protected static IEnumerable<string> Toasts
        => PopupManager.listToast.Where(t => t.Alive()).Select(t => t.GetComponent<ToastAlertMsg>()!.MsgLabel!.text);

    protected static T Manage<T>(T manager) where T : DataManager
    {
        MainDataManager.DataManagers[typeof(T).Name] = manager;
        return manager;
    }

    /// <summary>Returns the texts of all labels below an object, in their order.</summary>
    protected static string Texts(SceneObject o) => string.Join("|", o.GetComponentsBelow<Label>().Select(l => l.text));
}
