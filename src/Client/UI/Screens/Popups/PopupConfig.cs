namespace Larkfield;

/// <summary>Settings for the behaviour of a popup, attached to its top object. Without this component, the popup dims
/// the screen and the back key closes it.</summary>
public class PopupConfig : Component
{
    public enum PopupLayer { DEFAULT, SHOW, SCENE, TUTORIAL, NOTICE }

    /// <summary>Whether the popup dims everything behind it, and whether it blocks clicks there.</summary>
    public bool isBackOn = true, isColliderOn = true;

    /// <summary>Whether the back key leaves the popup open.</summary>
    public bool IgnoreDeviceBack;

    /// <summary>Whether the popup opens at once, outside the popup queue. `PopupManager.close(true)` then leaves it
    /// open.</summary>
    public bool dontAddToList;

    /// <summary>Whether the dialog for reviving the dead hero waits until this popup is closed.</summary>
    public bool IgonoreRebirth;
    public PopupLayer popupLayer;

    /// <summary>Called when the popup is closed or hidden.</summary>
    public Action? onClose;

    protected override void OnDisabled() => onClose?.Invoke();
}

/// <summary>The screen position of a popup or toast. Attached to its top object.</summary>
public class PopupAnchorController : Component
{
    public enum ANCHOR_TYPE
    {
        TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT, TOP_CENTER, BOTTOM_CENTER, RIGHT_CENTER, LEFT_CENTER, CENTER
    }

    public ANCHOR_TYPE anchor = ANCHOR_TYPE.CENTER;
}
