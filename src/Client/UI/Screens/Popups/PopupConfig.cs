namespace Larkfield;

/// How a popup behaves; stands on its top object. Without one it is shown over the dimmed screen and closed by the back key.
public class PopupConfig : Component
{
    public enum PopupLayer { DEFAULT, SHOW, SCENE, TUTORIAL, NOTICE }

    /// While it is in front: dims what lies behind, and keeps touches from it.
    public bool isBackOn = true, isColliderOn = true;

    /// The back key doesn't close it.
    public bool IgnoreDeviceBack;

    /// Shown beside the queue, until its own code hides it.
    public bool dontAddToList;

    /// The hero's rebirth is not offered while this is in front.
    public bool IgonoreRebirth;
    public PopupLayer popupLayer;

    /// When it closes or is hidden.
    public Action? onClose;

    protected override void OnDisabled() => onClose?.Invoke();
}

/// Where on the screen a popup or toast stands. On the top object of its layout.
public class PopupAnchorController : Component
{
    public enum ANCHOR_TYPE
    {
        TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT, TOP_CENTER, BOTTOM_CENTER, RIGHT_CENTER, LEFT_CENTER, CENTER
    }

    public ANCHOR_TYPE anchor = ANCHOR_TYPE.CENTER;
}
