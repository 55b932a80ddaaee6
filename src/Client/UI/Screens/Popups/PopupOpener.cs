namespace Larkfield;

/// <summary>Lets a layout's button open a popup.</summary>
public class PopupOpener : Component
{
    public string popupName = "";

    public void Open() => PopupManager.showPopup(popupName, isFirst: true);
}
