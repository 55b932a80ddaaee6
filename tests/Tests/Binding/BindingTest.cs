using System.Text;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Binding;

/// <summary>
/// For tests of what layouts show of the game's data. Layouts may use the game's components; slot templates and state
/// managers are the test's own.
/// <code><![CDATA[
///     Slots("""<Layout name="Row"><DataMapper />…</Layout>""");
///     Manage(new Shop());
/// ]]></code>
/// </summary>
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

    /// <summary>Templates for the slots of lists, as XML. Once a test.</summary>
    protected void Slots(params string[] layouts)
    {
        var files = layouts.Select(xml => new BundledFile(new LayoutFile("slot.xml", xml).Name + ".xml", "layout",
            Encoding.UTF8.GetBytes(xml))).ToArray();
        VLAssetBundleManager.AssetBundles[Templates] = new(new Bundle(Templates, files,
            (type, name) => type == typeof(SceneObject) ? FindTemplate(name) : FindAsset(type, name)));
    }

    /// <summary>Small tables of the static data: Tables("SETTING: SETTING_KEY,SETTING_VALUE; A,1").</summary>
    protected void Tables(params string[] tables)
    {
        folder ??= Directory.CreateTempSubdirectory("larkfield-binding-");
        new SceneObject("Tables").AddComponent<MainDataProvider>();
        StaticData.StaticDataTest.LoadInto(folder.FullName, tables);
    }

    /// <summary>The game's popups, for screens that open some, with those of the test. In place of `Slots`.</summary>
    protected void Popups(params string[] layouts)
    {
        var folder = Path.Combine(Screens.BuiltContent.Root, "content", Templates);
        var files = ((string[])["popup", "Heroes", "Items"])
            .SelectMany(sub => Directory.EnumerateFiles(Path.Combine(folder, sub), "*.xml"));
        Slots([.. files.Select(File.ReadAllText), .. layouts]);
        Template("PersistentUI").Instantiate();
        Step();
    }

    /// <summary>What toasts tell the player.</summary>
    protected static IEnumerable<string> Toasts
        => PopupManager.listToast.Where(t => t.Alive()).Select(t => t.GetComponent<ToastAlertMsg>()!.MsgLabel!.text);

    protected static T Manage<T>(T manager) where T : DataManager
    {
        MainDataManager.DataManagers[typeof(T).Name] = manager;
        return manager;
    }

    /// <summary>What the labels below an object say, in their order.</summary>
    protected static string Texts(SceneObject o) => string.Join("|", o.GetComponentsBelow<Label>().Select(l => l.text));
}
