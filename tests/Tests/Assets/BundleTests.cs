using System.Text;
using Larkfield.Tests.Engine;
using SkiaSharp;

namespace Larkfield.Tests.Assets;

public sealed class BundleTests : EngineTest
{
    readonly string folder = Directory.CreateTempSubdirectory("bundles").FullName;

    public class Crate : Component
    {
        public Texture? picture;
        public string label = "";
    }

    [LayoutData]
    public class Tuning
    {
        public float speed;
        public string[]? names;
    }

    public BundleTests()
    {
        Bundles.Reset();
        TypeTable.Add(typeof(BundleTests).Assembly);
    }

    public override void Dispose()
    {
        Bundles.Reset();
        Directory.Delete(folder, true);
        base.Dispose();
    }

    string Write(string name, string[] needs, params (string Path, string Text)[] files)
    {
        var path = Path.Combine(folder, name);
        File.WriteAllBytes(path,
            BundleFile.Write(needs, [.. files.Select(f => Bundled(f.Path, Encoding.UTF8.GetBytes(f.Text)))]));
        return path;
    }

    static BundledFile Bundled(string path, byte[] content) => new(path, AssetKind.Of(path, content)!.Name, content);

    [Fact]
    public void Layouts_use_what_their_bundle_its_dependencies_and_the_built_in_one_have()
    {
        Bundles.OpenBuiltIn(Write("built-in", [], ("pieces/Box.xml", """<Layout name="Box"><Crate label="box" /></Layout>""")));
        var common = Write("common", [], ("art/Lid.xml", """<Layout name="Lid"><Crate label="lid" /></Layout>"""));
        var main = Write("main", ["common"],
            ("a/Whole.xml", """<Layout name="Whole"><Object name="Box" use="Box" /><Object name="Lid" use="Lid" /></Layout>"""),
            ("a/Notes.txt", "첫 줄"),
            ("b/Tuning.xml", """<Data name="Tuning"><Tuning speed="1.5" names="a, b" /></Data>"""),
            ("c/Yard.xml", """<Scene name="Yard"><Object name="Gate" use="Whole" /></Scene>"""));

        Assert.Contains("open it before", Assert.Throws<BundleException>(() => Bundles.Open("main", main)).Message);
        Bundles.Open("common", common);
        var bundle = Bundles.Open("main", main);
        // an open bundle must still work after its file was deleted, because the patcher replaces files
        File.Delete(main);

        var whole = bundle.Load<SceneObject>("Whole")!;
        Assert.Equal(("box", "lid"),
            (whole.Find("Box")!.GetComponent<Crate>()!.label, whole.Find("Lid")!.GetComponent<Crate>()!.label));
        Assert.Same(whole, bundle.Load<SceneObject>("Whole"));
        // `Load` searches only the template's top object, and the crates are below it
        Assert.Null(bundle.Load<Crate>("Whole"));
        Assert.Equal("첫 줄", bundle.Load<TextAsset>("Notes")!.Text);
        Assert.Equal(["a", "b"], bundle.Load<Tuning>("Tuning")!.names!);
        Assert.Equal(["a/Whole.xml", "a/Notes.txt", "b/Tuning.xml", "c/Yard.xml"], bundle.Paths);

        Scenes.Load("Yard");
        Step();
        Assert.True(World.Find("Gate/Lid").Alive());
    }

    [Fact]
    public void A_missing_asset_is_absent_and_logged_once()
    {
        var bundle = Bundles.Open("main", Write("main", [],
            ("A.xml", """<Layout name="A"><Crate picture="Gone" label="still here" /></Layout>"""),
            ("B.xml", """<Layout name="B"><Crate picture="Gone" /></Layout>"""),
            ("Broken.xml", """<Layout name="Broken"><Crates /></Layout>""")));
        Assert.Equal("still here", bundle.Load<Crate>("A")!.label);
        Assert.Null(bundle.Load<Crate>("B")!.picture);
        Assert.Single(Errors, e => e.Contains("There is no Texture Gone"));
        Assert.Null(bundle.Load<SceneObject>("Broken"));
        Assert.Null(bundle.Load<SceneObject>("Broken"));
        Assert.Single(Errors, e => e.Contains("Did you mean Crate?"));
    }

    [Fact]
    public void A_broken_file_says_what_to_do()
    {
        var path = Write("main", [], ("A.txt", "some text"));
        var bytes = File.ReadAllBytes(path);
        foreach (var broken in new[]
        {
            [], bytes[..^3], [.. bytes, 1], "LFB1\u00ff\u00ff\u00ff\u007f"u8.ToArray(), bytes[4..], [.. bytes[..8], 255,
                255, 255, 127, .. bytes[12..]]
        })
        {
            File.WriteAllBytes(path, broken);
            Assert.Contains("Delete the file and start again",
                Assert.Throws<BundleException>(() => Bundles.Open("main", path)).Message);
        }
        File.WriteAllBytes(path, bytes);
        Assert.Equal("some text", Bundles.Open("main", path).Load<TextAsset>("A")!.Text);
    }

    [Fact]
    public void A_damaged_picture_stays_clear_and_is_logged()
    {
        using var bitmap = new SKBitmap(40, 30);
        bitmap.Erase(SKColors.Red);
        var file = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        var bundle = new Bundle("pictures", [Bundled("Whole.png", file), Bundled("Torn.png", file[..^40])], (_, _) => null);
        Assert.Equal([255, 0, 0, 255], bundle.Load<Texture>("Whole")!.Pixels[..4]);
        Assert.Equal(new byte[40 * 30 * 4], bundle.Load<Texture>("Torn")!.Pixels);
        Assert.Single(Errors, e => e.Contains("damaged"));
    }

    [Fact]
    public void Assets_asked_for_ahead_come_in_later_frames_in_order()
    {
        var bundle = Bundles.Open("main",
            Write("main", [], ("A.txt", "a"), ("B.xml", """<Layout name="B"><Crate /></Layout>""")));
        var text = bundle.LoadLater(typeof(TextAsset), "A")!;
        var layout = bundle.LoadLater(typeof(Crate), "B")!;
        Assert.Null(bundle.LoadLater(typeof(Texture), "A"));
        Assert.False(text.IsOver || layout.IsOver);
        StepUntil(() => layout.IsOver);
        Assert.Equal("a", ((TextAsset)text.Asset!).Text);
        Assert.IsType<Crate>(layout.Asset);
    }

    [Fact]
    public void What_nothing_uses_is_freed_and_what_is_used_stays_the_same()
    {
        var bundle = Bundles.Open("main", Write("main", [], ("A.txt", "a"), ("B.txt", "b")));
        var kept = bundle.Load<TextAsset>("A")!;
        var lost = LoadB(bundle);
        Bundles.ReleaseUnused();
        Assert.False(lost.IsAlive);
        Assert.Same(kept, bundle.Load<TextAsset>("A"));
        Assert.Equal("b", bundle.Load<TextAsset>("B")!.Text);

        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        static WeakReference LoadB(Bundle bundle) => new(bundle.Load<TextAsset>("B"));
    }
}
