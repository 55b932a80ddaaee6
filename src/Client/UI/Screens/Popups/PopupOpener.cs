namespace Larkfield;

/// <summary>Lets a layout's button open a popup.</summary>
public class PopupOpener : Component
{
    public string popupName = "";

    /// <summary>Seconds after it has come on show in which it opens nothing: the click may have been meant for what was
    /// there before.</summary>
    public float waitsFor;

    double shownAt;

    protected override void OnEnabled() => shownAt = Clock.RealTime;

    public void Open()
    {
        if (Clock.RealTime - shownAt >= waitsFor)
            PopupManager.showPopup(popupName, isFirst: true);
    }
}
