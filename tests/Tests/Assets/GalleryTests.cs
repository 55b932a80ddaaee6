using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Assets;

/// Draws the built content. The picture lies in build/pictures afterwards: look at it when you have changed a shared piece.
public sealed class GalleryTests : EngineTest
{
    static readonly string Root = FindRoot();

    public override void Dispose()
    {
        base.Dispose();
        Bundles.Reset();
        Screen.SetSize(1280, 720);
    }

    static string FindRoot()
    {
        var at = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(at, "global.json")))
            at = Path.GetDirectoryName(at)!;
        return at;
    }

    [Fact]
    public void All_shared_pieces_are_drawn_without_an_error()
    {
        Bundles.Reset();
        var content = Path.Combine(Root, "build", "content");
        using var window = new GameWindow("Gallery", 1280, 720, "offscreen");
        ProgramContent.Open(content);
        var manifest = VLJson.ToObject<ResourcePackagesInfo>(File.ReadAllText(Directory.GetFiles(Path.Combine(content, "manifest")).Single()));
        foreach (var bundle in manifest.filesInfos!)
            Bundles.Open(bundle.name!, Path.Combine(content, "ab", bundle.hash!));
        Scenes.Load("Gallery");
        Step(5);
        Directory.CreateDirectory(Path.Combine(Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(Root, "build", "pictures", "gallery.png")));
        Assert.Empty(Errors);
        Assert.True(Renderer.Current!.Read().Distinct().Count() > 200);
    }
}
