using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Screens;

/// <summary>Base class of tests that draw the game with its real content and save the pictures in
/// build/pictures.</summary>
public abstract class PictureTest : EngineTest
{
    readonly GameWindow window = new("Pictures", 1280, 720, "offscreen");

    protected PictureTest()
    {
        BuiltContent.Open();
        ChecksShow = true;
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Make("UICamera", "UI Camera");
        Make("PersistentUI", "UI Root (DontDestroy)");
        Step();
    }

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
        BuiltContent.Close();
        GC.SuppressFinalize(this);
    }

    protected static SceneObject Make(string layout, string name)
        => ((SceneObject)(Bundles.BuiltIn!.Load(typeof(SceneObject), layout)
            ?? Bundles.Find("prefabs")!.Load(typeof(SceneObject), layout))!).Instantiate(prepare: o => o.Name = name);

    protected void Save(string name)
    {
        Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(BuiltContent.Root, "build", "pictures", name + ".png")));
        Assert.Empty(Errors);
        CheckSettledShow();
    }

    /// <summary>Shows a picture of an evening landscape behind the user interface.</summary>
    protected static void ShowGround()
    {
        var ground = new SceneObject("Ground") { Layer = Layers.Find("UI") };
        ground.AddComponent<UIRoot>();
        ground.AddComponent<Panel>();
        var picture = new SceneObject("Picture", ground).AddComponent<TextureWidget>();
        picture.mainTexture = Bundles.BuiltIn!.Load<Texture>("Evening");
        picture.SetSize(1280, 720);
    }
}
