namespace Larkfield;

/// <summary>The behaviour of a popup; stands on its top object. Without one the popup dims the screen and is closed by
/// the back key.</summary>
public class PopupConfig : Component
{
    public enum PopupLayer { DEFAULT, SHOW, SCENE, TUTORIAL, NOTICE }

    /// <summary>Whether it dims what lies behind it, and blocks touches there, while it is in front.</summary>
    public bool isBackOn = true, isColliderOn = true;

    /// <summary>Whether the back key leaves the popup open.</summary>
    public bool IgnoreDeviceBack;

    /// <summary>Whether the popup is shown outside the queue, until its own code hides it.</summary>
    public bool dontAddToList;

    /// <summary>Whether the hero's rebirth isn't offered while this is in front.</summary>
    public bool IgonoreRebirth;
    public PopupLayer popupLayer;

    /// <summary>Called when it closes or is hidden.</summary>
    public Action? onClose;

    protected override void OnDisabled() => onClose?.Invoke();
}

/// <summary>The position of a popup or toast on the screen; stands on the top object of its layout.</summary>
public class PopupAnchorController : Component
{
    public enum ANCHOR_TYPE
    {
        TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT, TOP_CENTER, BOTTOM_CENTER, RIGHT_CENTER, LEFT_CENTER, CENTER
    }

    public ANCHOR_TYPE anchor = ANCHOR_TYPE.CENTER;
}
