using System.Text;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Scripts;

/// <summary>Screens with scripts. The bundle "lua" holds the game's own scripts and those that a test writes; it is
/// checked and opened as a downloaded one is.</summary>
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

    /// <summary>Adds or changes a script. Objects that run it already keep the old one.</summary>
    protected void Script(string name, string text)
    {
        ChangeBundle(name, text);
        VLLuaUtil.removeScriptText(name);
    }

    /// <summary>What was compiled stays as it is.</summary>
    protected void ChangeBundle(string name, string text)
    {
        scripts[name] = text;
        Publish();
    }

    /// <summary>The path of the bundle's file.</summary>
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

    /// <summary>A script object of this text.</summary>
    protected LuaScript Make(string text)
    {
        Script("Test", text);
        return VLLuaUtil.GetLuaScript("Test", "");
    }

    /// <summary>Shows an object with a label and a script that has begun.</summary>
    protected VLLua Run(string text, string name = "Test")
    {
        Script(name, text);
        Show($"""<Layout name="Screen"><Label text="" /><VLLua action="Start" script_name="{name}" /></Layout>""");
        Step(30);
        return Get<VLLua>();
    }
}
