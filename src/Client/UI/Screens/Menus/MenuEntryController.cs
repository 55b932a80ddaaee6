namespace Larkfield;

/// <summary>An entry of the menu popup. Opens its screen or popup and closes the menu.</summary>
public class MenuEntryController : SceneLoadBtnController
{
    public string popupName = "";

    protected override void OnStarted()
    {
        if (SceneName != "")
            base.OnStarted();
        Object.GetOrAddComponent<EventTrigger>().onClick.Add(Leave);
    }

    void Leave()
    {
        if (GetComponentAbove<PopupConfig>() is { } menu)
            PopupManager.close(menu.Object);
        if (popupName == "")
            return;
        ChooseTabs();
        PopupManager.showPopup(popupName, isFirst: true);
    }
}
