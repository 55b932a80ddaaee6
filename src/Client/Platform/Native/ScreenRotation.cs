/*
 * Keeps the requested screen orientation in static state that the whole program shares. Automatic
 * rotation is stored apart from the last fixed orientation, so switching to it doesn't lose that
 * one.
 */
namespace Larkfield;

public enum ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation }

/// <summary>The screen's orientation and allowed rotations. On a desktop, these values have no effect.</summary>
public static class ScreenRotation
{
    static ScreenOrientation held = ScreenOrientation.LandscapeLeft;

    /// <summary>
    /// These four flags are plain storage: setting `Orientation` neither checks nor changes them.
    /// </summary>
    public static bool LandscapeLeft { get; set; } = true;
    public static bool LandscapeRight { get; set; } = true;
    public static bool Portrait { get; set; }
    public static bool PortraitUpsideDown { get; set; }

    /// <summary>Whether the screen rotates with the device.</summary>
    public static bool IsAutomatic { get; private set; }

    /// <summary>
    /// Never returns `AutoRotation`. After `Portrait` and then `AutoRotation`, it still gives
    /// `Portrait` while `IsAutomatic` is true; setting a fixed value makes that false again.
    /// </summary>
    public static ScreenOrientation Orientation
    {
        get => held;
        set
        {
            IsAutomatic = value == ScreenOrientation.AutoRotation;
            if (!IsAutomatic)
                held = value;
        }
    }

    /// <summary>
    /// `Unknown` and `AutoRotation` are neither landscape nor portrait, so one test isn't the
    /// negation of the other.
    /// </summary>
    public static bool IsLandscape(this ScreenOrientation orientation)
        => orientation is ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight;
    public static bool IsPortrait(this ScreenOrientation orientation)
        => orientation is ScreenOrientation.Portrait or ScreenOrientation.PortraitUpsideDown;
}
