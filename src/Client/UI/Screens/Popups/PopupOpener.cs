namespace Larkfield;

/// <summary>Opens a popup. Buttons in layouts call `Open`.</summary>
public class PopupOpener : Component
{
    public string popupName = "";

    /// <summary>The number of seconds after this object appears in which clicks are ignored. The player may have meant
    /// to click what was there before.</summary>
    public float waitsFor;

    double shownAt;

    protected override void OnEnabled() => shownAt = Clock.RealTime;

    public void Open()
    {
        if (Clock.RealTime - shownAt < waitsFor)
            return;
        PopupManager.showPopup(popupName, isFirst: true);
        GetComponentAbove<UnfoldedMenu>().OrNull()?.Fold();
    }
}
