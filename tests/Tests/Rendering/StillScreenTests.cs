using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Rendering;

/// <summary>Checks that a frame isn't drawn if it would look like the previous one.</summary>
public sealed class StillScreenTests : ScreenTest
{
    readonly GameWindow window = new("Still", 640, 360, "offscreen");

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
    }

    // Runs a frame, and returns whether the renderer has drawn it. Fails the test if a newly drawn picture would differ
    // from the current one.
    bool IsDrawn(float seconds = 0.001f)
    {
        window.Present();
        Step(1, seconds);
        var isNew = Renderer.Current!.HasNewFrame;
        var picture = Renderer.Current.Read();
        Renderer.Current.DrawFrame();
        Assert.Equal(Renderer.Current.Read(), picture);
        return isNew;
    }

    [Fact]
    public void It_is_drawn_when_something_on_it_changes_and_once_a_second()
    {
        Show("""
            <Layout name="Clock">
              <Panel />
              <Object name="Time"><Label text="12:00" width="200" height="40" /></Object>
              <Object name="Gauge"><Sprite spriteName="any" type="Filled" width="200" height="40" /></Object>
              <Object name="Face"><TextureWidget width="64" height="64" /></Object>
            </Layout>
            """);
        var face = new Texture("Face", 1, 1, TextureFormat.Color, [255, 255, 255, 255]);
        var camera = World.FindComponents<Camera>().Single();
        (string What, Action Change)[] changes =
        [
            ("typed text", () => Get<Label>("Time").text = "12:01"),
            ("a gauge", () => Get<Sprite>("Gauge").fillAmount = 0.5f),
            ("a colour", () => Get<Sprite>("Gauge").color = new(1, 0, 0, 1)),
            ("a picture", () => Get<TextureWidget>("Face").mainTexture = face),
            ("its pixels", () =>
            {
                face.Pixels[0] = 0;
                face.MarkChanged();
            }),
            ("a moved thing", () => Find("Face").Transform.LocalPosition += new System.Numerics.Vector3(10, 0, 0)),
            ("a fading panel", () => Shown.GetComponent<Panel>()!.alpha = 0.5f),
            ("a hidden thing", () => Find("Time").SetActive(false)),
            ("the ground", () => camera.Background = new(0, 0, 1, 1)),
            ("another size", () => Screen.SetSize(800, 450)),
        ];
        foreach (var (what, change) in changes)
        {
            Step(3, 0.001);
            Assert.False(IsDrawn(), $"drawn without a reason, before {what}");
            change();
            Assert.True(IsDrawn(), $"{what} isn't seen");
        }
        Assert.True(IsDrawn(seconds: 1.1f));
    }

    [Fact]
    public void A_picture_that_has_to_be_decoded_again_comes_later_and_holds_up_no_frame()
    {
        using var decoder = new ManualResetEventSlim();
        byte[] red = [255, 0, 0, 255];
        var picture = new Texture("Far", 1, 1, red, () =>
        {
            decoder.Wait();
            return red;
        });
        Show("""<Layout name="Far"><Panel /><Object name="Face"><TextureWidget width="1280" height="720" /></Object></Layout>""");
        Get<TextureWidget>("Face").mainTexture = picture;
        picture.ForgetPixels();
        var renderer = Renderer.Current!;
        renderer.WaitsForPictures = false;
        bool IsRed() => renderer.Read()[..4] is [255, 0, 0, _];
        Step(3, 0.001);
        Assert.False(IsRed());
        decoder.Set();
        Patience.Until(picture.HasPixels);
        Step(1, 0.001);
        Assert.True(IsRed());
    }

    [Fact]
    public void The_first_frame_of_a_new_screen_has_its_pictures()
    {
        Show("""<Layout name="New"><Panel /><Object name="Face"><TextureWidget width="1280" height="720" /></Object></Layout>""");
        Get<TextureWidget>("Face").mainTexture = new Texture("New", 1, 1, () =>
        {
            Thread.Sleep(50);
            return [255, 0, 0, 255];
        });
        Renderer.Current!.WaitsForPictures = false;
        Step(1, 0.001);
        Assert.Equal([255, 0, 0], Renderer.Current.Read()[..3]);
    }
}
