using Larkfield.Tests.Engine;
using static Larkfield.ServerInfoConfController.CheckServerInfoResultCode;

namespace Larkfield.Tests.Startup;

public sealed class TitleRuleTests : EngineTest
{
    [Theory]
    [InlineData("1.2.3", "1.2.3", "1.2.3", OK)]
    [InlineData("1.2.3", "1.2.4", "1.2.4", BUILD_UPDATE_FORCE)]
    [InlineData("1.2.3", "1.2.0", "1.2.4", BUILD_UPDATE_RECOMMEND)]
    [InlineData("1.3.0", "1.2.5", "1.3.0", OK)]   // 1.3.0 is newer than 1.2.5, although its last number is smaller.
    [InlineData("2.0.0", "1.0.0", "1.9.9", OK)]
    [InlineData("1.9.0", "1.10.0", "1.10.0", BUILD_UPDATE_FORCE)]
    [InlineData("1.2.3", "1.2.3.9", "1.2.3.9", OK)]
    [InlineData("1.2.3", "1.2", "1.2", ERR_CONF)]
    [InlineData("1.2.3", "1.2.x", "1.2.3", ERR_CONF)]
    [InlineData("1.2.3", null, "1.2.3", ERR_CONF)]
    public void Who_may_play(string client, string? min, string? max, ServerInfoConfController.CheckServerInfoResultCode expected)
        => Assert.Equal(expected, ServerInfoConfController.Compare(client, min, max));

    [Theory]
    [InlineData(1024, "1024B")]
    [InlineData(1025, "1KB")]
    [InlineData(3_000_000, "2MB")]
    [InlineData(1L << 20, "1024KB")]
    [InlineData(3L << 29, "1.50GB")]
    [InlineData(2L << 40, "")]
    public void Sizes(long bytes, string text) => Assert.Equal(text, PatchScript.getSize(bytes));

    // `display` is the height of the display in pixels, or null if it is unknown.
    [Theory]
    [InlineData(null, 1137, 640)]
    [InlineData(1080f, 1280, 720)]
    public void The_picture_has_fewer_pixels_than_the_display_but_enough_for_the_window(float? display, int width, int height)
    {
        Screen.SetSize(1280, 720);
        Screen.Display = display is { } h ? new(h * 16 / 9, h) : null;
        GraphicOptionController.SetScreenResolution(0.5f);
        Assert.Equal((width, height), (Screen.Width, Screen.Height));
        Screen.Display = null;
        Screen.SetSize(1280, 720);
    }

    [Fact]
    public void A_graphics_card_draws_all_of_the_windows_pixels_after_the_start()
    {
        Screen.FullSize = new(2560, 1440);
        Screen.SetSize(1600, 900);
        GraphicOptionController.RestoreInterfaceResolution();
        Assert.Equal((2560, 1440), (Screen.Width, Screen.Height));
        Screen.FullSize = null;
        Screen.SetSize(1280, 720);
    }

    // Each world is given by its status and its number of players.
    [Theory]
    [InlineData("RECOMMEND 10, RECOMMEND 10, OPEN 5", 0)]
    [InlineData("RECOMMEND 100, OPEN 5, RECOMMEND 40", 2)]
    [InlineData("CHECK 0, OPEN 9, OPEN 3, OPEN 3", 2)]
    public void The_recommended_world(string worlds, int expected)
    {
        rk.WorldInfo[] list =
        [
            .. worlds.Split(", ").Select(w => w.Split(' '))
                .Select(w => new rk.WorldInfo { WORLD_STATUS = w[0], WORLD_CONNECTED_TOTAL = int.Parse(w[1]) })
        ];
        Assert.Same(list[expected], LoginController.Recommend(list));
    }
}
