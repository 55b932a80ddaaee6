using HalvernS.Internal;
using Larkfield;

namespace HalvernS;

public enum UIViewState { OPENED, CLOSED, FAILED, REWARDED }

/// <summary>Opens pages of the publisher's SDK on top of the game, such as the customer support. `location` is the
/// SDK's number for the page.</summary>
public static class UIView
{
    /// <summary>Called each time one of the SDK's pages changes its state.</summary>
    public delegate void UIViewDelegate(UIViewState state);

    static readonly Kit uiview = new("UIView");

    public static void Show(int location, UIViewDelegate? callback)
        => uiview.Debug($"Show: {location}").Call("show", location, Reply(uiview, location, callback));

    /// <summary>Registers `callback`, which is called each time the SDK's page with the number `location` changes its
    /// state, for example when it closes. Returns the id of the registration, or 0 if `callback` is null or the SDK has
    /// no pages.</summary>
    internal static int Reply(Kit kit, int location, UIViewDelegate? callback)
        => callback == null || !kit.IsThere ? 0 : CallbackManager.AddHandler(message =>
        {
            Log.Debug("[UIViewCallback] UIViewCallback: " + message);
            var state = (UIViewState)message.GetInt("uiviewState");
            if (state == UIViewState.CLOSED)
                UIViewRotation.Instance.SetGameRotation(location);
            else if (state == UIViewState.OPENED)
                UIViewRotation.Instance.SetAutoRotation(location);
            callback(state);
        });
}

/// <summary>Lets the publisher's pages rotate the screen, and restores the game's own orientation when they
/// close.</summary>
public sealed class UIViewRotation
{
    static UIViewRotation? instance;

    readonly bool autorotateToLandscapeLeft = ScreenRotation.LandscapeLeft,
        autorotateToLandscapeRight = ScreenRotation.LandscapeRight,
        autorotateToPortrait = ScreenRotation.Portrait, autorotateToPortraitUpsideDown = ScreenRotation.PortraitUpsideDown;
    readonly ScreenOrientation currentOrientation = ScreenRotation.Orientation;
    readonly Dictionary<int, bool> rotationDic = [];

    public static UIViewRotation Instance => instance ??= new();

    internal static void Forget() => instance = null;

    public void SetRotation(int location, bool rotate) => rotationDic[location] = rotate;
    public bool GetRotaton(int location) => rotationDic.GetValueOrDefault(location);

    public void SetAutoRotation(int location)
    {
        if (GetRotaton(location))
            Allow(true, true, true, true);
    }

    public void SetGameRotation(int location)
    {
        if (!GetRotaton(location))
            return;
        ScreenRotation.Orientation = currentOrientation;
        Allow(autorotateToLandscapeLeft, autorotateToLandscapeRight, autorotateToPortrait, autorotateToPortraitUpsideDown);
    }

    static void Allow(bool left, bool right, bool portrait, bool upsideDown)
    {
        (ScreenRotation.LandscapeLeft, ScreenRotation.LandscapeRight) = (left, right);
        (ScreenRotation.Portrait, ScreenRotation.PortraitUpsideDown) = (portrait, upsideDown);
        ScreenRotation.Orientation = ScreenOrientation.AutoRotation;
    }
}
