namespace Larkfield;

/// Lets a layout's button open a popup.
public class PopupOpener : Component
{
    public string popupName = "";

    public void Open() => PopupManager.showPopup(popupName, isFirst: true);
}
