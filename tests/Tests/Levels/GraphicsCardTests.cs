using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Levels;

/// <summary>Draws levels as with a graphics card, whose shaders and effects software rendering leaves out, to
/// build/pictures/card-NAME.png.</summary>
[Takes(seconds: 10)]
public sealed class GraphicsCardTests : EngineTest
{
    [Theory, InlineData("TownSquare"), InlineData("MeadowNight"), InlineData("Cellar")]
    public void A_level_is_drawn_with_all_effects(string level)
    {
        Renderer.ActsAsCard = true;
        try
        {
            using var window = new GameWindow("Card", 1280, 720, "offscreen");
            Screen.SetSize(1280, 720);
            BuiltContent.Open();
            Scenes.Load(level);
            GraphicOptionSetter.SetLevel(GraphicOptionSetter.DEFINED_BEST);
            Step(10);
            var folder = Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures")).FullName;
            Assert.True(Screenshot.Save(Path.Combine(folder, $"card-{level}.png")));
            Assert.True(Renderer.Current!.Read().Distinct().Count() > 200);
            Assert.Empty(Errors);
        }
        finally
        {
            Renderer.ActsAsCard = false;
            BuiltContent.Close();
        }
    }
}
