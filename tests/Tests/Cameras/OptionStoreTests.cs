using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using static Larkfield.GraphicOptionSetter;

namespace Larkfield.Tests.Cameras;

public sealed class OptionStoreTests : GameTest
{
    // The option values: post-processing, HDR, textures, distortion, shadow, dynamic objects, number of visible units,
    // and how other players are shown (equipment, effects, quality).
    static string Values => string.Join(' ', options.Values.Select(option => option.val));

    [Theory]
    [InlineData("GOOD", false, 4000, "", "GOOD", "1 1 1 1 1 1 25 1 1 1")]
    [InlineData("Fast", false, 4000, "go_level=4", "BEST", "1 1 1 1 1 2 50 1 1 1")]
    [InlineData("FAST", true, 4000, "go_level=4", "FAST", "0 0 0 0 1 0 0 1 1 1")]
    [InlineData("FAST", true, 4000, "go_level=100 go_hdr=1", "FAST", "0 0 0 0 1 0 0 1 1 1")]
    [InlineData("BEST", true, 1499, "", "FASTEST", "0 0 0 0 0 0 0 0 0 0")]
    [InlineData("BEST", true, 1499, "go_level=4", "BEST", "1 1 1 1 1 2 0 0 0 0")]
    [InlineData("BEST", false, 4000, "go_level=100 go_dyn=2 go_renderUnit=25 go_showotherequip=0", "CUSTOM",
        "0 0 0 0 0 2 25 0 1 1")]
    [InlineData("best", false, 4000, "", "NORMAL", "1 0 1 1 1 1 25 1 1 1")]

    // invalid values in a manually edited settings file
    [InlineData("FAST", false, 4000, "go_level=9", "FAST", "0 0 0 0 1 0 0 1 1 1")]
    [InlineData("FAST", false, 4000, "go_level=1000", "FAST", "0 0 0 0 1 0 0 1 1 1")]
    [InlineData("FAST", false, 4000, "go_level=high go_showothereffect=-3", "FAST", "0 0 0 0 1 0 0 1 1 1")]
    [InlineData("GOOD", false, 4000, "go_level=100 go_dyn=3 go_pp=on go_shadow=1 go_renderUnit=900", "CUSTOM",
        "0 0 0 0 1 0 0 1 1 1")]
    public void The_start_finds_the_graphics(string advice, bool isLimit, int megabytes,
        string stored, string level, string values)
    {
        KeyValueStore.DeleteAll();
        foreach (var pair in stored.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            KeyValueStore.Set(pair.Split('=')[0], pair.Split('=')[1]);
        Larkfield.Platform.MemoryMegabytes = megabytes;
        InitializeLevel(advice, isLimit);
        Assert.Equal((level, values), (GetLevelString(), Values));
        Assert.Equal(GetLevel(), KeyValueStore.GetInt("go_level"));
    }

    [Theory]
    [InlineData("0")]
    [InlineData("-30")]
    [InlineData("1e9")]
    [InlineData("NaN")]
    public void Other_stored_options_that_make_no_sense_give_their_defaults(string nonsense)
    {
        foreach (var key in (string[])["FrameValue", "DeviceTargetFrame",
            GameOptionController.AUTO_CHASE, GameOptionController.OTHER_UNIT_QUALITY])
            KeyValueStore.Set(key, nonsense);
        KeyValueStore.Set("TempDelayValue", nonsense == "0" ? "soon" : nonsense);
        KeyValueStore.Set(GraphicOptionController.BgmKey, nonsense == "-30" ? "-300" : nonsense);
        Assert.Equal((30, 5), (OptionController.FrameValue, OptionController.TempDelayValue));
        Assert.Equal("ON", GameOptionController.GetOption(GameOptionController.AUTO_CHASE));
        Assert.Equal("HIGH", GameOptionController.GetOption(GameOptionController.OTHER_UNIT_QUALITY));
        Assert.Equal(0, StoredOption.Volume(GraphicOptionController.BgmKey));
    }

    [Theory]
    [InlineData("Ubuntu X64 llvmpipe (LLVM 19.1.1, 256 bits)", "FAST")]
    [InlineData("Windows X64 NVIDIA GeForce RTX 3060/PCIe/SSE2", "BEST")]
    [InlineData("", "GOOD")]
    public void The_world_recommends_a_level_by_the_device_name(string device, string level)
        => Assert.Equal(level, DeviceAdvice.GraphicsLevel(device));

    [Theory]
    [InlineData(1, 0, 1)]
    [InlineData(0.5f, -6.02f, 0.5f)]
    [InlineData(0.01f, -80, 0)]
    public void Sliders_are_decibels(float slider, float decibels, float shownAgain)
    {
        Assert.Equal(decibels, GraphicOptionItem.Linear2Decibel(slider), 0.01f);
        Assert.Equal(shownAgain, GraphicOptionItem.Decibel2Linear(decibels), 0.001f);
    }

    [Fact]
    public void Idle_minutes_lower_the_frame_rate_until_the_next_input()
    {
        var limiter = new SceneObject("Host").AddComponent<OptionController>();
        OptionController.SetFrameRate(30, setValue: true);
        Press();
        Step(299, 1);
        Assert.Equal(32, Clock.TargetFrameRate);
        Step(2, 1);
        Assert.Equal(10, Clock.TargetFrameRate);
        Press();
        Assert.Equal(32, Clock.TargetFrameRate);

        // After 300 seconds without input, the frame rate is low again. Turning the limiter off must restore it.
        Step(301, 1);
        OptionController.TempDelayValue = 0;
        limiter.SetTemperatureInputAssist();
        Step(400, 1);
        Assert.Equal(32, Clock.TargetFrameRate);

        static void Press()
        {
            Input.Post(new(InputKind.KeyDown, Key: Key.W));
            Input.Post(new(InputKind.KeyUp, Key: Key.W));
            Step(2);
        }
    }
}
