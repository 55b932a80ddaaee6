namespace Larkfield;

/// <summary>Settings for the behaviour of a popup, attached to its top object. Without this component, the popup dims
/// the screen and the back key closes it.</summary>
public class PopupConfig : Component
{
    public enum PopupLayer { DEFAULT, SHOW, SCENE, TUTORIAL, NOTICE }

    /// <summary>Whether the popup dims everything behind it. `isColliderOn`: whether it blocks clicks there. Both apply
    /// while it is in front.</summary>
    public bool isBackOn = true, isColliderOn = true;

    /// <summary>Whether the back key leaves the popup open.</summary>
    public bool IgnoreDeviceBack;

    /// <summary>Whether the popup is independent of the popup queue. It then stays open until its own code hides
    /// it.</summary>
    public bool dontAddToList;

    /// <summary>Whether the offer to revive the hero is held back while this popup is in front.</summary>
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
