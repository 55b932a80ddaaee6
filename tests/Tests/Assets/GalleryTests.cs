using System.Numerics;
using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Assets;

/// <summary>Draws the gallery scene with the real font and images. Saves a screenshot to build/pictures; check it after
/// changing a shared layout.</summary>
public sealed class GalleryTests : ScreenTest
{
    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    internal static void Open()
    {
        BuiltContent.Open();
        Scenes.Load("Gallery");
        Step(3);
    }

    [Fact]
    public void All_shared_pieces_are_drawn_without_an_error()
    {
        using var window = new GameWindow("Gallery", 1280, 720, "offscreen");
        Open();
        Step(1, seconds: 1);   // the loading spinner must be in the picture, but appears only after a delay
        var folder = Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures")).FullName;
        Assert.True(Screenshot.Save(Path.Combine(folder, "gallery.png")));
        Assert.Empty(Errors);
        Assert.True(Renderer.Current!.Read().Distinct().Count() > 200);
    }

    [Theory, InlineData(1280, 720), InlineData(1024, 576), InlineData(2520, 1080)]
    public void It_can_be_used_without_a_window(int width, int height)
    {
        Screen.SetSize(width, height);
        Open();
        Assert.Null(Renderer.Current);

        Click("Bag/Story");
        Assert.StartsWith("해가 지면", Read("Bag/Page/Text"));
        Assert.Null(World.Find("Bag/List"));

        Click("Order");
        Click("Order/List/Row2");
        Assert.Equal("얻은 순", Read("Order/Text"));

        Click("UI Root/Name");
        Compose("ㅅ", "새");
        Assert.Equal("새", Read("UI Root/Name/Text"));

        Click("Settings/Volume");
        Assert.Equal(0.5f, Get<Slider>("Hero/Mana").value, 0.01f);
        Assert.Empty(Errors);
    }

    // Letters that lie between two pixels look blurred. This happens most easily in centred text and after the first
    // line.
    [Theory, InlineData(1280, 720), InlineData(1024, 576), InlineData(1920, 1080)]
    public void Letters_lie_on_whole_pixels(int width, int height)
    {
        Screen.SetSize(width, height);
        Open();
        var corners = Panel.All.SelectMany(panel => panel.DrawCalls).Where(call => call.Texture == Font.Default!.Texture)
            .SelectMany(call => call.Vertices.Take(call.VertexCount)
                .Select(v => EventCamera.ToPixels(Vector3.Transform(v.Position, call.PanelToWorld), 0))).ToList();
        Assert.NotEmpty(corners);
        Assert.DoesNotContain(corners, c => (c - Vector2.Round(c)).Length() > 0.02f);
    }
}
