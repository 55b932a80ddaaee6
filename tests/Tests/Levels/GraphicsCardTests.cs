using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Levels;

/// <summary>Draws levels as with a graphics card, whose shaders and effects software rendering leaves out, to
/// build/pictures/card-NAME.png.</summary>
[Takes(seconds: 15)]
public sealed class GraphicsCardTests : EngineTest
{
    [Theory, InlineData("TownSquare"), InlineData("MeadowNight"), InlineData("Cellar")]
    public void A_level_differs_only_in_its_edges_from_software_rendering(string level)
    {
        var (expected, drawn) = (Draw(level, asCard: false), Draw(level, asCard: true));
        var different = expected.Zip(drawn).Count(pair => Math.Abs(pair.First - pair.Second) > 24);
        Assert.InRange(different, drawn.Length / 10_000, drawn.Length / 33);
        Assert.Empty(Errors);
    }

    static byte[] Draw(string level, bool asCard)
    {
        Renderer.ActsAsCard = asCard;
        try
        {
            using var window = new GameWindow("Card", 1280, 720, "offscreen");
            Screen.SetSize(1280, 720);
            BuiltContent.Open();
            Scenes.Load(level);
            GraphicOptionSetter.SetLevel(GraphicOptionSetter.DEFINED_BEST);
            Step(10);
            if (asCard)
            {
                var folder = Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures")).FullName;
                Assert.True(Screenshot.Save(Path.Combine(folder, $"card-{level}.png")));
            }
            return Renderer.Current!.Read();
        }
        finally
        {
            Renderer.ActsAsCard = false;
            BuiltContent.Close();
        }
    }
}
