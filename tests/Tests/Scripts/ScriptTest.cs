using System.Text;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Scripts;

/// <summary>Base class for tests of screens with scripts. The bundle "lua" contains the game's own scripts and those of
/// the test. It is verified and opened like a downloaded bundle.</summary>
public abstract class ScriptTest : ScreenTest
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-lua-").FullName;
    readonly string savePath = VLAssetBundleManager.AssetBundleSavePath;
    readonly Dictionary<string, string> scripts = Directory.GetFiles(Path.Combine(BuiltContent.Root, "content", "lua"), "*.lua")
        .ToDictionary(f => Path.GetFileNameWithoutExtension(f), File.ReadAllText);

    protected MainDataManager Hub { get; }

    protected ScriptTest()
    {
        TypeTable.Add(typeof(VLLua).Assembly);
        VLAssetBundleManager.AssetBundleSavePath = folder;
        Hub = new SceneObject("Hub").AddComponent<MainDataManager>();
        Publish();
        ForgetCompiled();
    }

    public override void Dispose()
    {
        base.Dispose();
        Close();
        VLAssetBundleManager.ResourceAssetBundleInfos.Clear();
        VLAssetBundleManager.AssetBundleSavePath = savePath;
        ForgetCompiled();
        Directory.Delete(folder, recursive: true);
        GC.SuppressFinalize(this);
    }

    void ForgetCompiled()
    {
        foreach (var name in scripts.Keys)
            VLLuaUtil.removeScriptText(name);
    }

    static void Close()
    {
        Bundles.Reset();
        VLAssetBundleManager.AssetBundles.Clear();
    }

    /// <summary>Adds or replaces a script. Objects that already run it keep the old version.</summary>
    protected void Script(string name, string text)
    {
        ChangeBundle(name, text);
        VLLuaUtil.removeScriptText(name);
    }

    /// <summary>Replaces a script in the bundle, but keeps the compiled version in the cache.</summary>
    protected void ChangeBundle(string name, string text)
    {
        scripts[name] = text;
        Publish();
    }

    /// <summary>Writes the bundle, and returns the path of its file.</summary>
    protected string Publish()
    {
        Close();
        var file = BundleFile.Write([],
            [.. scripts.Select(s => new BundledFile($"lua/{s.Key}.lua", "text", Encoding.UTF8.GetBytes(s.Value)))]);
        var hash = BundleFile.HashOf(file);
        File.WriteAllBytes(Path.Combine(folder, hash), file);
        VLAssetBundleManager.ResourceAssetBundleInfos["lua"] = new() { name = "lua", hash = hash, size = file.Length };
        return Path.Combine(folder, hash);
    }

    /// <summary>Creates a script object from source text.</summary>
    protected LuaScript Make(string text)
    {
        Script("Test", text);
        return VLLuaUtil.GetLuaScript("Test", "");
    }

    /// <summary>Shows an object with a label and a running script.</summary>
    protected VLLua Run(string text, string name = "Test")
    {
        Script(name, text);
        Show($"""<Layout name="Screen"><Label text="" /><VLLua action="Start" script_name="{name}" /></Layout>""");
        Step(30);
        return Get<VLLua>();
    }
}
