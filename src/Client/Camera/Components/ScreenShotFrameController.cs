namespace Larkfield;

/// <summary>Lifts the frame limit of the screen around it while it is shown. The player's own rate stays
/// stored.</summary>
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
