namespace Larkfield;

/// <summary>Sets the frame rate to 60 while this object is enabled, and to 30 afterwards. The player's stored frame
/// rate doesn't change.</summary>
[UnusedHere]
public class ScreenShotFrameController : Component
{
    public const string FrameLimitKey = "FrameLimitValueString";

    protected override void OnEnabled() => Limit(60, "FULL");
    protected override void OnDisabled() => Limit(30, "30");

    static void Limit(int rate, string shown)
    {
        OptionController.SetFrameRate(rate, setValue: false);
        KeyValueStore.Set(FrameLimitKey, shown);
    }
}
