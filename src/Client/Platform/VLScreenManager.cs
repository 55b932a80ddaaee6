namespace Larkfield;

/// <summary>Switches the game back to landscape mode if it is in portrait mode when it regains the focus.</summary>
public class VLScreenManager : Component
{
    [State] public static VLScreenManager? instance;

    // The screen's orientation and size when they were last checked.
    static ScreenOrientation so;
    static int screenWidth, screenHeight;

    protected override void OnCreated()
    {
        if (!instance.Alive())
            instance = this;
    }

    protected override void OnStarted() => Object.GetOrAddComponent<DontDestroyObject>();

    [ResetAt(Moment.Exit)]
    internal static void Forget() => (so, screenWidth, screenHeight) = (default, 0, 0);

    static void RememberSize() => (screenWidth, screenHeight) = (Screen.Width, Screen.Height);

    public static void StartPortraitMode()
    {
        if (!instance.Alive())
            return;
        so = ScreenRotation.Orientation;
        RememberSize();
        ScreenRotation.Portrait = true;
    }

    public static void EndPortraitMode()
    {
        if (!instance.Alive())
            return;
        ScreenRotation.Portrait = false;
        if (ScreenRotation.Orientation == ScreenOrientation.Portrait)
        {
            ScreenRotation.Orientation = ScreenOrientation.LandscapeLeft;
            instance.resetResolution(false);
        }
        ScreenRotation.LandscapeLeft = ScreenRotation.LandscapeRight = true;
    }

    public void resetResolution(bool isPortrait)
    {
        if (isPortrait == so.IsPortrait())
            return;
        so = ScreenRotation.Orientation;
        var (small, large) = (Math.Min(screenWidth, screenHeight), Math.Max(screenWidth, screenHeight));
        Screen.SetSize(isPortrait ? small : large, isPortrait ? large : small);
        MainDataManager.getLobbyDataManager()?.screenChanged();
    }

    protected override void OnFocus(bool hasFocus)
    {
        if (!hasFocus)
        {
            so = ScreenRotation.Orientation;
            Say("hide", so);
            return;
        }
        Say("focus", ScreenRotation.Orientation);
        if (ScreenRotation.Orientation.IsLandscape())
            return;
        if (!so.IsLandscape())
            so = ScreenOrientation.LandscapeLeft;
        ScreenRotation.Orientation = so;
        ScreenRotation.Portrait = ScreenRotation.PortraitUpsideDown = false;
        ScreenRotation.LandscapeLeft = ScreenRotation.LandscapeRight = true;
        RememberSize();
        Screen.SetSize(Math.Max(screenWidth, screenHeight), Math.Min(screenWidth, screenHeight));
        Say("change", $"{ScreenRotation.Orientation} {Screen.Width} {Screen.Height}");
    }

    static void Say(string tag, object what) => Log.Info($"[VLScreenManager] {tag} {what}");
}
