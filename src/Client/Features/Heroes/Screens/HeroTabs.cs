namespace Larkfield;

/// <summary>The row of tabs shared by the screens of a hero. Each tab opens its screen directly, and the back key
/// leaves them all. `VLTabManager.setTabMenu("HERO", "SKILL")` before "UI_Hero" opens opens that tab at once.</summary>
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

/// <summary>One tab, which opens a screen or a popup.</summary>
public class HeroTab : Component
{
    public string Key = "", Screen = "", Popup = "";

    /// <summary>Lit while its screen is on show.</summary>
    public SceneObject? On;

    internal void Show(bool isHere) => On.OrNull()?.SetActive(isHere);

    public void Open()
    {
        var popup = GetComponentAbove<PopupConfig>().OrNull()?.Object;
        if (popup.Alive() && popup.Name == Popup)
            return;
        if (Popup.Length > 0)
            MenuChangeChecker.Check(() => PopupManager.showPopup(Popup));   // it has changes of its own to guard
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
