namespace Larkfield;

/// The player's settings for this device.
public partial class OptionController : SDKComponent
{
    const int ANDROID_DEFAULT_FRAME = 30, ANDROID_FIXED_FRAME = 32;

    public static int DeviceTargetFrame
    {
        get => KeyValueStore.GetInt("DeviceTargetFrame", ANDROID_DEFAULT_FRAME);
        set => KeyValueStore.Set("DeviceTargetFrame", value);
    }

    /// Frames a second that the player has chosen.
    public static int FrameValue
    {
        get => KeyValueStore.GetInt("FrameValue", DeviceTargetFrame);
        set => KeyValueStore.Set("FrameValue", value);
    }

    /// The server may have switched the linking of accounts off.
    public static bool ChannelEnabled => KeyValueStore.GetText("CHANNEL_YN", "Y").Contains('Y');

    public static bool IsMemoryEnough => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes > 1499L << 20;

    /// `setValue` makes it the player's choice.
    public static void SetFrameRate(int frameValue, bool setValue)
    {
        if (setValue)
            FrameValue = frameValue;
        Clock.TargetFrameRate = frameValue == ANDROID_DEFAULT_FRAME ? ANDROID_FIXED_FRAME : frameValue;
    }
}
