namespace Larkfield;

/// <summary>The row of tabs that the hero screens share. The back key leaves all of them at once. To open "UI_Hero" at
/// a certain tab, first call for example `VLTabManager.setTabMenu("HERO", "SKILL")`.</summary>
public class HeroTabs : Component
{
    public HeroTab[] tabs = [];

    protected override void OnStarted()
    {
        var here = GetComponentAbove<MainSceneItem>().OrNull()?.sceneName;
        var popup = GetComponentAbove<PopupConfig>().OrNull()?.Object.Name;
        foreach (var tab in tabs)
            tab.Show(popup != null ? tab.Popup == popup : tab.Screen == here);
        if (here == tabs.ElementAtOrDefault(0).OrNull()?.Screen && VLTabManager.getTabMenu("HERO") is { Length: > 0 } wanted)
            Array.Find(tabs, tab => tab.Key == wanted).OrNull()?.Open();
    }
}

/// <summary>One of the tabs that the hero screens share. It opens either a screen or a popup.</summary>
public class HeroTab : Component
{
    public string Key = "", Screen = "", Popup = "";

    /// <summary>The highlight, shown while the tab's own screen is open.</summary>
    public SceneObject? On;

    internal void Show(bool isHere) => On.OrNull()?.SetActive(isHere);

    public void Open()
    {
        var popup = GetComponentAbove<PopupConfig>().OrNull()?.Object;
        if (popup.Alive() && popup.Name == Popup)
            return;
        if (Popup.Length > 0)
            // Asks about unsaved changes before opening the popup, because the popup tracks changes of its own.
            MenuChangeChecker.Check(() => PopupManager.showPopup(Popup));
        else if (popup.Alive())
            MenuChangeChecker.Check(() =>
            {
                PopupManager.close(popup);
                Lead(MainSceneItem.peek_scene());
            });
        else if (GetComponentAbove<MainSceneItem>() is { } here && here.sceneName != Screen)
            MenuChangeChecker.Check(() => Lead(here.sceneName));
    }

    void Lead(string? here)
    {
        if (here == Screen)
            return;
        if (MainSceneItem.peek_scene() == here && !MainSceneItem.IsHome())
            MainSceneItem.pop_scene();
        MainSceneItem.LoadScenes(Screen, !MainSceneItem.sceneStack.Contains(Screen), null, false);
    }
}
