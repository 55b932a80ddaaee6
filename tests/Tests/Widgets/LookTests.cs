/*
 * Checks that the palette replaces a few glaring pure colours with softer ones from the game's
 * palette, keeps the opacity while doing so, and returns other colours unchanged.
 */
namespace Larkfield.Tests.Widgets;

public class LookTests
{
    [Theory]
    [InlineData("#FF0000", "red+25")]
    [InlineData("#00FF00", "green+15")]
    [InlineData("#0000FF", "blue+20")]
    [InlineData("#FFFF00", "gold+15")]
    public void Glaring_colours_come_out_in_the_games_own(string glaring, string own)
    {
        Assert.Equal(Look.Color(own), Look.Palette.Soften(Look.Color(glaring)));
        // The suffix "/50" sets half opacity, which the replacement must carry over.
        Assert.Equal(0.5f, Look.Palette.Soften(Look.Color(glaring + "/50")).W);
    }

    [Fact]
    public void All_others_stay_as_they_are()
        => Assert.All(["white", "black", "red", "green", "blue", "gold", "umber", "leather", "#FF6A58", "#600000"],
            name => Assert.Equal(Look.Color(name), Look.Palette.Soften(Look.Color(name))));
}
